// SparseFields: the plain fields of a node that are stored as text entries, and only when they differ from the default.
#pragma once
#include <optional>
#include <span>
#include <variant>

#include "engine/core/Fields.h"

namespace game::audio {

ENUM(AudioCategory, Undefined, Sfx, Music, Ambience, Master)
ENUM(PlayType, Play, PlayRandom, PlayRandomAvoidRepeat, PlayNext, PlayAllSequentially)

struct SparseFields {
    mutable AudioCategory Category = AudioCategory::Undefined;  // The mute check fills in an inherited category.
    bool AudioClipEnabled = false;
    std::string AudioClipKey;  // On an attached node, change it through SetAudioClipKey.
    PlayType DefaultPlayType = PlayType::Play;
    // With one of these set, the node's enabled value of that kind replaces the values of its ancestors.
    // On an attached node, change them through SetOverriddenByNode.
    bool OverridePitch = false, OverridePanStereo = false, OverrideReverbZoneMix = false;
    bool OverrideDopplerLevel = false, OverrideSpread = false;
    std::string NodeGUID, ParentGUID;
    int SiblingIndex = 0;
};

struct SparseSerializedFieldInfo {
    static std::span<const SparseSerializedFieldInfo> GetSparseFields();  // They are in stored order.
    static const SparseSerializedFieldInfo* Find(std::string_view name);

    std::optional<std::string> Serialize(const SparseFields& fields) const;  // Returns nothing for a default value.
    void Deserialize(SparseFields& fields, std::string_view data) const;     // Throws for an unknown enumerator.
    void Describe(SparseFields& fields, Fields& f) const;                    // Legacy nodes store ordinary fields.

    const char* Name;
    std::variant<bool SparseFields::*, int SparseFields::*, std::string SparseFields::*, AudioCategory SparseFields::*,
                 PlayType SparseFields::*>
        Member;
};

}  // namespace game::audio

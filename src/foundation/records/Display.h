// Small records that several features pass around: sound snapshots, badges, orbs, warnings before a loss, template
// paths.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::records {

// Holds plain records that carry display data between features, most of them with a Describe that
// ties members to data keys. BadgeData and BadgeDataExtra refer to each other, which is why
// BadgeData is declared before its definition. A badge from authored data starts without extra
// data, and code attaches it later. Orbs keep their unlock state apart from their identity, so
// equality and IsUnlocked look at different members. The records that warn of a loss have no
// Describe: code fills them directly. Template paths are looked up by bundle name, with a shared
// name for the rest.
struct BadgeData;

// --- sound; mixers and snapshots go by their names

struct AudioSnapshotDefinition {
    std::string Name, Snapshot;

    // The quoted names are the keys of the data. A member can be renamed alone, but a changed key
    // no longer finds the existing values.
    void Describe(Fields& f) { f("Name", Name)("Snapshot", Snapshot); }
};

struct AudioMixerDefiniton {
    // Belongs to the one mixer named below; a second mixer needs a record of its own.
    std::vector<AudioSnapshotDefinition> SnapshotDefinitions;
    std::string Mixer;

    void Describe(Fields& f) { f("SnapshotDefinitions", SnapshotDefinitions)("Mixer", Mixer); }
};

struct AudioSnapshotAction {
    std::string TargetSnapshot;
    float TransitionTime = 1, Delay = 0;  // In seconds.
    int Priority = 0;

    void Describe(Fields& f) {
        f("TargetSnapshot", TargetSnapshot)("TransitionTime", TransitionTime)("Delay", Delay)("Priority", Priority);
    }
};

// --- badges: avatar pictures and their frames

class IBadgeDataExtra {
public:
    // The destructor is virtual so that an object can be deleted through this interface.
    virtual ~IBadgeDataExtra() = default;
    virtual int AvatarFrameType() const = 0;
    virtual int Id() const = 0;
    // The method has the same name as the type and hides it inside the class, so the type is
    // written with its namespace.
    virtual Ref<records::BadgeData> BadgeData() const = 0;
};

// The values are set in the constructor and have no setters, so a change means making a new
// object.
class BadgeDataExtra : public Object, public IBadgeDataExtra {
public:
    BadgeDataExtra(int avatarFrameType, int id, Ref<records::BadgeData> badgeData)
        : m_avatarFrameType(avatarFrameType), m_id(id), m_badgeData(std::move(badgeData)) {}

    int AvatarFrameType() const override { return m_avatarFrameType; }

    int Id() const override { return m_id; }  // A league frame's id is its rank.

    Ref<records::BadgeData> BadgeData() const override { return m_badgeData; }

private:
    int m_avatarFrameType, m_id;
    Ref<records::BadgeData> m_badgeData;
};

struct BadgeData {
    int id = 0;
    Ref<Sprite> sprite;
    int backgroundColor = 0, frame = -1, badgeType = 0;  // These are indices. A frame of -1 means none.
    float scale = 1;
    // By default the pivot is the middle of the picture.
    Vec2 pivot{0.5f, 0.5f};
    // Describe leaves it out, so a badge that is written and read again comes back without it.
    Ref<BadgeDataExtra> ExtraData;  // It is not authored.
    void Describe(Fields& f);
    static BadgeData WithSprite(const BadgeData& fromBadge, const Ref<Sprite>& newSprite);  // Drops the extra data.
};

struct BadgeFrame {
    Ref<Sprite> sprite, backgroundSprite;
    void Describe(Fields& f);
    std::string Text() const;  // Returns the sprite's name.
    // Two frames are equal only if both the sprite and the background sprite are equal.
    friend bool operator==(const BadgeFrame&, const BadgeFrame&) = default;
};

class IBadgeSpriteMapping {
public:
    virtual ~IBadgeSpriteMapping() = default;
    virtual int GetRandomPlayerBadgeId() = 0;
    virtual Ref<BadgeData> GetPlayerBadge(const std::string& id) = 0;
    // This overload takes the id as a number and the one above takes it as text; an implementation
    // has to provide both.
    virtual Ref<BadgeData> GetPlayerBadge(int id) = 0;
    virtual Ref<BadgeFrame> GetFrame(int id) = 0;
};

// --- the orb room

struct OrbUnlockData {
    std::string orbId;
    int64_t unlockTimestamp = 0;
    bool purchased = false;

    void Describe(Fields& f) { f("orbId", orbId)("unlockTimestamp", unlockTimestamp)("purchased", purchased); }

    // Compares all three members, so a change of purchased alone makes two records differ.
    friend bool operator==(const OrbUnlockData&, const OrbUnlockData&) = default;
};

struct OrbData {  // Its type is its identity.
    std::string Type, StoryBeatAssetBundle;
    // It is empty for an orb that has no unlock record; IsUnlocked handles that case.
    std::optional<OrbUnlockData> UnlockData;

    void Describe(Fields& f) {
        // The key of UnlockData is "m_unlockData" and differs from the member's name, so it must
        // not be adapted to it.
        f("Type", Type)("StoryBeatAssetBundle", StoryBeatAssetBundle)("m_unlockData", UnlockData);
    }

    // An unlock record alone is not enough: it needs an orb id and a time other than 0. A record
    // with the id "a" and the time 0 still counts as locked. The purchased flag plays no part.
    bool IsUnlocked() const { return UnlockData && !UnlockData->orbId.empty() && UnlockData->unlockTimestamp != 0; }

    // A locked and an unlocked orb of the same Type are equal. To notice an unlock, compare
    // UnlockData instead.
    friend bool operator==(const OrbData& a, const OrbData& b) { return a.Type == b.Type; }
};

struct OrbUIData {
    // Type and StoryBeatAssetBundle have the same keys as in OrbData; the other members exist only
    // here.
    std::string Type, StoryBeatAssetBundle, OrbMonthTextKey, OrbYearText, OrbPreviewImageName, OrbTitleTextKey;
    void Describe(Fields& f);
};

struct StoryBeatUIData {
    std::vector<std::string> StoryBeatImageNames;

    void Describe(Fields& f) { f("StoryBeatImageNames", StoryBeatImageNames); }
};

// --- what warns a player of losing an event's progress

struct EventRewardLossAversion {
    // IsDoubleEvent depends on this name alone, so it has to be set before that call.
    std::string eventConfig;
    Ref<Sprite> tokenSprite;
    ui::LocalizationKey tokenNameKey, customText;
    int currentScore = 0, scoreForLevel = 0, currentRewardScore = 0, nextRewardScore = 0;
    bool IsDoubleEvent() const;
};

struct EventProgressLossAversion {
    std::string eventConfig;
    Ref<Sprite> tokenSprite;
    ui::LocalizationKey eventNameKey, tokenNameKey, customText;
    std::string customProgressText;
    int amount = 0;
    // IsDoubleEvent does not read this flag; it goes by eventConfig, so the two can differ.
    bool doubler = false;
    // It holds 2 even while doubler is false, so its value alone does not show that doubling is
    // on.
    int multiplier = 2;
    float tokenWidth = -1;  // -1: as the sprite is
    Ref<Entity> eventInfoPopup;
    bool IsDoubleEvent() const;
};

// --- template paths with exceptions for single bundles

struct PathByAssetBundlesOverrides {
    // GetPath compares assetBundleName exactly, so case and spaces count.
    std::string assetBundleName, TemplatePath, AssetBunbleTemplateName;
    void Describe(Fields& f);
};

struct AssetBundleTemplatePath {
    std::string TemplatePath, AssetBunbleTemplateName;
    // The order matters: if two entries name the same bundle, GetPath takes the first.
    std::vector<PathByAssetBundlesOverrides> AssetBundlesOverrides;
    void Describe(Fields& f);
    // Returns a reference to a string inside this record. Copy it if it has to last longer than
    // the record.
    const std::string& GetPath(std::string_view assetBundleName) const;
};

struct BoosterMultiplierEffect {
    int Amount = 0;
    float SideMovement = 0;

    void Describe(Fields& f) { f("Amount", Amount)("SideMovement", SideMovement); }
};

// --- set by the developer tools, read while OverridesEnabled

struct CoreModifierCheats {
    // One switch covers the whole struct, and no field can be marked as unset. While it is on, a
    // field that nobody has set holds its default, which is 0 here.
    bool OverridesEnabled = false;
    int WindowSizeForLevelFailsStatsChecker = 0;
    float BoosterSizeModifier = 0, GuskSizeModifier = 0;
};

struct WinStreakVersion2Cheats {
    // The defaults here are not zero, unlike those of CoreModifierCheats: switching the overrides
    // on without other changes gives true for the boosters and 0.5 for both sizes.
    bool OverridesEnabled = false, UseWinStreak2Boosters = true;
    float BeamThickness = 0.5f, GuskExplosionSize = 0.5f;
};

}  // namespace game::records

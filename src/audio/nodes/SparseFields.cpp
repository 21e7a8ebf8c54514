/*
 * Converts the plain fields of a node to and from text through one table that pairs each stored
 * name with a pointer to its member. Find picks an entry by name, and std::visit then runs the
 * code for the member's type.
 */
#include "audio/nodes/SparseFields.h"

#include "audio/parameters/ParameterValue.h"

namespace game::audio {
namespace {

// The names are the keys in stored data, so changing one makes Find miss existing entries. A new
// field needs a row here and a type that Member can hold.
constexpr SparseSerializedFieldInfo FIELDS[] = {
    {"Category", &SparseFields::Category},
    {"_audioClipEnabled", &SparseFields::AudioClipEnabled},
    {"_audioClipKey", &SparseFields::AudioClipKey},
    {"DefaultPlayType", &SparseFields::DefaultPlayType},
    {"OverridePitch", &SparseFields::OverridePitch},
    {"OverridePanStereo", &SparseFields::OverridePanStereo},
    {"OverrideReverbZoneMix", &SparseFields::OverrideReverbZoneMix},
    {"OverrideDopplerLevel", &SparseFields::OverrideDopplerLevel},
    {"OverrideSpread", &SparseFields::OverrideSpread},
    {"_nodeGUID", &SparseFields::NodeGUID},
    {"_parentGUID", &SparseFields::ParentGUID},
    {"SiblingIndex", &SparseFields::SiblingIndex},
};

}  // namespace

std::span<const SparseSerializedFieldInfo> SparseSerializedFieldInfo::GetSparseFields() { return FIELDS; }

const SparseSerializedFieldInfo* SparseSerializedFieldInfo::Find(std::string_view name) {
    for (auto& field : FIELDS)
        if (name == field.Name) return &field;
    return nullptr;
}

std::optional<std::string> SparseSerializedFieldInfo::Serialize(const SparseFields& fields) const {
    auto serialize = [&]<class T>(T SparseFields::* member) -> std::optional<std::string> {
        // Defaults are recognised by T(), so a member must start at that value. One that started
        // at true would lose a stored false.
        if (fields.*member == T()) return std::nullopt;
        // Numbers, flags and enumerators become decimal integers, so true is stored as "1".
        if constexpr (std::is_same_v<T, std::string>)
            return fields.*member;
        else
            return std::to_string(static_cast<int>(fields.*member));
    };
    return std::visit(serialize, Member);
}

void SparseSerializedFieldInfo::Deserialize(SparseFields& fields, std::string_view data) const {
    auto deserialize = [&]<class T>(T SparseFields::* member) {
        if constexpr (std::is_same_v<T, std::string>)
            fields.*member = data;
        else
            fields.*member = static_cast<T>(ParseInteger(data).value_or(0));
        // The check follows the assignment, so the field already holds the unknown enumerator when
        // this throws.
        if constexpr (std::is_enum_v<T>) RequireMember(fields.*member);
    };
    std::visit(deserialize, Member);
}

void SparseSerializedFieldInfo::Describe(SparseFields& fields, Fields& f) const {
    std::visit([&](auto member) { f(Name, fields.*member); }, Member);
}

}  // namespace game::audio

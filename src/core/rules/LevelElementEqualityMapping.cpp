/*
 * Answers whether two guids count as the same object, by looking for a configured group that holds
 * them. The queries about equal objects go through GetEqualsList, which remembers its result for
 * each guid, while the matchable and spawn info checks search their own lists. IsSameElement is
 * the entry for callers that may have no mapping, and the asset itself is found through a level
 * and then kept in a static reference.
 */
#include "core/rules/LevelElementEqualityMapping.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/Spawnable.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game::rules {

using Pairs = std::vector<LevelElementEqualityMapping::ObjectGuidPair>;

static Ref<LevelElementEqualityMapping> s_equalityAsset;

STATIC_RESET(ForgetEquality) { s_equalityAsset = nullptr; }

static bool Holds(const Pairs& pairs, const std::string& guid) {
    return std::any_of(pairs.begin(), pairs.end(), [&](auto& pair) { return pair.Guid == guid; });
}

void LevelElementEqualityMapping::Describe(Fields& f) {
    f("m_countAsSame", m_countAsSame)("m_countAsMatchables", m_countAsMatchables);
    f("m_containsSpawnInfo", m_containsSpawnInfo);
}

const LevelElementEqualityMapping::CombinedObjects* LevelElementEqualityMapping::GetEqualsList(
    const std::string& objectGuid) const {
    // A guid without a group is remembered as -1, so a miss is searched for only once as well. The
    // cache holds indices into m_countAsSame, so the groups must keep their order and content
    // after the first lookup. If a guid is in several groups, the first one counts.
    auto [known, isNew] = m_equalsCache.try_emplace(objectGuid, -1);
    if (isNew) {
        auto group = std::find_if(m_countAsSame.begin(), m_countAsSame.end(),
                                  [&](auto& group) { return Holds(group.Objects, objectGuid); });
        if (group != m_countAsSame.end()) known->second = static_cast<int>(group - m_countAsSame.begin());
    }
    return known->second < 0 ? nullptr : &m_countAsSame[static_cast<std::size_t>(known->second)];
}

bool LevelElementEqualityMapping::CountsAsSameObject(const std::string& wantedObjectGuid,
                                                     const std::string& otherObjectGuid) const {
    if (wantedObjectGuid == otherObjectGuid) return true;
    if (wantedObjectGuid.empty() || otherObjectGuid.empty()) return false;
    auto* group = GetEqualsList(wantedObjectGuid);
    return group && Holds(group->Objects, otherObjectGuid);
}

std::vector<std::string> LevelElementEqualityMapping::GetEqualObjectGuids(const std::string& objectGuid) const {
    auto* group = GetEqualsList(objectGuid);
    // An object without a group is its own answer, but in a group the object itself is left out,
    // so a group of one gives an empty list.
    if (!group) return {objectGuid};
    std::vector<std::string> others;
    for (auto& pair : group->Objects)
        if (pair.Guid != objectGuid) others.push_back(pair.Guid);
    return others;
}

std::string LevelElementEqualityMapping::GetEqualObjectsListFirst(const std::string& objectGuid) const {
    auto* group = GetEqualsList(objectGuid);
    // Gives the members of a group one common guid to compare or count by. The list cannot be
    // empty here, since the group was found by a guid in it.
    return group ? group->Objects.front().Guid : objectGuid;
}

std::string LevelElementEqualityMapping::GetEqualSpawnableGuid(const std::string& objectGuid) const {
    // The first member in list order with a Spawnable wins, which may be the object asked about.
    // Pairs without a scene object are passed over.
    if (auto* group = GetEqualsList(objectGuid))
        for (auto& pair : group->Objects)
            if (pair.SceneObject && pair.SceneObject->Find<objects::Spawnable>()) return pair.Guid;
    return "";
}

bool LevelElementEqualityMapping::CountsAsMatchable(const std::string& objectGuid) const {
    return Holds(m_countAsMatchables, objectGuid);
}

bool LevelElementEqualityMapping::ContainsSpawnInfoComponent(const std::string& objectGuid) const {
    return Holds(m_containsSpawnInfo, objectGuid);
}

Ref<LevelElementEqualityMapping> LevelElementEqualityMapping::GetElementEqualityMappingAsset(
    const Ref<level::TevikLevel>& level) {
    auto take = [](const Ref<level::TevikLevel>& from) {
        if (from && from->SpawnDefinitions()) s_equalityAsset = from->SpawnDefinitions()->LevelElementEqualityMapping();
    };
    // The given level is asked first, then the one in the scene. Once found, the asset is kept for
    // later levels too; while it is null, each call tries again.
    if (!s_equalityAsset) take(level);
    if (!s_equalityAsset) take(Scenes::Find<level::TevikLevel>());
    return s_equalityAsset;
}

bool IsSameElement(const LevelElementEqualityMapping* mapping, const std::string& wantedGuid,
                   const std::string& otherGuid) {
    // An empty wanted guid matches nothing here, not even another empty one, which
    // CountsAsSameObject alone would accept.
    if (wantedGuid.empty()) return false;
    return mapping ? mapping->CountsAsSameObject(wantedGuid, otherGuid) : wantedGuid == otherGuid;
}

CONFIG_ASSET(LevelElementEqualityMapping);

}  // namespace game::rules

#include "core/rules/spawn/SpawnBatch.h"

#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"

namespace game::rules {

// The order of colours that dynamic difficulty has asked for outlives levels.
static Ref<ISpawnSequenceModifier> s_sequenceModifier;

STATIC_RESET(ForgetSequence) { s_sequenceModifier = nullptr; }

const Ref<ISpawnSequenceModifier>& SpawnDefinitions::SequenceModifier() { return s_sequenceModifier; }

void SpawnDefinitions::SetSequenceModifier(const Ref<ISpawnSequenceModifier>& modifier) {
    s_sequenceModifier = modifier;
}

SpawnUnit SpawnUnit::ForMatchable(int matchableIndex, bool isChained, bool isMagic, bool large, int spawnOrder,
                                  int spawnScreen, int spawnPoint, uint32_t extraData) {
    SpawnUnit unit;
    unit.Matchable = true;
    unit.Index = matchableIndex;
    unit.Guid = large ? LARGE_MATCHABLE_GUID : MATCHABLE_GUID;
    unit.AdditionalIndex = (isMagic ? 2 : 0) + (isChained ? 1 : 0);
    unit.Health = large ? 2 : 1;
    unit.ExtraData = extraData;
    unit.SpawnOrder = static_cast<float>(spawnOrder);
    unit.SpawnScreen = spawnScreen;
    unit.SpawnPoint = spawnPoint;
    return unit;
}

SpawnUnit SpawnUnit::ForTemplate(const std::string& guid, int additionalIndex, int health, int spawnOrder,
                                 int spawnScreen, int spawnPoint, const std::optional<level::SpawnInfoData>& spawnInfo,
                                 uint32_t extraData) {
    SpawnUnit unit;
    unit.Index = unit.AdditionalIndex = additionalIndex;
    unit.Guid = guid;
    unit.Health = health;
    unit.ExtraData = extraData;
    unit.SpawnOrder = static_cast<float>(spawnOrder);
    unit.SpawnScreen = spawnScreen;
    unit.SpawnPoint = spawnPoint;
    unit.SpawnInfoData = spawnInfo;
    return unit;
}

void SpawnBatch::AddMatchUnit(int matchableIndex, bool isChained, bool isMagic, bool large, int spawnOrder,
                              int spawnScreen, int spawnPoint) {
    SpawnUnits.push_back(
        SpawnUnit::ForMatchable(matchableIndex, isChained, isMagic, large, spawnOrder, spawnScreen, spawnPoint));
    m_matchableIndeces.push_back(matchableIndex);
}

void SpawnBatch::AddSpawnUnit(const std::string& guid, int additionalIndex, int health, int spawnOrder, int spawnScreen,
                              int spawnPoint, const std::optional<level::SpawnInfoData>& spawnInfo,
                              uint32_t extraData) {
    SpawnUnits.push_back(SpawnUnit::ForTemplate(guid, additionalIndex, health, spawnOrder, spawnScreen, spawnPoint,
                                                spawnInfo, extraData));
    m_otherTemplates.push_back(guid);
}

int SpawnBatch::GetMatchableCount(int index, const SessionSpawnData& sessionSpawnData) const {
    auto count = std::count(m_matchableIndeces.begin(), m_matchableIndeces.end(), index);
    if (auto* equality = sessionSpawnData.Equality())
        count += std::count_if(SpawnUnits.begin(), SpawnUnits.end(), [&](auto& unit) {
            return unit.AdditionalIndex == index && equality->CountsAsMatchable(unit.Guid);
        });
    return static_cast<int>(count);
}

int SpawnBatch::GetSpawnableCount(const std::string& guid, const SessionSpawnData& sessionSpawnData) const {
    return static_cast<int>(std::count_if(m_otherTemplates.begin(), m_otherTemplates.end(),
                                          [&](auto& other) { return sessionSpawnData.IsSameElement(guid, other); }));
}

void SpawnBatch::ShuffleSpawnUnits(const std::vector<Ref<objects::Spawnable>>& currentSpawnables) {
    int count = static_cast<int>(SpawnUnits.size());
    for (auto& unit : SpawnUnits)
        std::swap(unit, SpawnUnits[static_cast<std::size_t>(Random::Shared().Range(0, count))]);
    if (auto& sequence = SpawnDefinitions::SequenceModifier())
        sequence->UpdateSpawnSequence(SpawnUnits, currentSpawnables);
}

void SpawnBatch::SortSpawnUnitsByPriority() {
    // With a sequence, bubbles of one order go by colour. That is no order among all units (a bubble may equal another
    // thing that equals a bubble of another colour), so those of one order are sorted apart from the rest.
    auto byOrder = [](const SpawnUnit& a, const SpawnUnit& b) { return a.SpawnOrder < b.SpawnOrder; };
    std::stable_sort(SpawnUnits.begin(), SpawnUnits.end(), byOrder);
    if (!SpawnDefinitions::SequenceModifier()) return;
    for (auto from = SpawnUnits.begin(); from != SpawnUnits.end();) {
        auto to = std::upper_bound(from, SpawnUnits.end(), *from, byOrder);
        std::vector<SpawnUnit> bubbles;
        std::copy_if(from, to, std::back_inserter(bubbles), [](auto& unit) { return unit.Matchable; });
        std::stable_sort(bubbles.begin(), bubbles.end(), [](auto& a, auto& b) { return a.Index < b.Index; });
        auto next = bubbles.begin();
        for (; from != to; ++from)
            if (from->Matchable) *from = *next++;
    }
}

}  // namespace game::rules

/*
 * Ties the fields of the spawn records to their keys in the document and works out the amounts and
 * weights that spawning asks for. A renamed key here no longer matches the documents already
 * written.
 */
#include "core/level/format/SpawnRecords.h"

#include "engine/core/Game.h"

namespace game::level {

void MatchableDefinition::Describe(Fields& f) {
    f("matchIndex", MatchIndex)("minTotalCount", MinTotalCount)("maxTotalCount", MaxTotalCount);
    f("maxBatchCount", MaxBatchCount)("excludePreplaced", ExcludePreplaced)("spawnWeight", SpawnWeight);
    f("spawnOrder", SpawnOrder)("spawnScreen", SpawnScreen)("spawnPoint", SpawnPoint);
    f("chained", Chained)("magic", Magic)("large", Large);
}

void SpawnableDefinition::Describe(Fields& f) {
    f("spawnIndex", SpawnIndex)("spawnGuid", SpawnGuid)("minTotalCount", MinTotalCount);
    f("maxTotalCount", MaxTotalCount)("maxBatchCount", MaxBatchCount)("excludePreplaced", ExcludePreplaced);
    f("spawnWeight", SpawnWeight)("spawnScreen", SpawnScreen)("spawnPoint", SpawnPoint);
    f("additionalIndex", AdditionalIndex)("extraData", ExtraData)("health", Health)("spawnOrder", SpawnOrder);
    f("spawnCap", SpawnCap)("spawnInfo", SpawnInfo);
}

// SpawnDataVersion has no key here. TevikLevel::HandOutSections fills it from the version of the
// whole document.
void SpawnDefinitionData::Describe(Fields& f) {
    f("totalAmount", TotalAmount)("totalAmountPerScreen", TotalAmountPerScreen);
    f("excludeNonVisibleFromCount", ExcludeNonVisibleFromCount);
    f("maxAmountPerScreenEnabled", MaxAmountPerScreenEnabled)("useElementEquality", UseElementEquality);
    f("matchables", Matchables)("spawnables", Spawnables)("spawnPositionBezier", SpawnBezier);
    f("spawnPointSets", SpawnPointSets);
}

// With TotalAmount 40 and enabled amounts {30, 0}, screen 0 gives 30. Screen 1 gives 40 because
// its entry is 0, and screens -1 and 2 give 40 because they have no entry.
int SpawnDefinitionData::GetTotalAmount(int screenIndex) const {
    bool perScreen = MaxAmountPerScreenEnabled && screenIndex >= 0 &&
                     static_cast<std::size_t>(screenIndex) < TotalAmountPerScreen.size();
    int amount = perScreen ? TotalAmountPerScreen[static_cast<std::size_t>(screenIndex)] : 0;
    return amount != 0 ? amount : TotalAmount;
}

// Serves both kinds of definition, as each has a SpawnWeight. Weights 3 and 1 give 4, and an empty
// list gives 0.
template <class T> static int TotalWeight(const std::vector<T>& definitions) {
    int weight = 0;
    for (auto& definition : definitions) weight += definition.SpawnWeight;
    return weight;
}

int SpawnDefinitionData::GetTotalMatchableWeight() const { return TotalWeight(Matchables); }

int SpawnDefinitionData::GetTotalSpawnableWeight() const { return TotalWeight(Spawnables); }

}  // namespace game::level

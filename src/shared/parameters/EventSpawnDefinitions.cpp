/*
 * Connects the keys of a stored spawnable with its fields.
 */
#include "shared/parameters/EventSpawnDefinitions.h"

#include "engine/core/Game.h"

namespace game::parameters {

CONFIG_ASSET(EventSpawnDefinitions);

// The keys are written out because they begin with a small letter and the fields do not. Stored
// data depends on their spelling.
void EventSpawnDefinitions::SpawnableDefinition::Describe(Fields& f) {
    f("template", Template)("spawnIndex", SpawnIndex)("spawnGuid", SpawnGuid)("minTotalCount", MinTotalCount);
    f("maxTotalCount", MaxTotalCount)("maxBatchCount", MaxBatchCount)("cappedTotalCount", CappedTotalCount);
    f("spawnWeight", SpawnWeight)("additionalIndex", AdditionalIndex);
}

}  // namespace game::parameters

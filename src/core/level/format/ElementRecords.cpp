#include "core/level/format/ElementRecords.h"

#include "engine/core/Game.h"

namespace game::level {

void ObjectDispenserData::Describe(Fields& f) {
    f("instanceId", InstanceId)("collectType", CollectType)("goalType", GoalType)("collectIndex", CollectIndex);
    f("collectGuid", CollectGuid)("collectAmount", CollectAmount)("capSpawns", CapSpawns)("spawnLeeway", SpawnLeeway);
    f("includePreplaced", IncludePreplaced)("spawnType", SpawnType)("maxSpawnTimes", MaxSpawnTimes);
    f("spawnAmount", SpawnAmount)("spawnVector", SpawnVector)("spawnIndex", SpawnIndex);
    f("spawnAdditionalIndex", SpawnAdditionalIndex)("spawnHealth", SpawnHealth)("extraData", ExtraData);
    f("spawnGuid", SpawnGuid);
}

void PufferfishDispenserData::Describe(Fields& f) {
    f("instanceId", InstanceId)("collectType", CollectType)("goalType", GoalType)("collectIndex", CollectIndex);
    f("collectGuid", CollectGuid)("collectAmount", CollectAmount)("capSpawns", CapSpawns)("spawnLeeway", SpawnLeeway);
    f("includePreplaced", IncludePreplaced)("waterChange", WaterChange);
}

}  // namespace game::level

#include "core/level/format/LevelData.h"

#include "core/level/root/LevelDataKinds.h"
#include "engine/core/Game.h"

namespace game::level {

void BaseLevelData::Describe(Fields& f) {
    f("dataVersion", DataVersion)("levelVersion", Version);
    f("levelObjectDatas", LevelObjectDatas)("dynamicPlatformDatas", DynamicPlatformDatas)("lockDatas", LockDatas);
    f("objectLockDatas", ObjectLockDatas)("chainDatas", ChainDatas)("destroyableDatas", DestroyableDatas);
    f("rescueAreaData", RescueAreaData)("bezierCurveDatas", BezierCurveDatas)("terrainPathDatas", TerrainPathDatas);
    f("matchableDatas", MatchableDatas)("portalDatas", PortalDatas)("boosterSpawnerDatas", BoosterSpawnerDatas);
    f("matchableSpawnerDatas", MatchableSpawnerDatas)("paintObjectDatas", PaintObjectDatas);
    f("blastSwitchDatas", BlastSwitchDatas)("objectDispenserDatas", ObjectDispenserDatas);
    f("pufferfishDispenserDatas", PufferfishDispenserDatas)("boosterTNTDatas", BoosterTNTDatas);
    f("boosterGemDatas", BoosterGemDatas)("spawnInfoDatas", SpawnInfoDatas)("forceFieldDatas", ForceFieldDatas);
    f("windParticlePathDatas", WindParticlePathDatas)("plusMovesBlockDatas", PlusMovesBlockDatas);
    f("waterControllerDatas", WaterControllerDatas)("waterContainerDatas", WaterContainerDatas);
    f("m_DandelionDatas", DandelionBlockDatas)("m_beehiveDatas", BeehiveBlockDatas);
    f("m_lockMechanisms", LockMechanismDatas)("m_leafPiles", LeafPileDatas)("m_brambleBirdDatas", BrambleBirdDatas);
    f("m_boomClamDatas", BoomClamDatas);
}

void LevelData::Describe(Fields& f) {
    BaseLevelData::Describe(f);
    f("levelCameraData", m_levelCameraData)("spawnDefinition", m_spawnDefinition);
    f("levelGoalData", m_levelGoalData)("tutorialData", m_tutorialData);
}

void BaseLevelData::AddLevelObject(const Ref<objects::LevelObject>& levelObject) {
    auto& placed = LevelObjectDatas.emplace_back(levelObject->Data());
    levelObject->SaveTo(placed);
    for (auto* kind : LevelDataKind::In(LevelDataKind::Pass::Records)) kind->saveRecord(*levelObject, *this);
}

}  // namespace game::level

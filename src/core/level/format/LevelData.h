// LevelData: one level as its document describes it. Documents are read and written in the plain form of JSON:
//   ReadJson(json, levelData, nullptr, JsonForm::Plain)          enumerations as numbers, places as { "x": 1, "y": 2 }
// Stored documents have short keys: see LevelJson.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "foundation/records/Tutorial.h"
#include "shared/contracts/ILoadedLevelInfo.h"

namespace game::objects {
class LevelObject;
}

namespace game::level {

// InstanceId in the lists leads to the placed object that a record belongs to.
struct BaseLevelData {
    static constexpr int CURRENT_DATA_VERSION = 3;  // Newer documents are refused.
    int DataVersion = CURRENT_DATA_VERSION;
    std::string Version = "0";  // The level's own version.

    std::vector<LevelObjectData> LevelObjectDatas;
    std::vector<DynamicPlatformData> DynamicPlatformDatas;
    std::vector<LockData> LockDatas;
    std::vector<ObjectLockData> ObjectLockDatas;
    std::vector<ChainData> ChainDatas;
    std::vector<DestroyableData> DestroyableDatas;
    std::vector<level::RescueAreaData> RescueAreaData;
    std::vector<BezierGroundData> BezierCurveDatas;
    std::vector<TerrainPathData> TerrainPathDatas;
    std::vector<MatchableData> MatchableDatas;
    std::vector<PortalData> PortalDatas;
    std::vector<BoosterSpawnerData> BoosterSpawnerDatas;
    std::vector<MatchableSpawnerData> MatchableSpawnerDatas;
    std::vector<PaintObjectData> PaintObjectDatas;
    std::vector<BlastSwitchData> BlastSwitchDatas;
    std::vector<ObjectDispenserData> ObjectDispenserDatas;
    std::vector<PufferfishDispenserData> PufferfishDispenserDatas;
    std::vector<BoosterTNTData> BoosterTNTDatas;
    std::vector<BoosterGemData> BoosterGemDatas;
    std::vector<SpawnInfoData> SpawnInfoDatas;
    std::vector<ForceFieldData> ForceFieldDatas;
    std::vector<WindParticlePathData> WindParticlePathDatas;
    std::vector<PlusMovesBlockData> PlusMovesBlockDatas;
    std::vector<WaterControllerData> WaterControllerDatas;
    std::vector<WaterContainerData> WaterContainerDatas;
    std::vector<DandelionData> DandelionBlockDatas;
    std::vector<BeehiveData> BeehiveBlockDatas;
    std::vector<LockMechanismData> LockMechanismDatas;
    std::vector<LeafPileData> LeafPileDatas;
    std::vector<BrambleBirdData> BrambleBirdDatas;
    std::vector<BoomClamData> BoomClamDatas;
    void Describe(Fields& f);

    void AddLevelObject(const Ref<objects::LevelObject>& levelObject);  // It adds the records of the elements, too.
    OrderedMap<std::string, int> GetLevelObjectsSummary() const;        // It counts each element for analytics.
};

class LevelData : public BaseLevelData, public contracts::ILevelData {
public:
    void Describe(Fields& f);

    // The sections are null when the document has none.
    Ref<records::LevelGoalsData> LevelGoalData() const override { return m_levelGoalData; }

    void SetLevelGoalData(const Ref<records::LevelGoalsData>& data) override { m_levelGoalData = data; }

    std::string LevelVersion() const override { return Version; }

    Ref<records::LevelCameraData> LevelCameraData() const override { return m_levelCameraData; }

    void SetLevelCameraData(const Ref<records::LevelCameraData>& data) override { m_levelCameraData = data; }

    Ref<records::TutorialData> TutorialData() const override { return m_tutorialData; }

    void SetTutorialData(const Ref<records::TutorialData>& data) override { m_tutorialData = data; }

    contracts::Parameters GetLevelDataAnalytics() override;

    Ref<SpawnDefinitionData> SpawnDefinition() const { return m_spawnDefinition; }

    void SetSpawnDefinition(const Ref<SpawnDefinitionData>& data) { m_spawnDefinition = data; }

private:
    Ref<records::LevelCameraData> m_levelCameraData;
    Ref<SpawnDefinitionData> m_spawnDefinition;
    Ref<records::LevelGoalsData> m_levelGoalData;
    Ref<records::TutorialData> m_tutorialData;
};

}  // namespace game::level

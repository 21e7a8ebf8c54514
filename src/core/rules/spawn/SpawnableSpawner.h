// SpawnableSpawner: keeps the board filled, knows everything that moves on it, and puts back what has left it.
//   auto unit = SpawnUnit::Bubble({.color = color, .isLarge = true});
//   m_level->Spawner()->SpawnObjectManually(unit, position);
#pragma once
#include "core/rules/spawn/SpawnBatch.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::boosters {
class BoosterBlock;
}

namespace game::level {
class TemplateManager;
class TevikLevel;
}  // namespace game::level

namespace game::objects {
class LevelCamera;
class Matchable;
}  // namespace game::objects

namespace game::rules {

struct MatchableInfo {
    std::string name;
    Color color;
};

class SpawnableSpawner : public runtime::SceneBehaviour {
public:
    using Spawnables = std::vector<Ref<objects::Spawnable>>;
    using Matchables = std::vector<Ref<objects::Matchable>>;
    static constexpr float SpawnBatchCooldown = 0.02f;  // The seconds between two things that drop in.
    static constexpr float SAFEGUARD_CHECK_INTERVAL = 3, SAFEGUARD_LAST_MOVES_INTERVAL = 1;  // In seconds.
    static constexpr float SAFEGUARD_LAST_MOVES_PERCENTAGE = 0.25f;
    static const std::vector<MatchableInfo>& MatchableInfos();  // The index is the colour.

    static int MatchableColorCount() { return static_cast<int>(MatchableInfos().size()); }

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnUpdate() override;

    // --- spawning
    void SetAutoSpawning(bool enableAutoSpawning);

    // Automatic spawning pauses until every hold has been released.
    void HoldAutoSpawning() { ++m_spawningHolds; }

    void ReleaseAutoSpawning() { m_spawningHolds = std::max(0, m_spawningHolds - 1); }

    void ResetSafeguardCheckTimestamp();
    void SpawnNewBatch();
    Ref<Entity> SpawnObjectManually(const SpawnUnit& unit, Vec2 spawnPosition);  // Returns null for an unknown kind.
    Ref<Entity> CreateMatchable(Vec2 spawnPosition, bool large);                 // It is not yet initialised.
    Ref<Entity> InstantiateTemplateAtSpawnPosition(const Ref<Entity>& sceneTemplate);

    // --- places and forces
    Vec2 GetSpawnPosition(int spawnScreen, int spawnPoint);
    Vec2 GetSpawnPosition();  // The point belongs to the visible screen.
    Vec2 GetSafeSpawnPosition(int spawnScreen);
    Vec2 GetSafeSpawnPosition();
    Vec2 GetSpawnDirection(int spawnScreen, int spawnPoint);
    void ApplySpawnForce(const Ref<Entity>& object, int spawnScreen, int spawnPoint);
    Ref<Entity> CreateTempCollider(Vec2 spawnPosition, float destroyAfter);  // It keeps a place free.

    // --- what is in the level
    void AddToSpawnedObjects(const Ref<objects::Spawnable>& spawnable);  // Repeated calls do nothing.
    void AddToPreplacedMatchables(const Ref<objects::Matchable>& matchable);
    void AddToPreplacedBoosterBlocks(const Ref<boosters::BoosterBlock>& block);
    void RemoveFromLists(const Ref<objects::Spawnable>& spawnable);
    void DestroySpawnable(const Ref<objects::Spawnable>& spawnable, bool predisposed);

    const Spawnables& SpawnedObjects() const { return m_spawnedObjects; }

    const Spawnables& GetAllSpawnables();  // It is valid until the next call. Copy it if the loop may spawn or destroy.
    Spawnables GetItemsCountedForLevelSpawner() const;
    Matchables GetMatchables() const;
    Matchables GetMatchablesByIndex(int matchableIndex);
    // An empty list finds none.
    std::optional<Spawnables> GetSpawnedObjectsWithGuid(const std::vector<std::string>& guids) const;

    // --- picking bubbles; null when there is none
    Ref<objects::Matchable> GetRandomMatchable(Vec2 origin, float radius);
    Ref<objects::Matchable> GetRandomMatchable();
    Ref<objects::Matchable> GetRandomMatchableFromList(const Matchables& matchables);  // It prefers one among others.
    int GetNeighbourMatchableCount(const Ref<objects::Matchable>& matchable, const Matchables& matchables) const;
    Ref<objects::Matchable> GetCenterMatchable();
    Matchables GetMatchablesToReplace(int amountToGet, Vec2 origin, float radius);
    Ref<Entity> ReplaceRandomMatchableWithTemplate(const Ref<Entity>& sceneTemplate, Vec2 origin, float radius);
    Ref<Entity> Replace(const Ref<objects::Matchable>& replaced, const Ref<Entity>& sceneTemplate);
    // The goals count it as if a booster had blasted it.
    void SendSingleMatchableMatchEventForCollection(const Ref<objects::Matchable>& matchable,
                                                    std::optional<int> overrideIndex = {});

    // --- for the camera: what may not steer it yet is given beside the heights
    bool IsAllowedToTriggerDynamicCameraMovement(const Ref<objects::Spawnable>& spawnable) const;
    float GetLowestSpawnablePosition(float referenceWidth, Ref<objects::Spawnable>& lowestUnacceptable);
    std::pair<float, float> GetSpawnablePositionMinMax(float referenceWidth,
                                                       Ref<objects::Spawnable>& lowestUnacceptable,
                                                       Ref<objects::Spawnable>& highestUnacceptable,
                                                       bool ignorePreplaced);

    float NonMatchableSlipPreventionRespawningVerticalThreshold() const { return m_slipPreventionThreshold; }

    // --- back into the play area; false: it stays where it is
    bool TryMoveSceneObjectToPlayArea(const Ref<objects::Spawnable>& spawnable, bool force);
    bool TryMoveSceneObjectToPlayArea(const Ref<Entity>& object);
    bool TryMoveObjectToSpawnPosition(const Ref<Entity>& object, const Ref<objects::Spawnable>& spawnable = nullptr);

    const Ref<level::TevikLevel>& TevikLevel() const { return m_tevikLevel; }

private:
    Routine SpawnRoutine();
    void CheckSafeguard();
    void MoveStraysBack();
    int CurrentSpawnScreen() const;
    static void Push(const Ref<Entity>& object, Vec2 direction);
    Ref<Entity> FindTemplate(const std::string& guid) const;
    Ref<Entity> Create(const Ref<Entity>& sceneTemplate, const std::string& guid, Vec2 spawnPosition);
    level::SpawnInfoData HeldByTemplate(const std::string& guid);
    void SetUpThing(const SpawnUnit& unit, const Ref<objects::Spawnable>& spawnable);
    void SetUpBoosterBlock(const SpawnUnit& unit, const Ref<boosters::BoosterBlock>& block);
    Matchables MatchablesInView();
    float GetExtraWaitTimeForSpawnBatch() const;
    bool UseNonMatchableSlipPreventionRespawning() const;
    int SpawnBatchCooldownSizeInterval() const;

    Ref<level::TemplateManager> m_templateManager;
    Ref<objects::LevelCamera> m_levelCamera;
    Matchables m_preplacedMatchables;
    std::vector<Ref<boosters::BoosterBlock>> m_preplacedBoosterBlocks;
    Spawnables m_spawnedObjects;
    double m_nextSpawnTime = 0;
    int m_spawningHolds = 0;
    int m_spawnCounter = 0;  // Chooses the next one of several points.
    Ref<level::TevikLevel> m_tevikLevel;
    RoutineHandle m_spawning;  // It runs while a batch drops in.
    bool m_firstBatchSpawned = false;
    std::set<std::string> m_refusedTemplates;
    float m_moveSpawnableCooldown = 0;
    double m_safeguardCheckTimestamp = 0;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    float m_nonMatchableSlippageRespawnTimeLimit = 0;  // In seconds. With 0, there is no such rule.
    // The keys are the objects' ids, the values real times.
    std::unordered_map<int, double> m_recentNonMatchableSpawns;
    Spawnables m_allSpawnablesBuffer;
    float m_slipPreventionThreshold = 0;
};

}  // namespace game::rules

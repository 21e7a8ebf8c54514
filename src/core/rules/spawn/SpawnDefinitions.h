// SpawnDefinitions: what the level spawns, where, and how much of it may still come. Builds the next batch.
#pragma once
#include "core/rules/spawn/SpawnBatch.h"
#include "foundation/records/Levels.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::level {
class LevelData;
class TemplateManager;
class TevikLevel;
}  // namespace game::level

namespace game::objects {
class LevelCamera;
class LevelObject;
}  // namespace game::objects

namespace game::rules {

class LevelElementEqualityMapping;

struct WantedBubbles {
    int color = 0;  // For a negative one, weights decide.
    bool isLarge = false;
    int count = 0;
    bool operator==(const WantedBubbles&) const = default;
};

class SessionSpawnData {  // It belongs to the running level.
public:
    using Points = std::vector<level::SpawnPoint>;
    Ref<level::SpawnDefinitionData> SpawnData;
    // How many more of a key may come: a template's guid, or a colour as text. A key that is absent has no limit.
    std::optional<OrderedMap<std::string, int>> GoalSpawnLimits;
    std::vector<WantedBubbles> MatchableSpawnQueue, SafeguardMatchableSpawnQueue;
    std::vector<level::SpawnableDefinition> SafeguardSpawnableSpawnQueue;
    // The keys are screen and point. Point 0 has all of the screen.
    std::map<std::pair<int, int>, Points> SpawnPointList;
    int QueuedMagic = 0, QueuedMagicLarge = 0;  // So many of the next bubbles become magic.
    Ref<rules::LevelElementEqualityMapping> LevelElementEqualityMapping;
    std::vector<Vec2> DynamicSpawnerCurvePoints, DynamicSpawnerCurveDirections;  // Only a dynamic camera has them.
    Ref<objects::LevelCamera> LevelCamera;
    Ref<level::TemplateManager> TemplateManager;
    Ref<level::TevikLevel> Level;

    // Where the level does not ask for equality, or has no mapping, each guid is an element of its own.
    const rules::LevelElementEqualityMapping* Equality() const;  // It may be null.
    bool IsSameElement(const std::string& wantedGuid, const std::string& otherGuid) const;
    std::string KeyOf(const std::string& guid) const;  // Its limit has this key.
    int* FindLimit(const std::string& key);            // Returns null if there is no limit.
    int AmountToKeep(int screenIndex) const;           // So many pieces are to be on the board. The first screen is 0.
    const Points* FindPoints(int screenId, int pointId) const;
    std::optional<Points> FindSafePoints(int screenId) const;  // Ordinary bubbles of the screen appear there.
};

class SpawnDefinitions : public runtime::SceneBehaviour {
public:
    using Points = SessionSpawnData::Points;
    using Spawnables = std::vector<Ref<objects::Spawnable>>;
    using LevelObjects = OrderedMap<int, Ref<objects::LevelObject>>;  // The keys are instance ids.
    static constexpr int MAX_MATCH_DEFINITIONS = 12, MAX_SPAWN_DEFINITIONS = 6;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;
    static const Ref<ISpawnSequenceModifier>& SequenceModifier();  // It applies to all levels until the next call.
    static void SetSequenceModifier(const Ref<ISpawnSequenceModifier>& modifier);

    // --- while the level is built, in this order
    const Ref<level::SpawnDefinitionData>& Data() const { return m_sessionSpawnData->SpawnData; }

    void SetData(const Ref<level::SpawnDefinitionData>& data) { m_sessionSpawnData->SpawnData = data; }

    void SetGoalSpawnLimits(const Ref<records::LevelGoalsData>& goals);

    void SetTutorialMode(bool isTutorial) { m_isTutorialLevel = isTutorial; }

    void SetLevelData(const Ref<level::LevelData>& levelData) { m_currentLevelData = levelData; }

    // --- limits
    void SetCoinLimitIfNecessary(const Ref<records::LevelGoalsData>& goals);
    void SetLockSpawnLimit(const std::string& id, int amount);
    void SetLockMatchableSpawnLimit(int matchIndex, int amount, bool includePreplaced);
    void SetDynamicSpawnableSpawnLimit(const std::string& guid, int amount, bool includePreplaced);
    bool IsGoalSpawnLimitReached(const std::string& guid) const;
    static bool IsLimitedToGoalAmount(SessionSpawnData& data, const std::string& key);

    // --- asked for by mechanics and safeguards, to come with the next batches
    void QueueMatchableMagic(bool large);
    void QueueMatchable(int matchIndex, bool large);
    void QueueSafeguardMatchable(int matchIndex, int amount);
    void QueueSafeguardSpawnable(const level::SpawnableDefinition& spawnDef, int amount);

    // --- places; null when there are none
    const Points* GetSpawnPoints(int screenId, int pointId) const {
        return m_sessionSpawnData->FindPoints(screenId, pointId);
    }

    std::optional<Points> GetSafeSpawnPoints(int screenId) const {
        return m_sessionSpawnData->FindSafePoints(screenId);
    }

    int GetSpawnPointIndexAtHeight(float height) const;
    Vec2 GetSpawnPointAtHeight(float height) const;
    Vec2 GetSpawnDirectionAtHeight(float height) const;
    std::pair<float, float> GetSpawnerHeightRangeFromScreen(int spawnScreen, float fallbackHeight);

    // --- colours
    std::vector<int> GetMatchableIndeces() const;
    static int GetRandomMatchableColor(const Ref<level::TevikLevel>& level);  // Weights decide.
    static void PrepareSpawnData(SessionSpawnData& data);

    // --- the next batch (spawn/SpawnBatchBuilder.cpp)
    // How many count towards the amount that the level keeps on the board.
    static int CountSpawned(const Spawnables& spawnables, const level::SpawnDefinitionData& data);
    static SpawnBatch GetSpawnBatch(SessionSpawnData& sessionSpawnData, const LevelObjects& levelObjectInstances,
                                    const Spawnables& currentSpawnables, int currentScreenIndex,
                                    bool useNewSpawnBatching);

    const Ref<SessionSpawnData>& CurrentSessionSpawnData() const { return m_sessionSpawnData; }

    const Ref<level::LevelData>& CurrentLevelData() const { return m_currentLevelData; }

    const Ref<level::TemplateManager>& TemplateManager() const { return m_templateManager; }

    const Ref<objects::LevelCamera>& LevelCamera();

    float DynamicCameraSpawnPositionOffset() const { return m_dynamicCameraSpawnPositionOffset; }

    const Ref<rules::LevelElementEqualityMapping>& LevelElementEqualityMapping() const {
        return m_levelElementEqualityMapping;
    }

private:
    void BeforeStartLevel();
    void AddEventSpawnables();
    void PrepareSpawnPoints();
    void SampleSpawnCurve();
    void LimitSpawnableGoal(const records::LevelGoalsData::SingleGoal& goal);
    void LimitMatchableGoal(const records::LevelGoalsData::SingleGoal& goal);
    int CountInLevel(const std::string& guid, bool coins) const;

    Ref<level::TemplateManager> m_templateManager;
    Ref<objects::LevelCamera> m_levelCamera;
    float m_dynamicCameraSpawnPositionOffset = -3;  // It counts from the view's edge inwards.
    Ref<rules::LevelElementEqualityMapping> m_levelElementEqualityMapping;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;
    Ref<SessionSpawnData> m_sessionSpawnData = New<SessionSpawnData>();
    bool m_isTutorialLevel = false;
    Ref<level::LevelData> m_currentLevelData;
    int m_dynamicSpawnerFidelity = 10;  // The samples of the curve for each unit of height.
};

}  // namespace game::rules

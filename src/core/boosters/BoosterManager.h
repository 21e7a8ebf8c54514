// BoosterManager: makes the boosters of the level and lets them go off one at a time.
//   m_level->Boosters()->CreateBooster(BlastFlag::Horizontal, 6, position, BoosterFormType::Matched, false, true);
#pragma once
#include "core/boosters/explosion/BoosterExplosion.h"
#include "engine/core/Random.h"
#include "engine/physics/Physics.h"
#include "foundation/records/Levels.h"
#include "shared/Forward.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::contracts {
class ILegacyDifficultyManagerForCore;
}  // namespace game::contracts

namespace game::level {
class TemplateManager;
}

namespace game::boosters {

class BoosterBall;
class BoosterHighlightEffect;
class BoosterPreviewArrow;
class MatchableParticleWrapper;

class BoosterMergeData : public ConfigAsset {  // These settings decide how a group of bubbles becomes a booster.
public:
    void Describe(Fields& f) override {
        f("m_boosterCreationDelay", BoosterCreationDelay)("m_trailRenderMoveTime", TrailRenderMoveTime);
    }

    float BoosterCreationDelay = 0.25f, TrailRenderMoveTime = 0.2f;  // In seconds.
};

class BoosterManager : public runtime::SceneBehaviour, public contracts::IBoosterManagerCheats {
public:
    struct SuperBombStatus {
        bool SuperBombActive = false;
        float WaitBeforeExplode = 0;  // In seconds.
        float SizeModifier = 1;
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;  // It starts the next booster of the queue.

    void Init(const Ref<level::TevikLevel>& level);

    bool InitDone() const { return m_initDone; }

    // --- making boosters (BoosterManager.cpp)
    Ref<Entity> CreateBooster(records::BlastFlag boosterType, int matched, Vec2 position,
                              records::BoosterFormType createType, bool isBrandedSpell, bool isMergeable) override;
    void BoosterFormedParticles(int boosterType, Vec2 position);  // The type is a number.
    static const records::PreLevelBoosterDefinition* GetLevelBoosterDefinition(records::BoosterType type);
    void ApplyBoosterModifier(float bonusBoosterWidth, float bonusBombSize);

    // Free places among the bubbles in view, added to the list; false when there are no bubbles.
    bool FindSpawnPositions(int spawns, std::vector<Vec2>& spawnPoints);
    bool FindMatchableTargets(int count, const std::vector<Ref<objects::Matchable>>& allMatchables,
                              std::vector<Vec2>& spawnPoints);
    bool FindEmptyPointNear(const Ref<objects::Matchable>& middle, Vec2& result);

    // --- the queue (explosion/BoosterQueue.cpp)
    void InsertActivatedBoosterToQueueFront(const Ref<Booster>& booster);
    bool RemoveActivatedBoosterFromQueue(const Ref<Booster>& booster);
    void AddActivatedBoostersToQueue(const std::vector<Ref<Booster>>& boosters);
    bool ContainsActivatedExplosion(const Ref<Booster>& megaBomb) const;
    bool HasActiveBoosters() const;                                    // Moves, wins and losses wait for them.
    bool ActivateBooster(const Ref<Booster>& booster, bool discount);  // Returns false if it does not go off.
    Routine ActivateQueuedBooster(Ref<Booster> booster);
    bool EnoughObjectsToExplode(const Ref<BoosterBall>& booster);
    Task<> WaitForMoreObjectsToBlast(int millisecondsDelay);
    bool IsCameraMovingDelayActive() const;

    // --- fusing
    bool AreMergable(const Ref<BoosterBall>& booster, const Ref<BoosterBall>& otherBooster) const;
    bool TryFuseBoosters(const Ref<BoosterBall>& booster, const Ref<BoosterBall>& otherBooster);

    // --- blasts without a booster
    void ManualExplosion(Vec2 position, Vec2 blastSize);
    void ManualExplosion(Vec2 position, Vec2 blastSize, records::BlastFlag blastFlag, ExplodedBy explodedBy);
    void ManualExplosion(Vec2 position, Vec2 blastSize, const BoosterExplosion::Colliders& results,
                         ExplodedBy explodedBy);
    void SendCustomBlastEvent(const std::vector<int>& matchableAmounts, Vec2 position,
                              const BoosterExplosion::BlastedObjects& sourceObjects);

    // --- the level's end, hints, the camera
    Routine LevelEndBlastBoostersRoutine(bool skip, bool skippable, Action<> tapCallback, Action<> completeCallback);
    bool ShowSuggestion(records::BirdType boosterType, int index);  // The index counts the birds of that type.
    void SetLayerForBoosters(const std::string& layer);
    float GetLowestBoosterPosition(float referenceWidth);
    std::pair<float, float> GetBoosterPositionMinMax(float referenceWidth);

    // --- the super bomb
    void SetupSuperBomb();
    Task<> SpawnSuperBombTask(Ref<BoosterBall> previousBooster);

    bool WaitForSuperBombAnimation() const { return m_pendingSuperBombSpawns > 0; }

    const Ref<parameters::GameParametersBase>& GameParameters() const { return m_gameParameters; }

    std::vector<Ref<Booster>>& Boosters() { return m_boosters; }  // They have the order of their making.

    int BoosterCount() const { return static_cast<int>(m_boosters.size()); }

    int ActiveBoosters() const { return static_cast<int>(m_activeBoosterQueue.size()); }

    const Ref<level::TevikLevel>& Level() const { return m_tevikLevel; }

    const std::vector<records::BirdType>& ActivatedBoostersThisSequenceByBirdType() const {
        return m_activatedBoostersThisSequenceByBirdType;
    }

    int MaxBoosterCombo() const { return m_maxActivatedBoosters; }

    bool SkipEnding() const { return m_skipEnding; }

    void SetSkipEnding(bool skip) { m_skipEnding = skip; }

    float DynamicBonusWidth() const { return m_dynamicBonusWidth; }

    float DynamicBonusBombSize() const { return m_dynamicBonusBombSize; }

    bool WaitForPreviousBooster() const { return m_waitForPreviousBooster; }

    void SetWaitForPreviousBooster(bool wait) { m_waitForPreviousBooster = wait; }

    bool InitialBoosterBlockActivationThisTurn() const { return m_initialBoosterBlockActivationThisTurn; }

    void SetInitialBoosterBlockActivationThisTurn(bool initial) { m_initialBoosterBlockActivationThisTurn = initial; }

private:
    void MatchablesMatched(contracts::MatchablesMatchedEvent* e);
    Routine AnimateTargetMatchable(float delay, int amount, Vec2 position, Ref<MatchableParticleWrapper> wrapper);
    void DrawTogether(const Ref<ParticleSystem>& trailTemplate, Vec2 from, Vec2 to, float seconds);
    Routine DisposeTrail(Ref<Entity> trail);
    void FindCollectEffect();

    bool IsBusy() const;
    void DropLostTurn();
    void EndTurn();
    void BringOneBack();  // Brings it into the play area.
    void CountInChain(records::BirdType bird, bool isFirst);
    std::vector<Ref<objects::Matchable>> HighlightTargets(const Ref<Booster>& booster);
    static void ClearHighlight(const std::vector<Ref<objects::Matchable>>& lit);
    void Explode(const Ref<Booster>& booster, bool activateFoundBoosters);

    SuperBombStatus m_superBombStatus;
    Ref<level::TemplateManager> m_templateManager;
    Ref<ParticleSystem> m_collectedParticle;  // It shows where a booster forms that an event counts.
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreEventHooks> m_coreEventHooks;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::ILegacyDifficultyManagerForCore> m_legacyDifficultyManager;
    Inject<contracts::IBrandedSpellManager> m_brandedSpellManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    PhysicsFilter m_emptyPointFilter;
    Random m_placeSearch{1};  // The search for a free place must not change what the level draws next.
    Ref<Camera> m_mainCamera;
    Ref<level::TevikLevel> m_tevikLevel;
    int m_activatedBoostersThisSequence = 0;
    std::vector<records::BirdType> m_activatedBoostersThisSequenceByBirdType;
    int m_maxActivatedBoosters = 0;
    bool m_skipEnding = false;
    Ref<BoosterExplosion> m_boosterExplosion;
    Ref<BoosterHighlightEffect> m_boosterHighlightEffect;
    Ref<BoosterPreviewArrow> m_boosterPreviewArrow;
    Ref<ParticleSystem> m_plusEffect;  // A live event shows it where boosters form.
    std::vector<int> m_countCreatedBoosterTypes;
    std::vector<Ref<Booster>> m_activeBoosterQueue;  // The first one is next.
    RoutineHandle m_queuedBoosterActivationRoutine;
    float m_boosterChainingDelay = 0.5f;  // In seconds.
    bool m_waitForMoreObjectsToBlast = false;
    int m_pendingSuperBombSpawns = 0;
    std::vector<Ref<Booster>> m_boosters;
    bool m_initDone = false;
    float m_dynamicBonusWidth = 0, m_dynamicBonusBombSize = 0;
    bool m_waitForPreviousBooster = false;  // One is going off.
    Ref<Booster> m_turn;                    // It has the turn until its blast begins.
    int m_turnLife = 0;
    bool m_initialBoosterBlockActivationThisTurn = false;
};

}  // namespace game::boosters

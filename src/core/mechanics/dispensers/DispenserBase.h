// DispenserBase is the base of dispensers: collected items fly to its counter, and it spawns when that reaches zero.
#pragma once
#include "core/mechanics/locks/CollectionQueue.h"
#include "core/objects/LevelElement.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/SingleUse.h"
#include "framework/runtime/Config.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"
#include "shared/contracts/IGameplayAudio.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::rules {
class GoalSpriteMapping;
class LevelElementEqualityMapping;
}  // namespace game::rules

namespace game::mechanics {

class DispenserBase : public runtime::SceneBehaviour,
                      public objects::ILevelReferencer,
                      public objects::ICleanable,
                      public objects::ICollector,
                      public objects::ISingleUse,
                      public contracts::IAudioGameplayObject {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

    // A leaf pile switches off the dispensers that it covers.
    bool IsDispenserActive() const { return m_isDispenserActive; }

    void SetIsDispenserActive(bool active);

    // This many items are still needed for the next spawn.
    int CurrentAmount() const { return m_currentAmount; }

    bool Spawning() const { return m_spawning; }

    void AddCollectedAmount(const contracts::Matchables& bubbles);
    void AddCollectedAmount(int amount, const Ref<Entity>& source);
    // Counts items without a flight.
    void AddQueued(int amount);

    void AddCollectedAmountSafeguard(int amount) override { AddQueued(amount); }

    int InstanceId() override;
    int RequiredAmountLeft() override;

    int RequiredAmount() override { return m_collectAmount; }

    void SetRequiredAmount(int amount) override { m_collectAmount = amount; }

    records::GoalType GoalType() override { return m_goal.Type; }

    level::GoalTarget CollectType() override { return m_goal.Target; }

    std::string CollectObjectGuid() override { return m_goal.TargetGuid; }

    int CollectIndex() override { return m_goal.TargetId; }

    Vec2 GetCenter() override { return Owner()->Position(); }

    float CollectionQueueDistanceLimit() override { return m_collectionQueueDistanceLimit; }

    bool CapSpawns() override { return m_capSpawns; }

    bool IncludePreplaced() override { return m_includePreplaced; }

    int SpawnLeeway() override { return m_spawnLeeway; }

    bool AllowCapSpawns() override { return true; }

    void OnGoalAmountChanged() override {}

    bool Collecting() override { return m_isDispenserActive && SpawnAllowed(); }

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return true; }

    void CleanUp() override {}

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) override {}

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

    // It is called when the removal begins.
    Actions<> onDestroyed;

protected:
    // The records of all dispensers begin with the same members.
    template <class Record> void ApplyShared(const Record& data) {
        m_goal = {.Type = data.GoalType, .Target = data.CollectType, .TargetId = data.CollectIndex};
        if (data.CollectType != level::GoalTarget::Matchable) m_goal.TargetGuid = data.CollectGuid;
        m_collectAmount = data.CollectAmount;
        m_capSpawns = data.CapSpawns;
        m_spawnLeeway = data.SpawnLeeway;
        m_includePreplaced = data.IncludePreplaced;
    }

    // Each kind calls this from the LevelDataLoaded of its record.
    void OnDispenserLoaded(const Ref<level::TevikLevel>& level);

    // It is called when the counter reaches zero. The kind then either refills or starts DestroySelf.
    virtual void Spawn() = 0;

    virtual bool SpawnAllowed() { return true; }

    // It is called at each waypoint that shows the dispenser, until SetSpawnCap was called.
    virtual void TrySetSpawnCap() {}

    virtual void OnLevelComplete() {}

    virtual void UpdateVisuals();
    virtual void OnDispenserActiveStateChange(bool state);
    virtual Routine DestroySelf();

    // Lets the level spawn only this many more of the collected item, plus the leeway.
    void SetSpawnCap(int amount);
    void Refill();
    void SetNumber(int number, bool update);
    void PostAudio(const std::string& key);
    void EmitParticles(const Ref<ParticleSystem>& particles, Vec2 position);
    Ref<Sprite> FindObjectSprite(const std::string& guid, int index, int health) const;

    Ref<rules::GoalSpriteMapping> m_goalSpriteMapping;
    Ref<ClipPlayer> m_animator;
    bool m_spawning = false;

private:
    template <class Event> void CollectBubbles(Event& e);
    void OnDestroyableDestroyed(contracts::DestroyedEvent& e);
    void RescueAreaReached(contracts::RescueAreaReachedEvent& e);
    void OnWaypointReached();
    bool Offer(const Ref<Entity>& source);
    bool IsInView() const;
    void SpawnFlyer(Vec2 from);
    void OnFlyerArrived();
    void UpdateCollectItemVisuals();

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
    Ref<SpriteRenderer> m_matchableIcon, m_spawnableIcon;
    Ref<RichText> m_collectNumber;
    bool m_queueOverflow = false;  // If it is set, items beyond the count are kept for the next spawn.
    Ref<runtime::SceneObjectVariable> m_flyingGoalObjectManagerVariable;
    Ref<rules::GoalSpriteMapping> m_inLevelSpriteMapping;
    Ref<rules::LevelElementEqualityMapping> m_levelElementEqualityMapping;
    Ref<ParticleSystem> m_collectParticle;
    float m_collectionQueueDistanceLimit = 8;
    Ref<ConfigAsset> m_audioData;

    records::LevelGoalsData::SingleGoal m_goal{.TargetId = 0};  // It describes what the dispenser collects.
    int m_collectAmount = 0, m_spawnLeeway = 0;
    bool m_capSpawns = false, m_includePreplaced = false;

    CollectionQueue m_collectionQueue;
    std::vector<Token> m_connections;
    int m_currentAmount = 0, m_queuedAmount = 0, m_activeFlyerCount = 0;
    bool m_spawnCapSet = false, m_isDispenserActive = true;
};

}  // namespace game::mechanics

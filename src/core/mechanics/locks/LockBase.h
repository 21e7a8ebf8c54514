// LockBase is the base of all locks: it counts items, flies them to its counter, and opens when it has enough.
#pragma once
#include "core/mechanics/locks/CollectionQueue.h"
#include "core/objects/LevelElement.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/SingleUse.h"
#include "core/rules/safeguard/Counting.h"
#include "framework/runtime/Config.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::objects {
class SkeletalAnimator;
}

namespace game::rules {
class GoalSpriteMapping;
}

namespace game::mechanics {

class LockBase : public runtime::SceneBehaviour,
                 public contracts::ILockBase,
                 public objects::ILevelReferencer,
                 public objects::ICollector,
                 public objects::ISingleUse,
                 public rules::IMechanicCounterProvider {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnStart() override;
    void OnLateUpdate() override;
    void OnDisabled() override;
    rules::CountResult OnCount(const rules::ObjectScope& scope) override;

    // Returns whether the lock is closed and in view.
    virtual bool IsActive();
    // Returns why the level cannot open this lock, or an empty text. Level editors call it.
    virtual std::string Validate();

    // A leaf pile switches off the locks that it covers.
    bool IsLockActive() const { return m_isLockActive; }

    void SetIsLockActive(bool active);

    void SetOverrideCenter(Vec2 center) { m_overrideCenter = center; }

    int CollectedAmount() const { return m_collectedAmount; }

    void AddCollectedAmount(const contracts::Matchables& bubbles);
    void AddCollectedAmount(int amount, const Ref<Entity>& source);
    void AddCollectedAmountSafeguard(int amount) override;

    int InstanceId() override;
    Vec2 GetCenter() override;
    int RequiredAmountLeft() override;
    void SetRequiredAmount(int amount) override;
    void OnGoalAmountChanged() override;

    int RequiredAmount() override { return m_requiredAmount; }

    records::GoalType GoalType() override { return m_goal.Type; }

    level::GoalTarget CollectType() override { return m_goal.Target; }

    std::string CollectObjectGuid() override { return m_goal.TargetGuid; }

    int CollectIndex() override { return m_goal.TargetId; }

    float CollectionQueueDistanceLimit() override { return m_collectionQueueDistanceLimit; }

    bool CapSpawns() override { return m_capSpawns; }

    bool IncludePreplaced() override { return m_includePreplaced; }

    int SpawnLeeway() override { return m_spawnLeeway; }

    bool AllowCapSpawns() override { return true; }

    bool Collecting() override { return IsEnabled() && !m_destroyed; }

    // It is called once when the lock lets go of what it holds.
    Actions<> onDestroyed;

protected:
    // Each kind calls this from the LevelDataLoaded of its record.
    void OnLockLoaded(const Ref<level::TevikLevel>& level);

    // The signals are connected while the lock is enabled. Each kind overrides those that it counts.
    virtual void MatchablesMatched(contracts::MatchablesMatchedEvent&) {}

    virtual void MatchablesBlasted(contracts::MatchablesBlastedEvent&) {}

    virtual void MatchablesRemoved(contracts::MatchablesRemovedByPowerUpEvent&) {}

    virtual void OnDestroyableDestroyed(contracts::DestroyedEvent&) {}

    virtual void RescueAreaReached(contracts::RescueAreaReachedEvent&) {}

    virtual void UpdateVisuals() {}

    virtual void OnLockActiveStateChange(bool state);
    virtual void SetNumber(int number, bool soundEffect);
    virtual Ref<Entity> GetFlyTarget();

    virtual void PlayCollectAnimation() {}

    virtual void PlayDestroyAnimation() {}

    virtual void PlayNumberUpdateAudio(bool soundEffect);
    virtual void PlayLockOpenAudio();
    virtual void DestroySelf();
    // This is the first step of opening.
    virtual void OnOpened();
    virtual Routine DelayedDestroySelf();

    // Posts the event, followed by the creature's voice if the lock has one.
    void PostWithVoice(const std::string& audioEvent);
    void EmitParticles(const Ref<ParticleSystem>& particles, Vec2 position);
    bool CanLevelProvideItems();

    int AmountToCollect() const { return std::max(0, m_requiredAmount - m_collectedAmount); }

    Ref<objects::SkeletalAnimator> m_animation;
    Ref<RichText> m_text;
    Ref<rules::GoalSpriteMapping> m_goalSpriteMapping;
    records::LevelGoalsData::SingleGoal m_goal;  // It describes what the lock collects.
    int m_requiredAmount = 1;
    bool m_capSpawns = false, m_includePreplaced = false;
    int m_spawnLeeway = 0;
    bool m_destroyed = false;

private:
    void Subscribe();
    void OnWaypointReached();
    void SetSpawnCapOnce();
    bool IsBehindCamera();
    bool IsGoalOfLevel();
    bool Offer(const Ref<Entity>& source, int colorIndex);
    void CollectObject(const Ref<Entity>& source, int colorIndex);
    void CountWithoutFlight(int amount);
    void CountOne();
    void SpawnFlyer(Vec2 from, int colorIndex);
    void OnFlyerArrived();
    void EmitCollectParticle();

    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<runtime::SceneObjectVariable> m_flyingGoalObjectManagerVariable;
    Ref<ParticleSystem> m_collectParticle;
    float m_collectionQueueDistanceLimit = 4;
    bool m_pigVO = false;

    CollectionQueue m_collectionQueue;
    std::optional<Vec2> m_overrideCenter;
    std::vector<Token> m_connections;
    float m_activationLeeway = 1;  // Items fly from so much farther away while the camera moves.
    int m_collectedAmount = 0, m_visibleCollectedAmount = 0, m_activeFlyerCount = 0;
    bool m_hasStarted = false, m_spawnCapSet = false, m_isLockActive = true;
};

}  // namespace game::mechanics

// MagicManager fires the magic bubbles that are removed: each sends a flyer to the most useful target and hits it.
#pragma once
#include <deque>
#include <vector>

#include "core/rules/magic/MagicTargeting.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class Matchable;
}

namespace game::rules {

class MagicManager : public runtime::SceneBehaviour {
public:
    using Matchables = std::vector<Ref<objects::Matchable>>;
    using Entities = std::vector<Ref<Entity>>;

    static constexpr float LARGE_BLAST_SIZE = 0.75f;

    void Describe(Fields& f) override;
    void OnLevelLoaded();

    // This is true from the moment a bubble fires until its attack has landed or was dropped.
    bool IsMagicRunning() const { return *m_runningAttacks > 0; }

    void MagicAttackFromMatchableLists(const Matchables& largeMatchables, const Matchables& matchables);
    // The callback runs once the attacks have their targets.
    void QueueAutomaticMagicAttacks(const Ref<Entity>& startObject, int amount, Action<> endCallback);
    void MagicMatchableAttack(const Ref<objects::Matchable>& matchable, const Ref<Entity>& target,
                              const Entities& secondaryTargets, int chainedMagicHits);
    void MagicAttack(const Ref<Entity>& startObject, const Ref<Entity>& target, const Entities& secondaryTargets,
                     bool large, int chainedMagicHits);
    void HandleMagicTargetHit(const Ref<Entity>& target, int chainedMagicHits);

    MagicTargeting& Targeting() { return m_targeting; }

    const Ref<Entity>& MagicFlyerTemplate(bool large) const { return large ? m_largeFlightTemplate : m_flightTemplate; }

    const Ref<ParticleSystem>& MagicFlyerParticles(bool large) const {
        return large ? m_largeFlightEndParticle : m_flightEndParticle;
    }

private:
    class Attack;

    struct MagicQueueItem {
        Ref<Entity> startObject;
        int amount = 0;
        Action<> callback;
    };

    void StartMagicRoutine();
    Routine RunQueues();
    void Launch(const Ref<Attack>& attack);
    void Arrive(Attack& attack, const Ref<Entity>& flyer, const Ref<Entity>& target);
    void HitMatchable(const Ref<objects::Matchable>& bubble, int chainedMagicHits);
    void Serve(const MagicQueueItem& request);

    Inject<contracts::ICoreEventHooks> m_coreEventHooks;
    Ref<level::TevikLevel> m_level;
    MagicTargeting m_targeting;
    Curve m_flightCurve;
    float m_flightDuration = 0.7f;  // A flight takes this many seconds.
    Ref<Entity> m_flightTemplate, m_largeFlightTemplate;
    Ref<ParticleSystem> m_flightEndParticle, m_largeFlightEndParticle;

    std::deque<Ref<Attack>> m_attackQueue;
    std::deque<MagicQueueItem> m_searchQueue;
    RoutineHandle m_queueRoutine;
    Ref<int> m_runningAttacks = New<int>(0);  // The attacks share it, because a flyer may outlive the manager.
};

}  // namespace game::rules

/*
 * Turns fired magic bubbles into attacks, flies an effect to the target and applies the hit on
 * landing. MagicAttack claims the targets at once and queues the attack; a routine then launches
 * one queued attack a frame, and Arrive finishes it when the flyer lands. Requests for automatic
 * attacks wait in a second queue, and serving one adds to the first. A hit on an unchained magic
 * bubble can fire a new attack, with a count that grows by one per link. OnLevelLoaded has to run
 * first, since it sets the level and the targeting data that the other steps read.
 */
#include "core/rules/magic/MagicManager.h"

#include "audio/Core.h"
#include "core/boosters/BoosterBlock.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelElement.h"
#include "core/objects/Matchable.h"
#include "core/objects/MechanicHooks.h"
#include "core/rules/flyers/InGameFlyerManager.h"
#include "core/rules/magic/MagicTargeting.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/TrailRenderer.h"
#include "engine/scene/InThisLife.h"
#include "shared/contracts/ICoreEventHooks.h"

namespace game::rules {

using objects::IBlastTargetable;
using objects::Matchable;

// One attack, from firing to landing. It holds the claims on its targets and releases them however it ends.
class MagicManager::Attack {
public:
    Attack(const Ref<Entity>& startObject, const Ref<Entity>& target, bool large, int chainedMagicHits,
           Ref<int> running)
        : start(startObject->Position()),
          target(target),
          large(large),
          chainedMagicHits(chainedMagicHits),
          m_targeter(startObject),
          m_running(std::move(running)) {
        ++*m_running;
    }

    // A copy would skip the increment above but still run the destructor, so the running count
    // would drop once too often.
    Attack(const Attack&) = delete;

    // Runs when the last reference goes: after landing, when Launch drops the attack, or when
    // OnLevelLoaded clears the queue. IsMagicRunning therefore needs no separate finish call on
    // these paths.
    ~Attack() {
        ReleaseClaims();
        --*m_running;
    }

    void Claim(const Ref<Entity>& object) {
        auto targetable = object ? object->Find<IBlastTargetable>() : nullptr;
        if (!targetable) return;
        targetable->AddTargeter(m_targeter);
        m_claims.push_back(targetable);
    }

    void ReleaseClaims() {
        // The exchange empties the list before the loop, so the destructor's call does nothing
        // once Arrive has released the claims. A target may be gone by then, hence the test.
        for (auto& claim : std::exchange(m_claims, {}))
            if (claim) claim->RemoveTargeter(m_targeter);
    }

    const Vec2 start;
    const InThisLife target;
    const bool large;
    const int chainedMagicHits;

private:
    Ref<Entity> m_targeter;
    Ref<int> m_running;
    std::vector<Ref<IBlastTargetable>> m_claims;
};

void MagicManager::Describe(Fields& f) {
    f("m_magicMatchableFlightCurve", m_flightCurve)("m_magicMatchableFlightDuration", m_flightDuration);
    f("m_magicMatchableFlightTemplate", m_flightTemplate)("m_largeMagicMatchableFlightTemplate", m_largeFlightTemplate);
    f("m_magicMatchableFlightEndParticle", m_flightEndParticle);
    f("m_largeMagicMatchableFlightEndParticle", m_largeFlightEndParticle);
    m_targeting.Describe(f);
}

void MagicManager::OnLevelLoaded() {
    m_level = Owner()->FindInParents<level::TevikLevel>();
    m_attackQueue.clear();
    m_searchQueue.clear();
    m_targeting.OnLevelLoaded(
        m_level, m_coreEventHooks ? m_coreEventHooks->GetSpecialCollectiblesGuids() : std::vector<std::string>());
}

// --- Firing

void MagicManager::MagicAttackFromMatchableLists(const Matchables& largeMatchables, const Matchables& matchables) {
    for (auto& bubble : largeMatchables) {
        auto area = m_targeting.GetLargeMagicAttackTarget();
        MagicMatchableAttack(bubble, area.target, area.GetAllSecondaryObjects(), /*chainedMagicHits=*/0);
    }
    MagicTargeting::Targets targets;
    for (auto& bubble : matchables) {
        // One list serves several bubbles and is rebuilt when it runs empty. If the new list is
        // empty too, the bubble does not fire and stays magic.
        if (targets.empty()) targets = m_targeting.GetAttackTargetsScorePrioritised(/*chainedMagicHits=*/0);
        if (targets.empty()) continue;
        MagicMatchableAttack(bubble, targets[0].target, {}, /*chainedMagicHits=*/0);
        // Has to follow the attack: it asks the target whether it still allows targeting, and
        // MagicAttack has set the claim by then.
        m_targeting.OnFirstTargetClaimed(targets);
    }
}

void MagicManager::MagicMatchableAttack(const Ref<Matchable>& matchable, const Ref<Entity>& target,
                                        const Entities& secondaryTargets, int chainedMagicHits) {
    if (!matchable || !matchable->IsMagic()) return;
    audio::Core::PostEvent("gameplay/magicmatchable_explosion", matchable->Owner());
    // Clearing the flag before the attack keeps a bubble from firing twice, as the check above
    // then rejects it.
    matchable->SetIsMagic(false);
    MagicAttack(matchable->Owner(), target, secondaryTargets, matchable->Large(), chainedMagicHits);
}

void MagicManager::MagicAttack(const Ref<Entity>& startObject, const Ref<Entity>& target,
                               const Entities& secondaryTargets, bool large, int chainedMagicHits) {
    if (!startObject || !target) return;
    auto attack = New<Attack>(startObject, target, large, chainedMagicHits, m_runningAttacks);
    attack->Claim(target);
    for (auto& secondary : secondaryTargets) attack->Claim(secondary);
    m_attackQueue.push_back(attack);
    StartMagicRoutine();
}

void MagicManager::QueueAutomaticMagicAttacks(const Ref<Entity>& startObject, int amount, Action<> endCallback) {
    m_searchQueue.push_back({startObject, amount, std::move(endCallback)});
    StartMagicRoutine();
}

// --- The queues advance by one entry a frame.

void MagicManager::StartMagicRoutine() {
    if (!m_queueRoutine) m_queueRoutine = StartRoutine(RunQueues());
}

template <class T> static T TakeFirst(std::deque<T>& queue) {
    T first = std::move(queue.front());
    queue.pop_front();
    return first;
}

// With 3 attacks waiting and one request for 2, the first frame launches one attack and serves the
// request. If both find a target, 4 attacks are then queued and go out over the next 4 frames.
Routine MagicManager::RunQueues() {
    while (!m_attackQueue.empty() || !m_searchQueue.empty()) {
        co_await Frames(1);
        // OnLevelLoaded may empty the queues during the wait, so both are tested again here. An
        // entry is taken out before it is processed, because Serve itself adds to the attack
        // queue.
        if (!m_attackQueue.empty()) Launch(TakeFirst(m_attackQueue));
        if (!m_searchQueue.empty()) Serve(TakeFirst(m_searchQueue));
    }
}

void MagicManager::Serve(const MagicQueueItem& request) {
    auto buckets = m_targeting.GetAttackTargets(/*chainedMagicHits=*/0);
    // The buckets are built once and lose each pick, so the attacks of one request spread out.
    // When they run out, the target is null and MagicAttack does nothing.
    for (int i = 0; i < request.amount; ++i)
        MagicAttack(request.startObject, MagicTargeting::SelectMagicAttackTarget(request.startObject, buckets), {},
                    /*large=*/false, /*chainedMagicHits=*/0);
    if (request.callback) request.callback();
}

// --- Flying and hitting

void MagicManager::Launch(const Ref<Attack>& attack) {
    if (!attack->target || !m_level->IsLevelRunning()) return;
    auto special = attack->target->FindInChildren<objects::IMagicTarget>();
    auto hitPoint = special ? special->MagicHitPoint() : nullptr;
    FlyerSettings flight{.target = hitPoint ? hitPoint : attack->target.Get(),
                         .startPosition = attack->start,
                         .flightPath = m_flightCurve,
                         .endParticle = MagicFlyerParticles(attack->large),
                         .duration = m_flightDuration,
                         .randomiseDirection = true};
    // The callback shares ownership of the attack, so the running count stays up during the
    // flight. If the manager is gone, the hit is skipped and the destructor releases the claims.
    flight.onEnd = [self = Ref(this), attack](Ref<Entity> flyer, Ref<Entity> target) {
        if (self) self->Arrive(*attack, flyer, target);
    };
    m_level->IngameFlyerManagerRef()->SpawnFlyer(MagicFlyerTemplate(attack->large), flight,
                                                 [](Ref<Entity> flyer, Ref<Entity>) {
                                                     audio::Core::PostEvent("gameplay/magicmatchable_fly", flyer);
                                                     // A pooled flyer would draw a line from where its last flight
                                                     // ended.
                                                     if (auto trail = flyer->FindInChildren<TrailRenderer>())
                                                         trail->Clear();
                                                 });
}

void MagicManager::Arrive(Attack& attack, const Ref<Entity>& flyer, const Ref<Entity>& target) {
    constexpr float TRAIL_FADE_SECONDS = 0.3f;
    m_level->IngameFlyerManagerRef()->DisposeAfterDelay(flyer, TRAIL_FADE_SECONDS);
    // Released before the hit, so that a chained search started by it no longer meets this
    // attack's claims.
    attack.ReleaseClaims();
    if (!target) return;
    if (attack.large)
        m_level->Boosters()->ManualExplosion(target->Position(), Vec2(1, 1) * LARGE_BLAST_SIZE);
    else
        HandleMagicTargetHit(target, attack.chainedMagicHits);
}

void MagicManager::HandleMagicTargetHit(const Ref<Entity>& target, int chainedMagicHits) {
    if (!target || !target->IsActive()) return;
    // The order matters: a bubble is handled as a bubble, a booster that can go off is queued for
    // activation, and one that cannot falls through to the plain blast if it is an IBlastable.
    if (auto bubble = target->Find<Matchable>()) return HitMatchable(bubble, chainedMagicHits);
    auto block = target->Find<boosters::BoosterBlock>();
    if (block && block->CanBeActivated())
        m_level->Boosters()->AddActivatedBoostersToQueue({block});
    else if (auto blastable = target->Find<objects::IBlastable>())
        blastable->OnBlast({.TouchPosition = target->Position(), .HitByMagicMatchable = true});
}

void MagicManager::HitMatchable(const Ref<Matchable>& bubble, int chainedMagicHits) {
    if (!bubble->Chained()) m_level->Spawner()->SendSingleMatchableMatchEventForCollection(bubble);
    if (!bubble->Chained() && bubble->IsMagic()) {
        // The new attack is one more link: a bubble hit by an attack with count 2 searches and
        // fires with 3. At the limit the targeting leaves out magic bubbles, which ends the chain.
        auto targets = m_targeting.GetAttackTargetsScorePrioritised(chainedMagicHits + 1);
        // The bubble is about to pop, so an attack on itself would be lost.
        std::erase_if(targets, [&](auto& entry) { return entry.target == bubble->Owner(); });
        if (!targets.empty()) MagicMatchableAttack(bubble, targets[0].target, {}, chainedMagicHits + 1);
    }
    // The blast comes last, because firing still needs the bubble's magic flag and position.
    bubble->OnBlast(m_level->ParticleManagerRef(), boosters::ExplodedBy::None);
}

COMPONENT(MagicManager);

}  // namespace game::rules

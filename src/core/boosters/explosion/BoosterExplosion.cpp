/*
 * Runs the explosion of a booster from its first wait to its removal. ExplosionSequenceAsync
 * starts Explode, which collects the targets, hands them to the HandleBlastedObjects routine and
 * takes the booster away. That routine blasts or pushes the targets from the nearest outwards and
 * queues other boosters in the manager, so that they go off in their own turn. The two sides meet
 * in m_blastingObjectsCount: the sequence finishes only when it is back at 0. Init has to come
 * first, since it sets the level, the manager and the filter used here.
 */
#include "core/boosters/explosion/BoosterExplosion.h"

#include "core/boosters/BoosterBlock.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/boosters/effects/EffectHelpers.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/chains/Chain.h"
#include "core/objects/Matchable.h"
#include "core/objects/elements/MultiExplosion.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/magic/MagicManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::boosters {

using objects::IBirdProof;
using objects::IBlastable;
using objects::IBlastTargetable;
using objects::Matchable;
using records::BlastFlag;

void BoosterExplosion::Describe(Fields& f) {
    f("m_triggerParticles", m_triggerParticles)("m_explosionForce", m_explosionForce);
    f("m_explosionDelay", m_explosionDelay)("m_maxDistance", m_maxDistance);
}

void BoosterExplosion::Init(const Ref<level::TevikLevel>& level, const Ref<BoosterManager>& boosterManager) {
    m_tevikLevel = level;
    m_boosterManager = boosterManager;
    // The mask is inverted, so a blast finds everything except these two layers.
    m_blastAreaFilter = {~Layers::Mask({"Ground", "DuckWaterInteraction"})};
}

// --- what a blast reaches

static bool Contains(const BoosterExplosion::Colliders& colliders, const Ref<Collider>& collider) {
    return std::any_of(colliders.begin(), colliders.end(), [&](auto& c) { return c.SameAs(collider); });
}

// The distance runs to the object's position, not to the edge of its collider, and later decides
// both the order and the delay.
ExplodingObject BoosterExplosion::Target(const Ref<Collider>& collider, Vec2 center, bool exploded) {
    auto object = collider->Owner();
    return {.Object = object,
            .Exploded = exploded,
            .Distance = Distance(object->Position(), center),
            .BlastTargetable = object->FindInParents<IBlastTargetable>()};
}

// Searches twice, at the real size and at the larger one, and marks as Exploded what is in both.
// With a radius of 2 the ring reaches 5, so an object at 3 is only pushed. Barriers clear only the
// first list, so a shielded object stays in the ring and still feels the push.
std::vector<ExplodingObject> BoosterExplosion::FindBlastAreaColliders(const Ref<Booster>& booster, bool highlight) {
    constexpr float RING = 2.5f;  // The blast pushes objects up to this many times as far away as those that it hits.
    Colliders hit, ring;
    FindCollidersForBoosterType(booster, hit, 1);
    CleanColliderResultsBehindBirdProofBarriers(booster->Owner(), highlight, hit);
    FindCollidersForBoosterType(booster, ring, RING);

    std::vector<ExplodingObject> targets;
    for (auto& collider : ring) {
        auto target = Target(collider, booster->Owner()->Position(), Contains(hit, collider));
        target.ExplodedBy = booster->Owner();
        // A highlight claims nothing, since no RunningBlast would release the claim afterwards.
        if (target.BlastTargetable && target.Exploded && !highlight)
            target.BlastTargetable->AddTargeter(booster->Owner());
        targets.push_back(target);
    }
    return targets;
}

// Flags can be combined; all the shapes add to one list, and an object where two of them cross is
// in it once.
void BoosterExplosion::FindCollidersForBoosterType(const Ref<Booster>& booster, Colliders& colliders,
                                                   float sizeMultiplier) {
    for (auto flag : {BlastFlag::Circle, BlastFlag::Horizontal, BlastFlag::Vertical})
        if (booster->HasFlags(flag))
            FindBlastAreaColliders(booster->Owner()->Position(), flag, booster->GetBlastSize(flag) * sizeMultiplier,
                                   colliders);
}

void BoosterExplosion::FindBlastAreaColliders(Vec2 position, BlastFlag flag, Vec2 blastSize, Colliders& colliders) {
    // For a circle only x counts, as the radius.
    if (flag == BlastFlag::Circle)
        Physics::InCircle(position, blastSize.x, m_resultColliderBuffer, m_blastAreaFilter);
    else if (flag == BlastFlag::Horizontal || flag == BlastFlag::Vertical)
        Physics::InBox(position, blastSize, 0, m_resultColliderBuffer, m_blastAreaFilter);
    else
        return;
    auto& camera = m_tevikLevel->LevelCamera();
    bool goesUp = camera->DoWaypointsGoUp();
    // Objects beyond the camera's current limit are spared: if the level goes up and the limit is
    // 12, one at 11.5 is hit and one at 12 is not.
    float limit = goesUp ? camera->GetCurrentHighestPos() : camera->GetCurrentLowestPos();
    for (auto& collider : m_resultColliderBuffer) {
        float height = collider->Owner()->Position().y;
        if ((goesUp ? height < limit : height > limit) && !Contains(colliders, collider)) colliders.push_back(collider);
    }
}

// --- barriers

static bool CanBlock(const Ref<IBirdProof>& barrier) { return barrier && barrier->CanBlockExplosion(); }

// True for a part of a chain that has the given object at either end; a null anchor gives false.
static bool HangsOn(const Entity& object, const Ref<Entity>& anchor) {
    auto chain = anchor ? object.FindInParents<mechanics::Chain>() : nullptr;
    return chain && (chain->AnchorOne() == anchor || chain->AnchorTwo() == anchor);
}

// The first barrier on the way from the blast to the collider; null: nothing is in the way.
static Ref<Collider> FindBarrier(const Ref<Entity>& blastSource, const Ref<Collider>& target, PhysicsFilter filter) {
    std::vector<RayHit> hits;
    Physics::LineAll(blastSource->Position(), target->Owner()->Position(), hits, filter);
    // The target may itself be a barrier, which changes what can shield it in the checks below.
    bool isBarrier = CanBlock(target->OwnerPtr()->FindInParents<IBirdProof>());
    for (auto& [hit, point, normal, distance] : hits) {
        auto object = hit->Owner();
        if (object == blastSource || !CanBlock(object->FindInParents<IBirdProof>())) continue;
        // A barrier does not shield itself, and neither does a chain that is fixed to it, so the
        // blast can still reach it.
        if (isBarrier && (hit == target || HangsOn(*object, target->Owner()))) continue;
        // The same goes for a chain fixed to the target's parent.
        if (HangsOn(*object, target->Owner()->Parent())) continue;
        // What physics lets pass through each other gives no shelter, unless the target is a
        // barrier too.
        if (!isBarrier && Physics::Ignores(hit, target)) continue;
        return hit;
    }
    return nullptr;
}

void BoosterExplosion::CleanColliderResultsBehindBirdProofBarriers(const Ref<Entity>& blastSource,
                                                                   bool noBirdProofEffect, Colliders& colliders) {
    // Only colliders on these layers can shield. Ground and DuckWaterInteraction are among them,
    // although the blast filter keeps both from being hit.
    PhysicsFilter filter{Layers::Mask({"Ground", "Chain", "DuckWaterInteraction", "MatchInteractable"}), false};
    std::erase_if(colliders, [&](const Ref<Collider>& collider) {
        auto barrier = FindBarrier(blastSource, collider, filter);
        if (!barrier) return false;
        // A highlight asks with noBirdProofEffect set, so it gets the same answer without showing
        // the particles of a blocked blast.
        auto effect = noBirdProofEffect ? nullptr : barrier->OwnerPtr()->FindInParents<objects::IShowsBlockedBlast>();
        if (effect) effect->BlastBlockParticles(blastSource->Position());
        return true;
    });
}

// --- the explosion of one booster

Task<> BoosterExplosion::ExplosionSequenceAsync(Ref<Booster> booster, bool activateFoundBoosters) {
    // The steps are ordered so that a failure or a cancellation still leaves the queue, the list
    // and the flags in a state from which the next booster can go off.
    m_explosionActive = true;
    InThisLife onBoard(booster->Owner());
    // The linked token stops the explosion when either the booster or this component is destroyed.
    auto exploding = Explode(booster, activateFoundBoosters,
                             CancelSource::Linked({booster->DestroyToken(), DestroyToken()}).Token());
    // Settled waits for the end without passing on a failure, so the cleanup can run before Result
    // reports it.
    co_await Settled(exploding);
    if (exploding.Status() != TaskStatus::Succeeded) CleanUpCancelledExplosion(booster);
    exploding.Result();

    // A booster that has left the board finishes at once, because the spawner may reuse it while the blast spreads.
    if (booster && !onBoard) booster->OnPostExplosion();
    // The count covers all running blasts, so overlapping explosions wait for one another here.
    co_await WaitForBlastedObjectsAsync(DestroyToken());
    if (booster && onBoard) booster->OnPostExplosion();
    ResetExplosionState();
    // With more boosters still active the signal is left to a later sequence, so a chain of
    // explosions reports its end once the manager has none left.
    if (!m_boosterManager->HasActiveBoosters())
        Signals::Send(
            contracts::BoosterExplosionSequenceEnded{m_boosterManager->ActivatedBoostersThisSequenceByBirdType()});
}

Task<> BoosterExplosion::Explode(Ref<Booster> booster, bool activateFoundBoosters, CancelToken ct) {
    co_await booster->WaitForExplosion(ct);
    if (m_audioEventSystem) m_audioEventSystem->SetBlastingExplosion(true);
    auto particles = m_tevikLevel->ParticleManagerRef();
    // The position is read after the wait, when the booster may have moved, and kept because
    // TakeAway may dispose of the booster.
    Vec2 position = booster->Owner()->Position();
    StartRoutine(booster->GetBoosterActivationParticles(particles));
    if (particles) particles->InstantiateParticles(m_triggerParticles, position, /*pooled=*/false);
    // The targets are collected now, while the booster is still in place. The routine is not
    // awaited; the sequence waits for its count instead. The level plus one scales the push, so
    // level 0 pushes with factor 1 and level 2 with factor 3.
    StartRoutine(HandleBlastedObjects(FindBlastAreaColliders(booster, /*highlight=*/false), position,
                                      static_cast<float>(booster->BoosterLevel() + 1), booster, ExplodedBy::None,
                                      activateFoundBoosters));
    co_await booster->WaitForEndOfAnimation(ct, /*stopExploding=*/true);
    Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Heavy});
    TakeAway(booster);
}

// A booster with explosions remaining goes back to the front of the queue, deactivated so that it
// can be activated again, and stays in the manager's list. Otherwise it leaves both.
void BoosterExplosion::TakeAway(const Ref<Booster>& booster) {
    auto several = booster->Find<objects::MultiExplosionBoosterComponent>();
    // This explosion has to be counted before asking whether others remain.
    if (several) several->AddExplosion();
    bool goesOffAgain = several && several->HasExplosionsRemaining();
    if (goesOffAgain) {
        m_boosterManager->InsertActivatedBoosterToQueueFront(booster);
        booster->Deactivate();
    } else {
        m_boosterManager->RemoveActivatedBoosterFromQueue(booster);
        std::erase(m_boosterManager->Boosters(), booster);
    }
    auto ball = booster.As<BoosterBall>();
    if (ball) ball->ResetAllAnimators();
    if (!booster->CanDispose()) return;
    // Balls go back to the object pool, while other boosters leave through the spawner.
    if (ball)
        runtime::SceneObjectPool::Dispose(booster->Owner());
    else
        m_tevikLevel->Spawner()->DestroySpawnable(booster, /*predisposed=*/false);
}

Task<> BoosterExplosion::WaitForBlastedObjectsAsync(CancelToken ct) {
    while (m_blastingObjectsCount > 0) co_await NextFrame(ct);
}

// Does the removal that TakeAway would have done, because Explode may have stopped before reaching
// it.
void BoosterExplosion::CleanUpCancelledExplosion(const Ref<Booster>& booster) {
    if (m_boosterManager) {
        m_boosterManager->RemoveActivatedBoosterFromQueue(booster);
        std::erase_if(m_boosterManager->Boosters(), [&](auto& b) { return b.SameAs(booster); });
    }
    ResetExplosionState();
}

// Runs after a finished and after a cancelled explosion, so that neither the active flag nor the
// manager's wait stays set.
void BoosterExplosion::ResetExplosionState() {
    if (m_audioEventSystem) m_audioEventSystem->SetBlastingExplosion(false);
    m_explosionActive = false;
    if (m_boosterManager) m_boosterManager->SetWaitForPreviousBooster(false);
}

// --- what it does to the others

CachedObjectData BoosterExplosion::CacheObjectComponents(const Ref<Entity>& object) {
    if (!object) return {};
    auto piece = object->FindInParents<objects::CoreSceneObject>();
    return {.Matchable = object->FindInParents<Matchable>(),
            .Blastable = object->FindInParents<IBlastable>(),
            .ForceEffect = object->FindInParents<ExplosionForceEffect>(),
            .Piece = InThisLife(piece ? piece->Owner() : object)};
}

namespace {
// However a blast ends, nobody waits for it any longer, and nothing that is left stays claimed.
struct RunningBlast {
    // Both are references: the count belongs to the component, and the targets are the routine's
    // own parameter, which outlives this local.
    int& count;
    std::vector<ExplodingObject>& targets;

    RunningBlast(int& count, std::vector<ExplodingObject>& targets) : count(count), targets(targets) { ++count; }

    // A copy would lower the count a second time when destroyed.
    RunningBlast(const RunningBlast&) = delete;

    // This also runs when the routine is destroyed in the middle of a wait; otherwise the count
    // would stay above 0 and the sequence would wait for ever.
    ~RunningBlast() {
        --count;
        for (auto& target : targets)
            if (target.BlastTargetable) target.BlastTargetable->RemoveTargeter(target.ExplodedBy);
    }
};
}  // namespace

Routine BoosterExplosion::HandleBlastedObjects(std::vector<ExplodingObject> explodingObjects, Vec2 position,
                                               float blastSizeMagnitude, Ref<Booster> booster,
                                               ExplodedBy overrideExplodedByFlag, bool activateFoundBoosters) {
    RunningBlast running(m_blastingObjectsCount, explodingObjects);
    // Boosters are picked out before anything is blasted, because GetBoosters marks those that
    // must not be hit directly as Processed.
    if (activateFoundBoosters) HandleBlastedBoosters(position, explodingObjects);
    std::stable_sort(explodingObjects.begin(), explodingObjects.end(),
                     [](auto& a, auto& b) { return a.Distance < b.Distance; });
    // Filled after the sort, so that cache[i] belongs to explodingObjects[i]; sorting again later
    // would break the pairs.
    std::vector<CachedObjectData> cache;
    for (auto& target : explodingObjects) cache.push_back(CacheObjectComponents(target.Object));

    // An override given by the caller wins; only None falls back to the booster's own kind.
    auto explodedBy = overrideExplodedByFlag;
    if (explodedBy == ExplodedBy::None && booster) explodedBy = booster->BlastsAs();
    auto colors = static_cast<std::size_t>(rules::SpawnableSpawner::MatchableColorCount());
    // One counter and one list per colour, indexed by the bubble's Index.
    contracts::MatchablesBlastedEvent blasted{std::vector<int>(colors), position,
                                              std::vector<contracts::Matchables>(colors)};
    Curve force = m_explosionForce ? m_explosionForce->CurrentValue() : Curve();
    Curve delay = m_explosionDelay ? m_explosionDelay->CurrentValue() : Curve();

    // All delays count from this one start, so they do not add up: with delays of 0.1 and 0.15
    // seconds the second object waits only 0.05 longer. Unscaled time keeps the spread independent
    // of the game's time scale.
    double start = Time::Unscaled();
    for (std::size_t i = 0; i < cache.size(); ++i) {  // The nearest one comes first.
        auto& target = explodingObjects[i];
        if (target.Processed) continue;
        if (target.Distance < m_maxDistance)
            while (Time::Unscaled() - start < double(delay.Evaluate(target.Distance))) co_await Frames(1);
        // The piece may have gone, or begun another life, during the waits.
        if (!cache[i].Piece) continue;
        // Stage 0 may answer false, which leaves the target for the stages below. What is only in
        // the ring is pushed straight away from the centre.
        if (target.Exploded)
            target.Processed = BlastLevelObjectWithCache(explodedBy, blasted, booster, 0, cache[i]);
        else if (cache[i].ForceEffect)
            cache[i].ForceEffect->ApplyForce((target.Object->Position() - position).Normalized() *
                                             (force.Evaluate(target.Distance) * blastSizeMagnitude));
    }
    rules::MagicManager::Matchables largeMagic, magic;
    // Stage 1 blasts what asked to be blasted later, and stage 2 the magic bubbles, which are thus
    // still there while everything else is blasted.
    for (int stage = 1; stage <= 2; ++stage)
        for (std::size_t i = 0; i < cache.size(); ++i) {
            auto& target = explodingObjects[i];
            if (target.Processed || !target.Exploded || !cache[i].Piece) continue;
            auto& bubble = cache[i].Matchable;
            // Collected before its own blast, so that the magic attack below gets all of them in
            // one call, the large ones apart.
            if (stage == 2 && bubble && bubble->IsMagic()) (bubble->Large() ? largeMagic : magic).push_back(bubble);
            target.Processed = BlastLevelObjectWithCache(explodedBy, blasted, booster, stage, cache[i]);
        }
    if (m_tevikLevel->MagicManager() && !(largeMagic.empty() && magic.empty()))
        m_tevikLevel->MagicManager()->MagicAttackFromMatchableLists(largeMagic, magic);
    Signals::Send(blasted);
}

// True means the target is finished, even if nothing happened to it; false asks for another try at
// a later stage.
bool BoosterExplosion::BlastLevelObjectWithCache(ExplodedBy explodedBy, contracts::MatchablesBlastedEvent& blasted,
                                                 const Ref<Booster>& booster, int blastStage,
                                                 const CachedObjectData& cached) {
    if (auto& bubble = cached.Matchable) {
        // A chained magic bubble does not wait for stage 2 but is blasted at once like an ordinary
        // one.
        if (blastStage < 2 && bubble->IsMagic() && !bubble->Chained()) return false;
        if (!bubble->Owner()->IsActive()) return true;
        auto color = static_cast<std::size_t>(bubble->Index());
        // Chained bubbles are blasted but not counted. A negative index turns into a huge number
        // in the cast, so it fails the range check as well.
        if (!bubble->Chained() && color < blasted.matchableAmounts.size()) {
            ++blasted.matchableAmounts[color];
            blasted.blastedObjects[color].push_back(bubble);
        }
        bubble->OnBlast(m_tevikLevel->ParticleManagerRef(), explodedBy);
    } else if (cached.Blastable) {
        if (blastStage == 0 && cached.Blastable->IsBlastedLater()) return false;
        cached.Blastable->OnBlast({.Booster = booster, .TouchPosition = blasted.position});
    }
    return true;
}

// --- chains

std::vector<Ref<Booster>> BoosterExplosion::GetBoosters(std::vector<ExplodingObject>& explodedObjects) {
    // Collects the boosters that can be set off, once each, though several colliders may lead to
    // the same one.
    std::vector<Ref<Booster>> boosters;
    for (auto& target : explodedObjects) {
        auto booster =
            target.Exploded && !target.Processed && target.Object ? target.Object->FindInParents<Booster>() : nullptr;
        if (!booster || std::find(boosters.begin(), boosters.end(), booster) != boosters.end()) continue;
        auto block = booster->AsBoosterBlock();
        auto ball = booster.As<BoosterBall>();
        // The mark is set even if the next line rejects the ball, so one that is already activated
        // or merging is not blasted either. A block stays unmarked and takes the blast too.
        if (!block) target.Processed = true;  // It goes off in its turn, and no blast hits it as well.
        if (booster->Activated() || (ball && ball->IsMerging()) || (block && !block->CanBeActivated())) continue;
        boosters.push_back(booster);
    }
    return boosters;
}

std::vector<Ref<Booster>> BoosterExplosion::GetBoostersSortedByDistance(Vec2 position,
                                                                        std::vector<ExplodingObject>& explodedObjects) {
    auto boosters = GetBoosters(explodedObjects);
    auto distance = [&](const Ref<Booster>& booster) { return Distance(booster->Owner()->Position(), position); };
    std::stable_sort(boosters.begin(), boosters.end(), [&](auto& a, auto& b) { return distance(a) < distance(b); });
    // If there are several, one lying exactly at the centre is left out: distances 0, 1.2 and 3
    // leave 1.2 and 3. A single booster is kept wherever it is.
    if (boosters.size() > 1 && distance(boosters[0]) < 1e-5f) boosters.erase(boosters.begin());
    return boosters;
}

// The manager receives the boosters nearest first, and nothing at all if none was found.
void BoosterExplosion::HandleBlastedBoosters(Vec2 position, std::vector<ExplodingObject>& explodingObjects) {
    auto boosters = GetBoostersSortedByDistance(position, explodingObjects);
    if (!boosters.empty()) m_boosterManager->AddActivatedBoostersToQueue(boosters);
}

COMPONENT(BoosterExplosion);

}  // namespace game::boosters

// The boosters' turns: they go off one at a time, and those that a blast hits go off next.
#include "core/boosters/BoosterBlock.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/boosters/effects/BoosterHighlightEffect.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/elements/MultiExplosion.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/input/Input.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::boosters {

using objects::Matchable;
using objects::MatchableState;
using records::BlastFlag;

// Gives the activated boosters their turns through one shared queue and carries each turn from
// choice to blast. Every frame OnFrame looks at the front entry and, while IsBusy holds nothing
// up, records it as m_turn and starts ActivateQueuedBooster. After the chaining delay that calls
// ActivateBooster, whose callback runs Explode and hands the booster to m_boosterExplosion. A turn
// that fails on the way has to pass through EndTurn, or m_waitForPreviousBooster would block the
// queue. Fusing, blasts without a booster, the end of the level and the position queries work on
// the same booster list and explosion object.
static bool IsThere(const Ref<Booster>& booster) { return booster && booster->IsActiveAndEnabled(); }

// --- the queue

void BoosterManager::InsertActivatedBoosterToQueueFront(const Ref<Booster>& booster) {
    // Taking it out first keeps one entry for each booster, so a booster that waited already moves
    // to the front instead of getting a second turn.
    RemoveActivatedBoosterFromQueue(booster);
    m_activeBoosterQueue.insert(m_activeBoosterQueue.begin(), booster);
}

bool BoosterManager::RemoveActivatedBoosterFromQueue(const Ref<Booster>& booster) {
    return std::erase_if(m_activeBoosterQueue, [&](auto& queued) { return queued.SameAs(booster); }) > 0;
}

bool BoosterManager::ContainsActivatedExplosion(const Ref<Booster>& megaBomb) const {
    return std::find(m_activeBoosterQueue.begin(), m_activeBoosterQueue.end(), megaBomb) != m_activeBoosterQueue.end();
}

// The running routine counts too, so a booster that is still in its chaining delay is reported as
// active.
bool BoosterManager::HasActiveBoosters() const {
    return !m_activeBoosterQueue.empty() || m_queuedBoosterActivationRoutine;
}

// Those that waited already come first, in the order given; the others wait behind the rest.
void BoosterManager::AddActivatedBoostersToQueue(const std::vector<Ref<Booster>>& boosters) {
    // Counts the boosters moved forward so far and is the place for the next one. With a queue of
    // A, B, C and the list C, A, the first step gives C, A, B; then A is taken out and put back at
    // index 1, behind C. The cap matters when a booster comes up twice, because removing it may
    // leave the queue shorter than this count.
    auto first = 0;
    auto moveForward = [&](const Ref<Booster>& booster) {
        RemoveActivatedBoosterFromQueue(booster);
        m_activeBoosterQueue.insert(m_activeBoosterQueue.begin() + std::min(first, ActiveBoosters()), booster);
        ++first;
    };
    for (auto& booster : boosters) {
        if (!IsThere(booster)) continue;
        bool isQueued = ContainsActivatedExplosion(booster);
        if (!booster->DelayActivation()) continue;
        auto ball = booster.As<BoosterBall>();
        // A ball that is merging is not queued itself; its partner takes the turn instead. A
        // partner that waits already moves forward, another one must first accept DelayActivation.
        if (ball && ball->IsMerging()) {
            auto partner = ball->MergingWith();
            if (ContainsActivatedExplosion(partner))
                moveForward(partner);
            else if (partner && partner->DelayActivation())
                m_activeBoosterQueue.push_back(partner);
        } else if (isQueued) {
            moveForward(booster);
        } else {
            m_activeBoosterQueue.push_back(booster);
        }
    }
}

// --- whose turn it is

void BoosterManager::OnFrame() {
    // This comes before the early return, so that a lost turn is released even when no boosters
    // are left.
    DropLostTurn();
    if ((m_boosters.empty() && m_activeBoosterQueue.empty()) || !m_tevikLevel || !m_tevikLevel->Spawner()) return;
    BringOneBack();
    if (m_activeBoosterQueue.empty()) return;
    auto front = m_activeBoosterQueue.front();
    auto ball = front.As<BoosterBall>();
    // A booster that has gone loses its place at once. A merging ball that has not been activated
    // is dropped only while nothing else is busy. The next entry is looked at in the next frame.
    if (!IsThere(front) || (!IsBusy() && ball && ball->IsMerging() && !ball->Activated())) {
        RemoveActivatedBoosterFromQueue(front);
        if (ball) ball->ForgetTap();  // Otherwise a move would be used when another booster sets it off.
        return;
    }
    // A tapped booster stays in front while it explodes, and the check of Activated keeps it from
    // being started a second time.
    if (IsBusy() || front->Activated()) return;
    if (ball && !ball->ManuallyTriggered() && !EnoughObjectsToExplode(ball)) return;
    m_waitForPreviousBooster = true;
    m_turn = front;
    // The life is noted with the turn so that DropLostTurn notices when the owner is active but no
    // longer in the same life.
    m_turnLife = front->Owner()->Life();
    m_queuedBoosterActivationRoutine = StartRoutine(ActivateQueuedBooster(front));
}

// Any one of these holds back the whole queue, not just the front booster. Something new that has
// to delay the turns belongs here and must be reset on every way out.
bool BoosterManager::IsBusy() const {
    return IsCameraMovingDelayActive() || m_boosterExplosion->ExplosionActive() || m_queuedBoosterActivationRoutine ||
           m_waitForPreviousBooster || m_pendingSuperBombSpawns > 0 || m_waitForMoreObjectsToBlast;
}

// A booster may leave the board between its turn and its blast. Without this nobody else would ever get a turn.
void BoosterManager::DropLostTurn() {
    // Without a recorded turn there is nothing to lose. Explode clears m_turn, so a booster that
    // disappears during its own blast is not handled here.
    if (!m_turn.GetCell() || (IsThere(m_turn) && m_turn->Owner()->Life() == m_turnLife)) return;
    RemoveActivatedBoosterFromQueue(m_turn);
    EndTurn();
}

void BoosterManager::EndTurn() {
    m_turn = nullptr;
    m_waitForPreviousBooster = false;
}

// Goes through the list from the back and stops at the first booster that the spawner moves, so at
// most one returns per frame.
void BoosterManager::BringOneBack() {
    auto& spawner = m_tevikLevel->Spawner();
    for (auto i = m_boosters.size(); i-- > 0;) {
        auto booster = m_boosters[i];
        if (booster && !booster->Activated() && spawner->TryMoveSceneObjectToPlayArea(booster, /*force=*/false)) return;
    }
}

// A moving camera delays the boosters, except when its data is dynamic and its waypoints go up.
bool BoosterManager::IsCameraMovingDelayActive() const {
    auto& camera = m_tevikLevel->LevelCamera();
    return camera && camera->IsCameraMoving() && !(camera->Data()->Dynamic && camera->DoWaypointsGoUp());
}

// One that was set off by another waits for a moment while hardly anything lies in its reach: more may be falling in.
bool BoosterManager::EnoughObjectsToExplode(const Ref<BoosterBall>& booster) {
    auto parameters = m_gameParameters ? m_gameParameters->Data() : nullptr;
    if (!parameters || !parameters->BoosterExplodeTargetAmountConfig.enabled) return true;
    auto& config = parameters->BoosterExplodeTargetAmountConfig;
    // The larger Bits of the blast flags, the smaller the share and the higher the target. With a
    // maxTargetAmount of 48 and a share of 3, the target is 16.
    int share = Bits(Booster::MaxBlastFlag) + 1 - Bits(booster->BlastFlags());
    int target = share != 0 ? config.maxTargetAmount / share : 0;
    int checks = booster->ExplosionTargetAmountCheckCount();
    auto found = static_cast<int>(m_boosterExplosion->FindBlastAreaColliders(booster, /*highlight=*/true).size());
    // Each failed check lowers the demand by an eighth of the target: for 16 it is 16, then 14,
    // then 12. The division is between integers, so a target below 8 is not lowered at all.
    if (found >= target - checks * (target / 8)) return true;
    // After the last permitted check the booster goes off however little lies in its reach, so it
    // cannot hold up the queue for good.
    if (checks >= config.maxCheckAmount) {
        m_waitForMoreObjectsToBlast = false;
        return true;
    }
    // The count is kept on the booster because OnFrame asks again after the pause. During the
    // pause the flag makes IsBusy true, so the checks are spaced by the configured delay.
    booster->SetExplosionTargetAmountCheckCount(checks + 1);
    WaitForMoreObjectsToBlast(config.delayInMillis).Forget();
    return false;
}

Task<> BoosterManager::WaitForMoreObjectsToBlast(int millisecondsDelay) {
    m_waitForMoreObjectsToBlast = true;
    // The whole queue stands still during this wait, so it is limited to one second: 1500 becomes
    // 1000 and is logged.
    int clamped = Clamp(millisecondsDelay, 0, 1000);
    if (clamped != millisecondsDelay)
        LogError("WaitForMoreObjectsToBlast clamped delay from " + std::to_string(millisecondsDelay) + " to " +
                 std::to_string(clamped) + ", check configs");
    co_await Delay(static_cast<float>(clamped) / 1000, DestroyToken());
    m_waitForMoreObjectsToBlast = false;
}

// --- going off

Routine BoosterManager::ActivateQueuedBooster(Ref<Booster> booster) {
    auto ball = booster.As<BoosterBall>();
    // A tapped ball goes off without the chaining delay; the others wait frame by frame.
    if (!ball || !ball->ManuallyTriggered())
        for (float waited = 0; waited < m_boosterChainingDelay; waited += Time::Delta()) co_await Frames(1);
    // The turn may have been dropped during the wait. OnFrame starts no other one while this
    // routine runs, so ending the turn here takes it from nobody else.
    if (m_turn == booster && IsThere(booster))
        ActivateBooster(booster, /*discount=*/false);
    else
        EndTurn();
}

// Returns whether the booster goes off. If it does not, its highlight, tap, exploding state, queue
// entry and turn are all taken back before the return. With discount set, the activation is left
// out of the chain count, as at the end of the level.
bool BoosterManager::ActivateBooster(const Ref<Booster>& booster, bool discount) {
    auto ball = booster.As<BoosterBall>();
    bool byPlayer = ball && ball->ManuallyTriggered();
    Signals::Send<contracts::Singular::BoosterActivate>();
    if (!discount) CountInChain(booster->GetBirdType(), byPlayer || m_initialBoosterBlockActivationThisTurn);
    // The end of the level calls this directly for boosters that were not queued. Queueing them
    // here lets its loop wait until they are done.
    if (!booster->IsExploding() && !ContainsActivatedExplosion(booster)) m_activeBoosterQueue.push_back(booster);
    Signals::Send(
        contracts::BoosterActivatedEvent{.ActivationType = byPlayer ? records::BoosterActivationType::UserActivated
                                                                    : records::BoosterActivationType::ChainReaction,
                                         .BirdType = booster->GetBirdType(),
                                         .Level = booster->BoosterLevel(),
                                         .BlastFlags = booster->BlastFlags(),
                                         .Position = booster->Owner()->Position(),
                                         .IsSpellBooster = ball && ball->IsSpellBooster()});

    // The flag holds for a single activation, so it is used up even if the booster then fails to
    // go off.
    bool initial = std::exchange(m_initialBoosterBlockActivationThisTurn, false);
    bool goesOff = booster->Owner()->IsActive();
    if (goesOff) {
        bool spawnsSuperBomb =
            ball && ball->IsRegularMergeableType() && m_superBombStatus.SuperBombActive && ball->IsDoubleBooster();
        // The lit bubbles are remembered, because the set must be cleared exactly once: in the
        // callback just before the blast, or below if Activate refuses.
        auto lit = HighlightTargets(booster);
        goesOff = booster->Activate(initial, [self = Ref(this), booster, lit, spawnsSuperBomb] {
            ClearHighlight(lit);
            self->Explode(booster, !spawnsSuperBomb);
        });
        if (goesOff && spawnsSuperBomb) SpawnSuperBombTask(ball).Forget();
        if (!goesOff) ClearHighlight(lit);
    }
    if (!goesOff) {
        if (ball) ball->ForgetTap();
        booster->SetIsExploding(false);
        RemoveActivatedBoosterFromQueue(booster);
        EndTurn();
    }
    return goesOff;
}

// The first booster restarts the sequence, the others add to it. A tap that sets off two more
// counts 1, 2, 3; the next tap starts again at 1, while the maximum stays 3.
void BoosterManager::CountInChain(records::BirdType bird, bool isFirst) {
    if (isFirst) {
        m_activatedBoostersThisSequence = 0;
        m_activatedBoostersThisSequenceByBirdType.clear();
    }
    m_activatedBoostersThisSequenceByBirdType.push_back(bird);
    m_maxActivatedBoosters = std::max(m_maxActivatedBoosters, ++m_activatedBoostersThisSequence);
}

std::vector<Ref<Matchable>> BoosterManager::HighlightTargets(const Ref<Booster>& booster) {
    std::vector<Ref<Matchable>> lit;
    for (auto& target : m_boosterExplosion->FindBlastAreaColliders(booster, /*highlight=*/true)) {
        // Objects that are merely in the outer, pushing ring are not lit. The bubble is looked up
        // through the parents, since the object found may be a part of it.
        auto bubble = target.Exploded ? target.Object->FindInParents<Matchable>() : nullptr;
        if (!bubble || bubble->Chained()) continue;
        bubble->UpdateMaterial(MatchableState::Highlighted);
        lit.push_back(bubble);
    }
    return lit;
}

void BoosterManager::ClearHighlight(const std::vector<Ref<Matchable>>& lit) {
    for (auto& bubble : lit)
        if (bubble) bubble->UpdateMaterial(MatchableState::Clear);
}

void BoosterManager::Explode(const Ref<Booster>& booster, bool activateFoundBoosters) {
    // The component can forbid that found boosters go off, but it cannot allow it again once the
    // caller has ruled it out.
    if (auto several = booster->Find<objects::MultiExplosionBoosterComponent>())
        activateFoundBoosters &= several->CurrentExplosionCanTriggerBoosters();
    m_turn = nullptr;  // From here on, the explosion decides when the next one may follow.
    auto ball = booster.As<BoosterBall>();
    // It keeps its place until it ends, and until then there are no moves.
    bool byPlayer = ball && ball->ManuallyTriggered();
    if (!byPlayer) RemoveActivatedBoosterFromQueue(booster);
    m_boosterExplosion->ExplosionSequenceAsync(booster, activateFoundBoosters).Forget();
}

// --- fusing

bool BoosterManager::AreMergable(const Ref<BoosterBall>& booster, const Ref<BoosterBall>& otherBooster) const {
    auto canMerge = [](const Ref<BoosterBall>& ball) {
        return IsThere(ball) && ball->IsRegularMergeableType() && !ball->Activated() && !ball->IsExploding();
    };
    // Checking one ball for the final form goes together with the demand that both have equal
    // blast flags.
    return canMerge(booster) && canMerge(otherBooster) && !booster->IsFinalForm() &&
           booster->BlastFlags() == otherBooster->BlastFlags();
}

// Only marks and prepares the two balls; the merging flag then keeps either from being fused
// again. It is refused while a super bomb is being prepared or stands last in the queue.
bool BoosterManager::TryFuseBoosters(const Ref<BoosterBall>& booster, const Ref<BoosterBall>& otherBooster) {
    auto last = m_activeBoosterQueue.empty() ? nullptr : m_activeBoosterQueue.back().As<BoosterBall>();
    if (m_pendingSuperBombSpawns > 0 || (last && last->IsSuperBomb())) return false;
    if (!AreMergable(booster, otherBooster) || booster->IsMerging() || otherBooster->IsMerging()) return false;
    for (auto& ball : {booster, otherBooster}) {
        ball->SetMergingFlag(true);
        ball->SkeletalResetImmediate();
    }
    BoosterFormedParticles(booster->GetBoosterIntegerType() + 1, booster->Owner()->Position());
    // The second ball leaves the list, so the end of the level, hints and position queries no
    // longer count it; the first one stays.
    std::erase(m_boosters, otherBooster);
    return true;
}

// --- blasts without a booster

void BoosterManager::ManualExplosion(Vec2 position, Vec2 blastSize) {
    ManualExplosion(position, blastSize, BlastFlag::Circle, ExplodedBy::None);
}

void BoosterManager::ManualExplosion(Vec2 position, Vec2 blastSize, BlastFlag blastFlag, ExplodedBy explodedBy) {
    BoosterExplosion::Colliders found;
    // Without an explosion object the list stays empty, and the overload called next logs the
    // error.
    if (m_boosterExplosion) m_boosterExplosion->FindBlastAreaColliders(position, blastFlag, blastSize, found);
    ManualExplosion(position, blastSize, found, explodedBy);
}

void BoosterManager::ManualExplosion(Vec2 position, Vec2 blastSize, const BoosterExplosion::Colliders& results,
                                     ExplodedBy explodedBy) {
    if (!m_boosterExplosion) return LogError("[BoosterManager] Manual Explosion missing Booster Explosion reference");
    std::vector<ExplodingObject> targets;
    for (auto& collider : results) targets.push_back(BoosterExplosion::Target(collider, position, /*exploded=*/true));
    // The reach passed on is three times the length of the size: (3, 4) has length 5 and gives 15.
    // There is no booster here, so explodedBy alone tells the kind of blast.
    StartRoutine(m_boosterExplosion->HandleBlastedObjects(std::move(targets), position, 3 * blastSize.Length(), nullptr,
                                                          explodedBy, /*activateFoundBoosters=*/true));
}

void BoosterManager::SendCustomBlastEvent(const std::vector<int>& matchableAmounts, Vec2 position,
                                          const BoosterExplosion::BlastedObjects& sourceObjects) {
    Signals::Send(contracts::MatchablesBlastedEvent{matchableAmounts, position, sourceObjects});
}

// --- the level is won: the boosters that are left go off

Routine BoosterManager::LevelEndBlastBoostersRoutine(bool skip, bool skippable, Action<> tapCallback,
                                                     Action<> completeCallback) {
    m_skipEnding = skip;
    // Runs once per frame while waiting, so tapCallback can be called repeatedly while a press is
    // held.
    auto hearTap = [&] {
        if (skippable && Input::AnyHeld()) {
            skip = m_skipEnding = true;
            if (tapCallback) tapCallback();
        }
    };
    // Drops boosters that have gone, then picks a random one not yet activated. Null can also mean
    // that all the remaining ones are activated, which is why the loop below checks m_boosters
    // itself.
    auto nextToGo = [&]() -> Ref<Booster> {
        std::erase_if(m_boosters, [](auto& booster) { return !IsThere(booster); });
        std::vector<Ref<Booster>> waiting;
        for (auto& booster : m_boosters)
            if (!booster->Activated()) waiting.push_back(booster);
        if (waiting.empty()) return nullptr;
        return waiting[static_cast<std::size_t>(Random::Shared().Range(0, static_cast<int>(waiting.size())))];
    };
    while (!m_activeBoosterQueue.empty()) {
        co_await Frames(1);
        hearTap();
    }
    while (!skip) {
        auto booster = nextToGo();
        if (m_boosters.empty()) break;
        // One that refuses must leave the list, or it could be picked again and again.
        if (booster && !ActivateBooster(booster, /*discount=*/true)) std::erase(m_boosters, booster);
        float waited = 0;
        // The next one follows after the queue has been empty for half a second without a break; a
        // new entry sets the time back to 0. After a skip, an empty queue is enough.
        while (!m_activeBoosterQueue.empty() || (!skip && waited < 0.5f)) {
            co_await Frames(1);
            hearTap();
            waited = m_activeBoosterQueue.empty() ? waited + Time::Delta() : 0;
        }
    }
    // The loop ends without a skip only when the list is empty, so this removes what a skip left
    // over, without blasts. The member is emptied first, so the loop runs over a list of its own.
    for (auto& booster : std::exchange(m_boosters, {}))
        if (booster) runtime::SceneObjectPool::Dispose(booster->Owner());
    if (completeCallback) completeCallback();
}

// --- hints, tutorials, the camera

bool BoosterManager::ShowSuggestion(records::BirdType boosterType, int index) {
    if (!m_boosterHighlightEffect) return false;
    for (auto& booster : m_boosters) {
        auto ball = booster.As<BoosterBall>();
        // The index counts only balls of the wanted type: 0 takes the first, 1 the second.
        if (!ball || ball->GetBirdType() != boosterType || index-- > 0) continue;
        StartRoutine(m_boosterHighlightEffect->ShowBoosterEffectHighlight(ball, /*manual=*/false));
        return true;
    }
    return false;
}

void BoosterManager::SetLayerForBoosters(const std::string& layer) {
    for (auto& booster : m_boosters)
        if (booster) booster->SetLayer(layer);
}

float BoosterManager::GetLowestBoosterPosition(float referenceWidth) {
    // Starting at 0 means the result is never above 0: heights of 2 and -3 give -3.
    float lowest = 0;
    for (auto& booster : m_boosters) {
        if (!booster) continue;
        Vec2 position = booster->Owner()->Position();
        auto object = booster->LevelObject();
        // A booster seen for the first time is just marked as revealed in this call; its height
        // counts from the next call on.
        if (!booster->HasBeenRevealed)
            booster->HasBeenRevealed = object && object->IsVisibleOnPlayArea();
        else if (objects::LevelCamera::IsWithinWidth(referenceWidth, position))
            lowest = std::min(lowest, position.y);
    }
    return lowest;
}

std::pair<float, float> BoosterManager::GetBoosterPositionMinMax(float referenceWidth) {
    bool goesUp = m_tevikLevel->LevelCamera()->DoWaypointsGoUp();
    constexpr float FAR = std::numeric_limits<float>::max();
    // When the camera goes up, the empty range is reversed, so merging it with another range by
    // minimum and maximum changes nothing.
    if (m_boosters.empty()) return goesUp ? std::pair(FAR, -FAR) : std::pair(0.0f, -999.0f);
    // The start values limit the result: heights 2 and 5 give 0 and 5, while -4 and -1 give -4 and
    // -1. If no booster passes the checks, 0 and -999 are returned.
    float lowest = 0, highest = -999;
    for (auto& booster : m_boosters) {
        if (!booster || (goesUp && booster->Activated())) continue;
        Vec2 position = booster->Owner()->Position();
        if (!objects::LevelCamera::IsWithinWidth(referenceWidth, position)) continue;
        lowest = std::min(lowest, position.y);
        highest = std::max(highest, position.y);
    }
    return {lowest, highest};
}

}  // namespace game::boosters

/*
 * Runs the life of a lock from loading to its fall off the board. Signal handlers of the derived
 * kinds call AddCollectedAmount, and the queue then decides whether an item is taken now, kept for
 * OnLateUpdate or dropped. A taken item is counted at once and usually sends a flyer, whose
 * landing lowers the number. Two counts are therefore kept: m_collectedAmount decides when the
 * lock opens, and m_visibleCollectedAmount drives the text. OnLockLoaded has to run before
 * Subscribe can connect anything.
 */
#include "core/mechanics/locks/LockBase.h"

#include <fmt/format.h>

#include "audio/Core.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/flyers/FlyingGoalObjectManager.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/safeguard/LevelSafeguardMissingCounter.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/text/RichText.h"
#include "shared/contracts/IMatchable.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

using objects::LevelObject;
using Placement = CollectionQueue::Placement;

void LockBase::Describe(Fields& f) {
    f("requiredAmount", m_requiredAmount)("animation", m_animation)("m_text", m_text);
    f("m_goalSpriteMapping", m_goalSpriteMapping);
    f("m_flyingGoalObjectManagerVariable", m_flyingGoalObjectManagerVariable)("m_collectParticle", m_collectParticle);
    f("m_collectionQueueDistanceLimit", m_collectionQueueDistanceLimit)("m_pigVO", m_pigVO);
}

// --- Life cycle

void LockBase::OnLockLoaded(const Ref<level::TevikLevel>& level) {
    // Subscribe, the camera checks and the particles all go through Level(), so it is set before
    // the rest.
    SetLevel(level);
    m_collectionQueue.SetCamera(level->LevelCamera());
    RegisterLateUpdate();
    UpdateVisuals();
}

// Reads the tuning before the signals are connected, so no item is judged with the default leeway.
// If the level is still unset here, Subscribe does nothing and the next enabling tries again.
void LockBase::OnStart() {
    if (m_gameParameters) {
        if (!m_gameParameters->Data()->lockDynamicActivationLeewayEnabled) m_activationLeeway = 0;
        m_collectionQueue.SetLeeway(m_gameParameters->Data()->CollectionQueueCameraPositionLeewayLock);
    }
    m_hasStarted = true;
    Subscribe();
}

void LockBase::OnEnabled() {
    // Before OnStart the tuning has not been read, so an early enabling leaves the connecting to
    // OnStart.
    if (m_hasStarted) Subscribe();
}

void LockBase::Subscribe() {
    // A filled list means that the signals are connected already. Connecting twice would count
    // every bubble twice.
    if (!m_connections.empty() || !Level()) return;
    m_connections = {
        Signals::Connect<contracts::MatchablesMatchedEvent>(this, &LockBase::MatchablesMatched),
        Signals::Connect<contracts::MatchablesBlastedEvent>(this, &LockBase::MatchablesBlasted),
        Signals::Connect<contracts::MatchablesRemovedByPowerUpEvent>(this, &LockBase::MatchablesRemoved),
        Signals::Connect<contracts::DestroyedEvent>(this, &LockBase::OnDestroyableDestroyed),
        Signals::Connect<contracts::RescueAreaReachedEvent>(this, &LockBase::RescueAreaReached),
        Signals::Connect<objects::LevelCamera::WaypointReached>(this, &LockBase::OnWaypointReached),
    };
    SetSpawnCapOnce();
}

void LockBase::OnDisabled() {
    // The list is emptied as it is taken, so Subscribe can connect again when the lock is next
    // enabled.
    for (auto& connection : std::exchange(m_connections, {})) connection.Dispose();
}

void LockBase::OnWaypointReached() {
    SetSpawnCapOnce();
    // The camera moves on as soon as one piece has slipped past the lock, and it never comes back.
    if (IsBehindCamera() && IsGoalOfLevel()) CountWithoutFlight(AmountToCollect());
}

// Tests the edge that the camera moves away from: the bottom if the waypoints go up, otherwise the
// top. A lock still ahead of the camera is thus not taken for one left behind, and without
// waypoints nothing is ever behind.
bool LockBase::IsBehindCamera() {
    using enum objects::CameraRangeLimit;
    auto& camera = Level()->LevelCamera();
    return !m_destroyed && !camera->Waypoints().empty() &&
           !camera->IsPositionWithinCameraRange(GetCenter(), 0, camera->DoWaypointsGoUp() ? Bottom : Top);
}

// Goals with no amount are ignored, and the template is compared through CountsAsSame, so
// different guids can still match. Without progress data the answer is no.
bool LockBase::IsGoalOfLevel() {
    auto& progress = Level()->LevelGoals()->Progress();
    auto& guid = Find<LevelObject>()->Data().TemplateGuid;
    return progress && std::ranges::any_of(progress->Goals(), [&](auto& goal) {
               return goal->Amount > 0 && Level()->CountsAsSame(goal->TargetGuid, guid);
           });
}

// The cap is set at the first waypoint that shows the lock.
void LockBase::SetSpawnCapOnce() {
    if (!m_capSpawns || m_spawnCapSet || !IsActive()) return;
    // The flag is set only after the view check has passed, so a lock out of view gets another try
    // at the next waypoint.
    m_spawnCapSet = true;
    // With 10 required, 2 collected and a leeway of 3 the limit is 8 + 3 = 11. A negative leeway
    // counts as 0, so the limit never falls below what the lock still needs.
    int amount = AmountToCollect() + std::max(0, m_spawnLeeway);
    auto& definitions = Level()->SpawnDefinitions();
    if (m_goal.Target == level::GoalTarget::Matchable)
        definitions->SetLockMatchableSpawnLimit(m_goal.TargetId, amount, m_includePreplaced);
    else
        definitions->SetDynamicSpawnableSpawnLimit(m_goal.TargetGuid, amount, m_includePreplaced);
}

// --- State

bool LockBase::IsActive() {
    return !m_destroyed && Find<LevelObject>()->IsWithinCameraRange(0, objects::CameraRangeLimit::Both);
}

void LockBase::SetIsLockActive(bool active) {
    // The exchange returns the former state, so the hook runs only on a real change and not when
    // the same state is set again.
    if (std::exchange(m_isLockActive, active) != active) OnLockActiveStateChange(active);
}

void LockBase::OnLockActiveStateChange(bool state) {
    if (m_text) m_text->Owner()->SetActive(state);
}

int LockBase::InstanceId() { return Find<LevelObject>()->Data().InstanceId; }

Vec2 LockBase::GetCenter() { return m_overrideCenter.value_or(Owner()->Position()); }

int LockBase::RequiredAmountLeft() {
    return m_requiredAmount - m_activeFlyerCount - m_collectedAmount - m_collectionQueue.Count();
}

void LockBase::SetRequiredAmount(int amount) {
    m_requiredAmount = amount;
    if (m_text) m_text->SetText(std::to_string(amount));
}

void LockBase::OnGoalAmountChanged() {
    if (m_text) m_text->Refresh();
}

// Locks can be the goal of a level. Without this answer the safeguard would take them for lost.
rules::CountResult LockBase::OnCount(const rules::ObjectScope& scope) {
    return {.PrePlacedFound = !m_destroyed && scope.IsSameElement() ? 1 : 0};
}

std::string LockBase::Validate() { return "Lock Base validation failed: use inherited component instead."; }

bool LockBase::CanLevelProvideItems() {
    // The counter tells how many items are missing for the full required amount, so a result below
    // 1 means that the level has enough.
    rules::LevelSafeguardMissingCounter counter(Level());
    if (m_goal.Target == level::GoalTarget::Matchable)
        return counter.CheckForMissingMatchables(m_goal.TargetId, m_requiredAmount, rules::NO_COLLECTOR) < 1;
    return counter.CheckForMissingMechanics(m_goal, m_requiredAmount, rules::NO_COLLECTOR).Missing < 1;
}

// --- Collecting

void LockBase::AddCollectedAmount(const contracts::Matchables& bubbles) {
    // The |= does not short-circuit, so the bubbles after the first accepted one are offered too.
    // The signal then goes out once for the whole group.
    bool hasProgressed = false;
    for (auto& bubble : bubbles)
        if (bubble && bubble->SceneObject()) hasProgressed |= Offer(bubble->SceneObject(), bubble->Index());
    if (hasProgressed) Signals::Send(contracts::GoalCollectorProgressedEvent{.ID = InstanceId()});
}

// The index -1 means that the item brings no colour, and its flyer keeps the TargetId of the goal.
void LockBase::AddCollectedAmount(int amount, const Ref<Entity>& source) {
    if (amount == 0 && !source) return;
    if (Offer(source, /*colorIndex=*/-1)) Signals::Send(contracts::GoalCollectorProgressedEvent{.ID = InstanceId()});
}

// Returns false if the lock is too far away to take the item now or later.
bool LockBase::Offer(const Ref<Entity>& source, int colorIndex) {
    // A placement that is neither InView nor Dropped leaves the item waiting in the queue. It
    // already counts as progress here, which is why OnLateUpdate sends no signal when it counts
    // the item.
    auto placement = m_collectionQueue.Place(source, colorIndex, GetCenter().y, m_collectionQueueDistanceLimit);
    if (placement == Placement::InView) CollectObject(source, colorIndex);
    return placement != Placement::Dropped;
}

void LockBase::CollectObject(const Ref<Entity>& source, int colorIndex) {
    constexpr float REACH_WHILE_MOVING = 8;
    bool isCameraMoving = Level()->LevelCamera()->IsCameraMoving();
    // A resting camera requires the lock to be in view. During a camera move this test is skipped,
    // and distance decides about the flight instead.
    if (!isCameraMoving && !IsActive()) return;
    // Without a source there is no place to fly from, so the item is counted and shown at once.
    if (!source) return CountWithoutFlight(1);
    auto elsewhere = source->Find<objects::ICollectedElsewhere>();
    Vec2 from = elsewhere ? elsewhere->CollectedAt() : source->Position();
    CountOne();
    // The item is counted in any case; only the flight depends on distance. With the default
    // leeway of 1, an item 9 units away still flies while the camera moves, and one 12 units away
    // does not.
    if (!isCameraMoving || Distance(from, GetCenter()) <= m_activationLeeway + REACH_WHILE_MOVING)
        SpawnFlyer(from, colorIndex);
}

// Takes at most one item per update, so a full queue is worked off over several updates.
void LockBase::OnLateUpdate() {
    auto item = m_collectionQueue.Release();
    if (!item) return;
    CountOne();
    SpawnFlyer(item->Position, item->Index);
}

// The last item opens the lock before its flight begins.
void LockBase::CountOne() {
    // The increment comes first and happens even on an opened lock. With 3 required, the first two
    // items return here and the third goes on to open.
    if (++m_collectedAmount < m_requiredAmount || m_destroyed) return;
    SetNumber(0, /*soundEffect=*/true);
    DestroySelf();
}

// With 10 required and 7 collected, an amount of 2 shows 01 and plays the collect animation, while
// 3 or more shows 00 and opens the lock.
void LockBase::CountWithoutFlight(int amount) {
    m_collectedAmount += amount;
    m_visibleCollectedAmount += amount;  // Otherwise the next arrival would raise the number again.
    SetNumber(AmountToCollect(), /*soundEffect=*/true);
    if (AmountToCollect() > 0)
        PlayCollectAnimation();
    else
        DestroySelf();
}

void LockBase::AddCollectedAmountSafeguard(int amount) {
    EmitCollectParticle();
    CountWithoutFlight(amount);
}

void LockBase::SpawnFlyer(Vec2 from, int colorIndex) {
    auto host = m_flyingGoalObjectManagerVariable ? m_flyingGoalObjectManagerVariable->CurrentValue() : nullptr;
    auto manager = host ? host->Find<rules::FlyingGoalObjectManager>() : nullptr;
    auto target = GetFlyTarget();
    // The item has been counted by now, so a missing manager or target costs the flight but not
    // the progress.
    if (!manager || !target) return;
    // This is a copy, so the colour set below changes the look of one flyer and not what the lock
    // collects.
    auto flying = m_goal;
    if (colorIndex >= 0) flying.TargetId = colorIndex;  // A rainbow lock has no colour of its own.
    ++m_activeFlyerCount;
    // The owner is destroyed a fixed time after opening, whether or not flyers are still under
    // way, so the callback checks that the lock is still there.
    manager->SpawnFlyingObject(flying, from, target, [self = Ref(this)] {
        if (self) self->OnFlyerArrived();
    });
}

void LockBase::OnFlyerArrived() {
    --m_activeFlyerCount;
    ++m_visibleCollectedAmount;
    EmitCollectParticle();
    // CountOne has already put the number at 00, and a late flyer must not write over it or
    // restart the collect animation.
    if (m_destroyed) return;
    // The number follows landings, not counted items: with 10 required, 4 counted and 1 landed it
    // shows 09.
    SetNumber(std::max(0, m_requiredAmount - m_visibleCollectedAmount), /*soundEffect=*/true);
    PlayCollectAnimation();
}

// --- Opening

void LockBase::DestroySelf() {
    // The flag is raised before any signal or sound, so a second call, even one caused by the
    // steps below, ends here.
    if (std::exchange(m_destroyed, true)) return;
    OnOpened();
    PlayDestroyAnimation();
    PlayLockOpenAudio();
    Signals::Send(contracts::DestroyedEvent{.TemplateGuid = Find<LevelObject>()->Data().TemplateGuid,
                                            .MatchIndex = -1,
                                            .RestartLevelFailCounter = true,
                                            .DestroyableObject = Owner()});
    StartRoutine(DelayedDestroySelf());
}

// Once the late update has stopped, items still in the queue are no longer released. A kind that
// wants them has to override this.
void LockBase::OnOpened() { UnregisterLateUpdate(); }

Routine LockBase::DelayedDestroySelf() {
    constexpr float OPENING_TIME = 0.5f, FALLING_TIME = 5;
    co_await Seconds(OPENING_TIME);
    onDestroyed();
    // The colliders go off before the body becomes dynamic, so that the falling lock passes
    // through the pieces below it. The owner lives for 5 more seconds, 5.5 in total after opening.
    for (auto& collider : Owner()->FindAllInChildren<Collider>()) collider->SetEnabled(false);
    if (auto body = Find<Body>()) body->SetType(BodyType::Dynamic);
    co_await Seconds(FALLING_TIME);
    Destroy(Owner());
}

// --- Looks and sounds

void LockBase::SetNumber(int number, bool soundEffect) {
    // A lock without a text stays silent as well, because the sound belongs to the change of the
    // number. The format pads to two digits: 7 becomes 07.
    if (!m_text) return;
    m_text->SetText(fmt::format("{:02}", number));
    PlayNumberUpdateAudio(soundEffect);
}

Ref<Entity> LockBase::GetFlyTarget() { return m_text ? m_text->Owner() : nullptr; }

void LockBase::PlayNumberUpdateAudio(bool soundEffect) {
    if (soundEffect) PostWithVoice("gameplay/lock_counter");
}

void LockBase::PlayLockOpenAudio() { PostWithVoice("gameplay/lock_break"); }

void LockBase::PostWithVoice(const std::string& audioEvent) {
    audio::Core::PostEvent(audioEvent);
    if (m_pigVO) audio::Core::PostEvent("character/pig/lock");
}

void LockBase::EmitCollectParticle() {
    if (auto target = GetFlyTarget()) EmitParticles(m_collectParticle, target->Position());
}

void LockBase::EmitParticles(const Ref<ParticleSystem>& particles, Vec2 position) {
    if (particles && Level() && Level()->ParticleManagerRef())
        Level()->ParticleManagerRef()->EmitParticles(particles, position, /*delay=*/0);
}

}  // namespace game::mechanics

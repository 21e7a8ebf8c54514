/*
 * Turns matched, blasted, removed, destroyed and rescued items that fit the goal into flights
 * towards a counter that runs down to zero. The event handlers pass fitting items to Offer, which
 * flies them at once, leaves them to the collection queue or drops them. OnLateUpdate later
 * releases queued items into the same flight. Each arrival goes through OnFlyerArrived to
 * AddQueued, which lowers m_currentAmount and calls Spawn at zero. From then on m_spawning blocks
 * a second Spawn until Refill clears it. A level must be set before OnStart, which otherwise
 * connects nothing.
 */
#include "core/mechanics/dispensers/DispenserBase.h"

#include <fmt/format.h>

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/locks/Collecting.h"
#include "core/objects/LevelObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/flyers/FlyingGoalObjectManager.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "foundation/records/enums/AudioEnums.h"
#include "shared/contracts/IMatchable.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

using namespace contracts;
using level::GoalTarget;
using Placement = CollectionQueue::Placement;

void DispenserBase::Describe(Fields& f) {
    f("m_matchableIcon", m_matchableIcon)("m_spawnableIcon", m_spawnableIcon)("m_collectNumber", m_collectNumber);
    f("m_queueOverflow", m_queueOverflow)("m_flyingGoalObjectManagerVariable", m_flyingGoalObjectManagerVariable);
    f("m_goalSpriteMapping", m_goalSpriteMapping)("m_inLevelSpriteMapping", m_inLevelSpriteMapping);
    f("m_levelElementEqualityMapping", m_levelElementEqualityMapping)("m_collectParticle", m_collectParticle);
    f("m_animator", m_animator)("m_collectionQueueDistanceLimit", m_collectionQueueDistanceLimit);
    f("AudioData", m_audioData);
}

// --- Life cycle

void DispenserBase::OnDispenserLoaded(const Ref<level::TevikLevel>& level) {
    SetLevel(level);
    // The counter starts from m_collectAmount, so the record must have gone through ApplyShared
    // before this runs.
    m_currentAmount = m_collectAmount;
    UpdateVisuals();
    m_collectionQueue.SetCamera(level->LevelCamera());
    RegisterLateUpdate();
}

void DispenserBase::OnStart() {
    if (m_gameParameters)
        m_collectionQueue.SetLeeway(m_gameParameters->Data()->CollectionQueueCameraPositionLeewayDispenser);
    // Existing connections mean that an earlier OnStart did this already. A second set would count
    // each item twice.
    if (!m_connections.empty() || !Level()) return;
    using Self = DispenserBase;
    m_connections = {
        Signals::Connect<MatchablesMatchedEvent>(this, &Self::CollectBubbles<MatchablesMatchedEvent>),
        Signals::Connect<MatchablesBlastedEvent>(this, &Self::CollectBubbles<MatchablesBlastedEvent>),
        Signals::Connect<MatchablesRemovedByPowerUpEvent>(this, &Self::CollectBubbles<MatchablesRemovedByPowerUpEvent>),
        Signals::Connect<DestroyedEvent>(this, &Self::OnDestroyableDestroyed),
        Signals::Connect<RescueAreaReachedEvent>(this, &Self::RescueAreaReached),
        Signals::Connect<LevelCompleted>(this, &Self::OnLevelComplete),
        Signals::Connect<objects::LevelCamera::WaypointReached>(this, &Self::OnWaypointReached),
    };
    // A dispenser that is already in view gets its spawn cap here, without waiting for a waypoint.
    OnWaypointReached();
}

void DispenserBase::OnDestroyed() {
    for (auto& connection : std::exchange(m_connections, {})) connection.Dispose();
    SceneBehaviour::OnDestroyed();
}

void DispenserBase::OnWaypointReached() {
    // Only SetSpawnCap sets m_spawnCapSet, so a TrySetSpawnCap that returns early is tried again
    // at the next waypoint.
    if (m_capSpawns && m_isDispenserActive && !m_spawnCapSet && IsInView()) TrySetSpawnCap();
}

void DispenserBase::SetSpawnCap(int amount) {
    auto key = m_goal.Target == GoalTarget::Matchable ? std::to_string(m_goal.TargetId) : m_goal.TargetGuid;
    // Amount and leeway are clamped separately, so a negative one cannot eat into the other: 12
    // and 3 give 15, while 12 and -3 give 12.
    Level()->SpawnDefinitions()->SetDynamicSpawnableSpawnLimit(key, std::max(0, amount) + std::max(0, m_spawnLeeway),
                                                               m_includePreplaced);
    m_spawnCapSet = true;
}

void DispenserBase::SetIsDispenserActive(bool active) {
    if (std::exchange(m_isDispenserActive, active) != active) OnDispenserActiveStateChange(active);
}

int DispenserBase::InstanceId() { return Find<objects::LevelObject>()->Data().InstanceId; }

// Items in flight or in the queue count as delivered: with 10 on the counter, 2 flyers and 3
// queued items, 5 are left. The result falls below zero when more items are on their way than the
// counter needs.
int DispenserBase::RequiredAmountLeft() { return m_currentAmount - m_activeFlyerCount - m_collectionQueue.Count(); }

bool DispenserBase::IsInView() const {
    return Find<objects::LevelObject>()->IsWithinCameraRange(0, objects::CameraRangeLimit::Both);
}

// Listeners and the completion signal come first, before any wait, so the rest of the game learns
// of the removal while the dispenser is still visible. The entity is switched off at the end, not
// deleted, and a missing or empty clip is replaced by a fixed wait.
Routine DispenserBase::DestroySelf() {
    constexpr float PAUSE = 0.3f, TIME_WITHOUT_CLIP = 0.5f;
    constexpr auto CLIP = "DispenserRemoved";
    onDestroyed();
    Signals::Send(GoalCollectionComplete{InstanceId(), m_goal.TargetGuid});
    co_await Seconds(PAUSE);
    if (auto collider = Owner()->FindInChildren<CircleCollider>()) collider->SetEnabled(false);
    float length = m_animator && m_animator->Play(CLIP) ? m_animator->Length(CLIP) : 0;
    PostAudio("destroyed");
    co_await Seconds(length > 0 ? length : TIME_WITHOUT_CLIP);
    Owner()->SetActive(false);
}

// --- Collecting

template <class Event> void DispenserBase::CollectBubbles(Event& e) {
    if (m_isDispenserActive && m_goal.Target == GoalTarget::Matchable)
        AddCollectedAmount(BubblesOf(e, m_goal.TargetId));
}

void DispenserBase::OnDestroyableDestroyed(DestroyedEvent& e) {
    if (!m_isDispenserActive || m_goal.Target == GoalTarget::Matchable) return;
    // A negative TargetId accepts any match index, so that the GUID check below decides alone.
    if (m_goal.TargetId >= 0 && m_goal.TargetId != e.MatchIndex) return;
    if (Level()->CountsAsSame(m_goal.TargetGuid, e.TemplateGuid) &&
        !Level()->IsSceneObjectOutOfBounds(e.DestroyableObject, /*allowBelow=*/true))
        AddCollectedAmount(1, e.DestroyableObject);
}

void DispenserBase::RescueAreaReached(RescueAreaReachedEvent& e) {
    if (m_isDispenserActive && m_goal.Type == records::GoalType::Rescue) AddCollectedAmount(1, e.rescuable);
}

void DispenserBase::AddCollectedAmount(const Matchables& bubbles) {
    bool hasProgressed = false;
    // The |= calls Offer for each bubble even after one was accepted, where || would skip the
    // rest. One signal then covers the whole group.
    for (auto& bubble : bubbles)
        if (bubble && bubble->SceneObject()) hasProgressed |= Offer(bubble->SceneObject());
    if (hasProgressed) Signals::Send(GoalCollectorProgressedEvent{.ID = InstanceId()});
}

void DispenserBase::AddCollectedAmount(int amount, const Ref<Entity>& source) {
    if (amount != 0 && Offer(source)) Signals::Send(GoalCollectorProgressedEvent{.ID = InstanceId()});
}

// Returns false if the dispenser is too far away to take the item now or later.
bool DispenserBase::Offer(const Ref<Entity>& source) {
    auto placement = m_collectionQueue.Place(source, /*colorIndex=*/-1, GetCenter().y, m_collectionQueueDistanceLimit);
    if (placement != Placement::InView) return placement == Placement::Queued;
    // The item is dropped here, yet true is returned, so the caller still reports progress. At
    // zero, an item is only let through with m_queueOverflow, because AddQueued then keeps it for
    // the next round.
    if (!SpawnAllowed() || !IsInView() || (m_currentAmount == 0 && !m_queueOverflow)) return true;
    // Without a source there is no place to fly from, so the item counts at once.
    if (!source)
        AddQueued(1);
    else if (auto elsewhere = source->Find<objects::ICollectedElsewhere>())
        SpawnFlyer(elsewhere->CollectedAt());
    else
        SpawnFlyer(source->Position());
    return true;
}

void DispenserBase::OnLateUpdate() {
    if (!SpawnAllowed()) return;
    // At most one queued item leaves per late update, which spreads a full queue over several
    // frames. While spawning is not allowed, the items stay queued.
    if (auto item = m_collectionQueue.Release()) SpawnFlyer(item->Position);
}

void DispenserBase::SpawnFlyer(Vec2 from) {
    auto host = m_flyingGoalObjectManagerVariable ? m_flyingGoalObjectManagerVariable->CurrentValue() : nullptr;
    auto manager = host ? host->Find<rules::FlyingGoalObjectManager>() : nullptr;
    // This must precede both ways out below, because OnFlyerArrived lowers the count again.
    // Without a manager or a counter to fly to, the item arrives at once.
    ++m_activeFlyerCount;
    if (!manager || !m_collectNumber) return OnFlyerArrived();
    manager->SpawnFlyingObject(m_goal, from, m_collectNumber->Owner(), [self = Ref(this)] {
        // The flight can outlast the dispenser, so the reference is tested before use.
        if (self) self->OnFlyerArrived();
    });
}

void DispenserBase::OnFlyerArrived() {
    --m_activeFlyerCount;
    if (m_collectNumber) EmitParticles(m_collectParticle, m_collectNumber->Owner()->Position());
    // The collect clip must not interrupt the clips of a running batch.
    if (m_animator && !m_spawning) m_animator->Play("Collect");
    AddQueued(1);
}

void DispenserBase::AddQueued(int amount) {
    // The surplus is worked out before the counter changes. With 2 on the counter and 5 arriving,
    // 3 are kept and the counter goes to 0. At zero, the whole amount is kept.
    if (m_queueOverflow) m_queuedAmount += std::max(0, amount - m_currentAmount);
    m_currentAmount = std::max(0, m_currentAmount - amount);
    SetNumber(m_currentAmount, /*update=*/true);
    // The exchange lets only the first arrival at zero call Spawn; later ones find m_spawning
    // already set.
    if (m_currentAmount == 0 && !std::exchange(m_spawning, true)) Spawn();
}

void DispenserBase::Refill() {
    m_currentAmount = m_collectAmount;
    SetNumber(m_currentAmount, /*update=*/true);
    // The flag must fall before the surplus is added, or a surplus that empties the counter again
    // could not spawn. With 10 needed and 12 kept, AddQueued reaches zero, keeps 2 and calls Spawn
    // at once. The exchange empties m_queuedAmount before AddQueued adds to it.
    m_spawning = false;
    if (m_queuedAmount > 0) AddQueued(std::exchange(m_queuedAmount, 0));
}

// --- Looks and sounds

void DispenserBase::UpdateVisuals() {
    SetNumber(m_collectAmount, /*update=*/false);
    UpdateCollectItemVisuals();
}

void DispenserBase::UpdateCollectItemVisuals() {
    bool collectsBubbles = m_goal.Target == GoalTarget::Matchable;
    if (m_matchableIcon) m_matchableIcon->SetEnabled(collectsBubbles);
    if (m_spawnableIcon) m_spawnableIcon->SetEnabled(!collectsBubbles);
    if (!collectsBubbles)
        ShowAtSameHeight(m_spawnableIcon, FindObjectSprite(m_goal.TargetGuid, m_goal.TargetId, /*health=*/1));
    else if (m_goalSpriteMapping)
        ShowAtSameHeight(m_matchableIcon, m_goalSpriteMapping->GetMatchableSprite(m_goal.TargetId, /*magic=*/false));
}

Ref<Sprite> DispenserBase::FindObjectSprite(const std::string& guid, int index, int health) const {
    // Both the object's own GUID and the first of its equal objects are passed on, so a sprite can
    // be found for either. The goal mapping is asked before the in-level one, and null comes back
    // if neither has a sprite.
    auto first = m_levelElementEqualityMapping ? m_levelElementEqualityMapping->GetEqualObjectsListFirst(guid) : guid;
    for (auto& mapping : {m_goalSpriteMapping, m_inLevelSpriteMapping})
        if (auto sprite = mapping ? mapping->GetGoalSprite(guid, first, index, health) : nullptr) return sprite;
    return nullptr;
}

void DispenserBase::OnDispenserActiveStateChange(bool state) {
    for (auto& part : std::initializer_list<Ref<Component>>{m_matchableIcon, m_spawnableIcon, m_collectNumber})
        if (part) part->Owner()->SetActive(state);
}

void DispenserBase::SetNumber(int number, bool update) {
    if (!m_collectNumber) return;
    // The number is padded to two digits: 7 shows as 07, and 123 stays 123.
    m_collectNumber->SetText(fmt::format("{:02}", number));
    if (update) PostAudio("counter");
}

void DispenserBase::PostAudio(const std::string& key) {
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Custom, key);
}

void DispenserBase::EmitParticles(const Ref<ParticleSystem>& particles, Vec2 position) {
    if (particles && Level() && Level()->ParticleManagerRef())
        Level()->ParticleManagerRef()->EmitParticles(particles, position, /*delay=*/0);
}

}  // namespace game::mechanics

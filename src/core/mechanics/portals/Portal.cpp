/*
 * Carries pieces from an entrance to the exit with the same ID. The entrance finds its exit while
 * loading and gives it the lock's data and look. Only the entrance keeps that link, so OnFrame
 * does nothing for an exit. OnFrame picks pieces and starts Transport, which pulls them in,
 * shrinks them and awaits Teleport at the other end. m_isPortaling bars a new pick until the
 * pieces are inside, so transports can overlap while earlier pieces come out, and
 * m_portalizationsCount tells when the last is done.
 */
#include "core/mechanics/portals/Portal.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/locks/LockMechanism.h"
#include "core/objects/PieceInTransit.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/tween/Tween.h"
#include "foundation/records/enums/AudioEnums.h"

namespace game::mechanics {

using level::PortalData;
using objects::IPortalAccessible;

void Portal::Describe(Fields& f) {
    f("m_pushForceMultiplier", m_pushForceMultiplier)("m_maxEnterAmount", m_maxEnterAmount);
    f("m_portalInRadius", m_portalInRadius)("m_portalOutRadius", m_portalOutRadius);
    f("m_portalInParticles", m_portalInParticles)("m_portalOutParticles", m_portalOutParticles);
    // The key differs from the field's name here, so renaming the field must leave the key as it
    // is.
    f("m_particleRoot", m_particleRoot)("m_LockMechanism", m_lockMechanism);
    f("m_LockMechanismVisual", m_lockMechanismVisual)("m_animator", m_animator)("AudioData", m_audioData);
}

// --- Setting up and unlocking

void Portal::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Find<CircleCollider>()->SetRadius(Size());
    m_animator->SetSkin(m_isBirdProof ? "BirdProof" : "Basic");
    // The two portals may load in either order. If the exit comes first, it opens and its entrance
    // sets its look again later. If the entrance came first, the exit already has its particles
    // and must not undo a locked look.
    if (Entrance())
        InitializeEntrance(*level);
    else if (!m_particleRunning)  // Its entrance may have come first.
        InitializeLook(/*locked=*/false);
}

void Portal::InitializeEntrance(const level::TevikLevel& level) {
    // A lock that requires nothing counts as no lock, so the portal starts open.
    bool locked = m_lockMechanism->RequiredAmount() >= 1;
    InitializeLook(locked);
    if (locked) m_lockMechanism->onDestroyed.Add(this, &Portal::OnLockOpened);
    for (auto& [id, object] : level.LevelObjectInstances()) {
        auto other = object ? object->Find<Portal>() : nullptr;
        // Skips empty entries, other entrances and exits with another ID. The first exit that fits
        // is taken, and without one m_connectedTo stays unset and nothing is carried.
        if (!other || other->Entrance() || other->PortalID() != PortalID()) continue;
        m_connectedTo = other;
        other->m_lockMechanism->SetDataFromLock(*m_lockMechanism);
        other->InitializeLook(locked);
        return;
    }
}

void Portal::InitializeLook(bool locked) {
    constexpr float WARM_UP_TIME = 10;
    SetLocked(locked);
    // Only the entrance has a working lock. A locked exit merely looks locked and opens together
    // with its entrance.
    m_lockMechanism->SetEnabled(locked && Entrance());
    m_lockMechanismVisual->SetActive(locked && Entrance());
    // The particles are created once, even when the exit passes through here twice. That they
    // exist also tells LevelDataLoaded that the look has been set.
    if (!m_particleRunning)
        m_particleRunning = Instantiate(Entrance() ? m_portalInParticles : m_portalOutParticles, m_particleRoot);
    m_particleRunning->Owner()->SetActive(!locked);
    // Running the effect ahead makes an open portal appear in full flow instead of starting empty.
    if (!locked) m_particleRunning->Simulate(WARM_UP_TIME);
    Play(locked ? "Locked" : "Idle");
}

// An open portal is a trigger, on the layer that leaves taps to the bubbles in front of it.
void Portal::SetLocked(bool locked) {
    m_isLocked = locked;
    Find<CircleCollider>()->SetTrigger(!locked);
    Owner()->SetLayer(Layers::Find(locked ? "MatchInteractable" : "Zone"));
}

void Portal::OnLockOpened() {
    m_isBirdProof = false;
    PostAudio(m_isLocked ? "unlocked" : "spin");
    m_lockMechanismVisual->SetActive(false);
    // Both ends change side by side, each with its own duration. m_isLocked stays true until a
    // transition is over, so the entrance takes nothing before then.
    StartRoutine(Transition(AnimationLockedToInIdleTransitionTime));
    if (m_connectedTo) StartRoutine(m_connectedTo->Transition(AnimationLockedToOutIdleTransitionTime));
}

Routine Portal::Transition(float seconds) {
    Play("Transition", /*loop=*/false);
    m_particleRunning->Owner()->SetActive(true);
    co_await Seconds(seconds);
    SetLocked(false);
    Play("Idle");
}

void Portal::OnBlast(const OnBlastData&) {
    if (m_isBirdProof && m_audioGameplaySystem) m_audioGameplaySystem->OnBirdPowerBlocked(Owner());
}

// --- Transport

void Portal::OnTriggerEnter(const Ref<Collider>& other) { m_objectsOnTop.push_back(other); }

void Portal::OnTriggerExit(const Ref<Collider>& other) { std::erase(m_objectsOnTop, other); }

void Portal::OnFrame() {
    if (m_isLocked || m_isPortaling || !m_connectedTo) return;
    // With nothing on top, the portal reaches further out and draws pieces in. With a Size of 1
    // and an InRange of 2, it searches a radius of 2, and otherwise a radius of 1.
    bool attracts = m_objectsOnTop.empty();
    auto objects = PickObjects(attracts ? Size() * Data().InRange : Size());
    if (!objects.empty()) {
        StartRoutine(Transport(std::move(objects), attracts));
        return;
    }
    // What lies on top could not be carried. Forgetting it lets the next frame search the wide
    // radius again, instead of being kept to the small one by a piece that cannot enter.
    m_objectsOnTop.clear();
    if (m_portalizationsCount == 0) SetRunning(false);
}

static bool CanTransport(const Collider& collider) {
    constexpr float OFF_CENTER = 0.1f;  // This is a squared distance.
    auto body = collider.GetBody();
    auto accessible = body && body->IsSimulated() ? body->Find<IPortalAccessible>() : nullptr;
    if (!accessible || !accessible->CanEnterPortal()) return false;
    if (auto placed = body->Find<objects::LevelObject>(); placed && placed->IsChained()) return false;
    if (auto transit = body->Find<objects::PieceInTransit>(); transit && transit->IsHeld()) return false;
    // Skips colliders that sit away from their owner's position. An offset of (0.2, 0.2) gives
    // 0.08 and passes, while (0.3, 0.2) gives 0.13 and fails.
    Vec2 offset = collider.Bounds().Center() - collider.Owner()->Position();
    return Dot(offset, offset) <= OFF_CENTER;
}

Portal::Objects Portal::PickObjects(float radius) {
    static const PhysicsFilter FILTER{~Layers::Mask({"Ground"})};
    Objects objects;
    Physics::InCircle(Owner()->Position(), radius, m_found, FILTER);
    for (auto& collider : m_found) {
        if (std::ssize(objects) == m_maxEnterAmount) break;
        if (!CanTransport(*collider)) continue;
        auto object = collider->GetBody()->Owner();
        objects.push_back({InThisLife(object), object->FindOrAdd<objects::PieceInTransit>()});
        // Holding starts at once, so a second collider of the same body, or another portal, finds
        // the piece held and passes it over.
        objects.back().transit->Hold(collider);
    }
    return objects;
}

void Portal::PullIn(const Objects& objects) {
    for (auto& [object, transit] : objects)
        if (object) MoveTo(transit->Owner(), Owner()->Position(), FrequencyOfPush)->SetEase(Ease::Linear);
}

// The pieces are taken by value because the routine outlives the call in OnFrame. With a
// FrequencyOfPush of 0.2, pieces on top teleport after 0.2 seconds and attracted ones after 0.4.
// The handles are tested after each wait, as a piece may vanish meanwhile.
Routine Portal::Transport(Objects objects, bool attractFirst) {
    constexpr float SMALLEST = 0.1f;  // The physics refuses shapes without a size.
    m_isPortaling = true;
    if (attractFirst) {
        PullIn(objects);
        co_await Seconds(FrequencyOfPush);
    }
    ++m_portalizationsCount;
    SetRunning(true);
    PullIn(objects);
    for (auto& [object, transit] : objects)
        if (object) transit->ScaleOver(SMALLEST, FrequencyOfPush);
    PostAudio("enter");
    co_await Seconds(FrequencyOfPush);

    // From here the entrance may pick again while these pieces are still coming out. The count
    // goes down only after Teleport.
    m_isPortaling = false;
    co_await Teleport(objects);
    --m_portalizationsCount;
}

// The pieces of one transport come out in a cluster of two columns around the first.
static Vec2 ExitOffset(std::size_t index) {
    constexpr float GAP = 0.2f;
    // Index 0 gives (0, 0), 1 gives (-0.2, 0), 2 gives (0.2, 0.2), 3 gives (-0.2, 0.2), 4 gives
    // (0.2, -0.2) and 5 gives (-0.2, -0.2).
    return {index == 0 ? 0 : index % 2 == 1 ? -GAP : GAP, index < 2 ? 0 : index < 4 ? GAP : -GAP};
}

Routine Portal::Teleport(Objects objects) {
    constexpr float SPREAD_TIME = 0.05f;
    Vec2 exit = m_connectedTo->Owner()->Position();
    // The direction comes from the exit's data, but the strength is multiplied by the entrance's
    // setting.
    Vec2 push = m_connectedTo->Data().PushOutOfPortalVector * m_pushForceMultiplier;
    for (std::size_t i = 0; i < objects.size(); ++i) {
        auto& [object, transit] = objects[i];
        if (!object) continue;
        // The tweens from PullIn must end before the piece is placed, or they could drag it back
        // to the entrance.
        Tween::CompleteAll(transit->Owner());
        transit->Owner()->SetPositionAndAngle(exit, 0);
        transit->EnableCollider();
        transit->ScaleOver(1, TimeOut);
        MoveTo(transit->Owner(), exit + ExitOffset(i), SPREAD_TIME)->SetEase(Ease::Linear);
    }
    co_await Seconds(SPREAD_TIME);
    for (auto& [object, transit] : objects) {
        if (!object) continue;
        transit->Release();
        // The body must be dynamic before the push, since forces do not move other kinds of
        // bodies.
        transit->Find<Body>()->SetType(BodyType::Dynamic);
        transit->Find<Body>()->AddForce(push);
    }
    // The spreading time is part of TimeOut. With a TimeOut of 0.5, this waits the remaining 0.45
    // seconds, until the pieces have regained their size.
    co_await Seconds(TimeOut - SPREAD_TIME);
    for (auto& [object, transit] : objects) {
        // The portal that holds the piece now is changing its scale and will report the exit
        // itself.
        if (!object || transit->IsHeld()) continue;  // Another portal may have taken it already.
        transit->SetScale(1);
        transit->Find<IPortalAccessible>()->OnExitPortal();
    }
}

// --- Looks and sounds

void Portal::SetRunning(bool running) {
    // Leaves when nothing changes, so the animation does not restart in each idle frame. Beyond
    // this line the exit must be known, which OnFrame has checked.
    if (std::exchange(m_running, running) == running) return;
    Play(running ? "Active" : "Idle");
    m_connectedTo->Play(running ? "Active" : "Idle");
}

void Portal::Play(const std::string& state, bool loop) {
    m_animator->ClearStack();
    // One state name serves both ends. "Idle" becomes "IN_Idle" at an entrance and "OUT_Idle" at
    // an exit, so the animator needs both.
    m_animator->SetAnimation({(Entrance() ? "IN_" : "OUT_") + state, loop}, 0, /*clearTracks=*/false);
}

void Portal::PostAudio(const std::string& key) {
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Custom, key);
}

COMPONENT(Portal);
LEVEL_DATA_KIND(Portal, PortalData, PortalDatas, 10, 10, 11);

}  // namespace game::mechanics

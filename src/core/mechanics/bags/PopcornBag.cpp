/*
 * Shows the lives of the bag through animations and lets the last one time the release. Kill plays
 * the destroy animation; its first event leads to OnDestroyBegin, which releases the pieces, and
 * its second to FinishDestruction, which removes the bag. OnUpdate finishes the job when an event
 * does not come. m_isKilled, m_spawning and m_destroyed guard these steps, because events and
 * updates may both ask for them.
 */
#include "core/mechanics/bags/PopcornBag.h"

#include "engine/core/Game.h"

namespace game::mechanics {

void PopcornBag::PopcornBagAnimationsData::Describe(Fields& f) {
    f("m_spawn", Spawn)("m_hp3Idle", Hp3Idle)("m_hp2Idle", Hp2Idle)("m_hp1Idle", Hp1Idle)("m_destroy", Destroy);
    f("m_transitionHp3Hp2", TransitionHp3Hp2)("m_transitionHp2Hp1", TransitionHp2Hp1);
    f("m_onDestroyBeginEventName", OnDestroyBeginEventName)("m_onDestroyEndEventName", OnDestroyEndEventName);
}

void PopcornBag::Describe(Fields& f) {
    Bag::Describe(f);
    f("m_bagAnimationsData", m_bagAnimationsData);
}

void PopcornBag::RegisterComponentTypes() {
    Bag::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::PopcornBag);
}

void PopcornBag::OnAwake() {
    Bag::OnAwake();
    if (!m_skeletalAnimator) return;
    m_skeletalAnimator->AddTrackEntryEventHandler(m_bagAnimationsData.OnDestroyBeginEventName,
                                                  Action<>(this, &PopcornBag::OnDestroyBegin));
    m_skeletalAnimator->AddTrackEntryEventHandler(m_bagAnimationsData.OnDestroyEndEventName,
                                                  Action<>(this, &PopcornBag::FinishDestruction));
}

void PopcornBag::OnEnabled() {
    Bag::OnEnabled();
    m_isKilled = false;
    m_destroyStartTime.reset();
}

void PopcornBag::UpdateVisuals() {
    Bag::UpdateVisuals();
    int lives = CurrentHealth();
    // There are idle animations for 1 to 3 lives only, so other values leave the animator as it
    // is.
    if (!m_skeletalAnimator || lives < 1 || lives > MAX_HEALTH) return;
    auto& all = m_bagAnimationsData;
    m_skeletalAnimator->ClearStack();
    // Each life has an idle and an animation that leads to it. At 2 lives these are Hp2Idle and
    // TransitionHp3Hp2, while a full bag uses Spawn because no life was lost before it.
    PushAnim(lives == 3 ? all.Hp3Idle : lives == 2 ? all.Hp2Idle : all.Hp1Idle);
    SetAnim(lives == 3 ? all.Spawn : lives == 2 ? all.TransitionHp3Hp2 : all.TransitionHp2Hp1);
}

void PopcornBag::Kill() {
    if (std::exchange(m_isKilled, true)) return;
    // Without an animator no event can arrive, so the bag finishes at once.
    if (!m_skeletalAnimator) return FinishDestruction();
    m_skeletalAnimator->ClearStack();
    SetAnim(m_bagAnimationsData.Destroy);
}

void PopcornBag::OnDestroyBegin() {
    // Setting m_spawning also makes TakeDamage ignore hits from here on.
    if (std::exchange(m_spawning, true)) return;
    EmitParticles(m_destroyParticles);
    m_destroyStartTime = Time::Unscaled();
    if (m_health && !m_health->damageStates.empty()) m_health->damageStates.front()->SetActive(false);
    Spawn();
}

// The bag also ends when its art lacks the animation or one of the two events.
void PopcornBag::OnUpdate() {
    constexpr double LONGEST_SECONDS = 0.3;
    if (!m_isKilled || m_destroyed) return;
    // The limit counts from the first event and not from Kill. If that came at 10.0 seconds, an
    // update at 10.4 ends the bag.
    bool isOverdue = m_destroyStartTime && Time::Unscaled() - *m_destroyStartTime > LONGEST_SECONDS;
    if (isOverdue || m_skeletalAnimator->CurrentAnimationEnded()) FinishDestruction();
}

void PopcornBag::FinishDestruction() {
    // This makes up for a first event that never came. If it did come, the call returns at once.
    OnDestroyBegin();
    // This gives the release another try if the level was not running before. After a successful
    // release m_spawned stops it.
    Spawn();
    DestroySelf();
}

void PopcornBag::DestroySelf() {
    if (std::exchange(m_destroyed, true)) return;
    OnReset();
    Leave();
    if (m_callOnDestroyedEvent) TellDestroyed(/*cleanUp=*/false);
}

COMPONENT(PopcornBag);

}  // namespace game::mechanics

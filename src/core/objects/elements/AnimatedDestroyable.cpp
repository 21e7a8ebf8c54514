/*
 * Keeps the animation of an obstacle in step with its health. Loading a level fills the health,
 * and damage lowers it; both then call UpdateVisuals, which starts a routine that waits for the
 * animator and sets the matching idle loop. While the object is inactive the update is only noted
 * in a flag, and OnEnabled makes up for it.
 */
#include "core/objects/elements/AnimatedDestroyable.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/render/Renderer.h"

namespace game::objects {

void AnimatedDestroyable::Animations::Describe(Fields& f) {
    f("idleHP2", idleHP2)("idleHP1", idleHP1)("hitHP2", hitHP2);
}

void AnimatedDestroyable::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_animator", m_animator)("m_animations", m_animations)("m_maxHealth", m_maxHealth);
    f("m_meshVisuals", m_meshVisuals);
}

void AnimatedDestroyable::OnEnabled() {
    Destroyable::OnEnabled();
    // The flag is cleared before the call, so UpdateVisuals can set it again if the object is
    // still not active.
    if (std::exchange(m_delayVisualsUpdatingUntilActive, false)) UpdateVisuals();
}

Ref<Entity> AnimatedDestroyable::SeparableVisuals() { return m_animator->Owner(); }

void AnimatedDestroyable::LevelDataLoaded(const Ref<level::TevikLevel>&) {
    if (auto body = RigidBody2D()) body->SetSimulated(true);
    // The health has to be full before UpdateVisuals, since the idle loop is chosen by it.
    SetCurrentHealth(m_maxHealth);
    UpdateVisuals();
    m_destroyed = false;
}

void AnimatedDestroyable::TakeDamage(bool blast) {
    if (!LoseHealth(blast)) return;
    PostAudio(records::AudioGameplayTrigger::Damaged);
    UpdateVisuals();
    // The hit is asked for after UpdateVisuals, whose routine clears the stack and could otherwise
    // wipe it out.
    m_animator->SetAnimation(m_animations.hitHP2, 0, true);
    EmitParticles(GetDestroyParticles());
    SetSelected(false);
}

void AnimatedDestroyable::UpdateVisuals() {
    if (IsActiveAndEnabled())
        StartRoutine(DelayedUpdateVisuals());
    else
        m_delayVisualsUpdatingUntilActive = true;
}

Routine AnimatedDestroyable::DelayedUpdateVisuals() {
    while (!m_animator->HasInitialized()) co_await Frames(1);
    m_animator->ClearStack();
    // Health is read after the wait, so a hit taken meanwhile is counted. Values other than 1 and
    // 2 leave the stack cleared, with no idle loop.
    int health = CurrentHealth();
    if (health == 1 || health == 2)
        m_animator->SetAnimation(health == 2 ? m_animations.idleHP2 : m_animations.idleHP1, 0, false);
}

void AnimatedDestroyable::UpdateMaterial(bool highlight) {
    if (m_meshVisuals) m_meshVisuals->SetMaterial(highlight ? SharedHintMaterial() : m_baseMaterial);
}

COMPONENT(AnimatedDestroyable);

}  // namespace game::objects

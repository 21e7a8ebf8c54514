/*
 * Gives spawned objects their shared behaviour: movement tracking, a timed highlight, particles
 * and collision sounds. Enabling finds or adds the helper components and joins the late update,
 * and disabling leaves it and clears the highlight. RegisterComponentTypes writes the object's
 * kinds into the cache as flags, which later checks read. Subclasses take part through virtual
 * methods such as AsMatchable and ShowHighlight.
 */
#include "core/objects/Spawnable.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/PhysicsHelpers.h"
#include "core/rules/stability/LevelStability.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/render/SpriteRenderer.h"

namespace game::objects {

void Spawnable::Describe(Fields& f) {
    f("type", m_type)("index", m_index)("fixedRotation", m_fixedRotation)("highlightRenderer", m_highlightRenderer);
    f("destroyParticle", m_destroyParticle)("AudioData", m_audioData);
}

void Spawnable::OnEnabled() {
    CoreSceneObject::OnEnabled();
    RegisterLateUpdate();
    // An object that is enabled again reuses the tracker it already has and does not gain a second
    // one.
    m_movementTracker = Owner()->FindOrAdd<rules::MovementTracker>();
    EnsureOutOfBoundsCooldownHandler();
}

void Spawnable::OnDisabled() {
    UnregisterLateUpdate();
    ShowHighlight(false);
}

void Spawnable::EnsureOutOfBoundsCooldownHandler() {
    m_cooldownHandler = Owner()->FindOrAdd<OutOfBoundsCooldownHandler>();
}

void Spawnable::RegisterComponentTypes() {
    RegisterInterfaceTypes();
    auto types = ComponentType::Spawnable;
    if (AsMatchable()) types |= ComponentType::Matchable;
    if (AsBooster()) types |= ComponentType::Booster;
    if (AsBoosterBlock()) types |= ComponentType::BoosterBlock;
    if (AsRescuable()) types |= ComponentType::Rescuable;
    auto body = RigidBody2D();
    // The body type is read only when this method runs. Flags are added and not removed, so a body
    // that later changes its type keeps the old mark.
    if (body && body->Type() == BodyType::Static) types |= ComponentType::IsStatic;
    Cache()->AddComponentTypes(types);
}

void Spawnable::OnLateUpdate() {
    // Resetting the angle after the frame's updates keeps this part upright while the object
    // rolls.
    if (m_fixedRotation) m_fixedRotation->SetAngle(0);
    // A highlight switched on without a time stays on, because the countdown needs a positive
    // rest. The time also stands still while the renderer is off.
    if (m_highlightTimeLeft <= 0 || !m_highlightRenderer || !m_highlightRenderer->IsEnabled()) return;
    m_highlightTimeLeft -= Time::Delta();
    if (m_highlightTimeLeft <= 0) ShowHighlight(false);
}

void Spawnable::HighlightFor(float seconds) {
    // A new call replaces the rest of the old time: 0.5 after 2 ends the highlight in 0.5 seconds.
    m_highlightTimeLeft = seconds;
    ShowHighlight(true);
}

void Spawnable::ShowHighlight(bool enable) {
    if (m_highlightRenderer) m_highlightRenderer->SetEnabled(enable);
}

void Spawnable::EmitParticles(const Ref<boosters::ParticleManager>& particleManager) {
    if (particleManager && m_destroyParticle) particleManager->EmitParticles(m_destroyParticle, Owner()->Position(), 0);
}

void Spawnable::OnCollisionEnter(const Contact& contact) {
    // A static object starts no sound itself.
    if (m_audioCollisionHandler && m_audioData && Cache() && !HasType(ComponentType::IsStatic))
        m_audioCollisionHandler->ProcessCollision(this, contact);
}

// Before the first enabling there is no tracker, and the object counts as not moving.
bool Spawnable::IsMoving() { return m_movementTracker && m_movementTracker->IsMoving(); }

void Spawnable::RegisterWithTracker(const Ref<rules::LevelStabilityTracker>& tracker) {
    if (m_movementTracker) m_movementTracker->RegisterWithTracker(tracker);
}

void Spawnable::UnregisterFromTracker() {
    if (m_movementTracker) m_movementTracker->UnregisterFromTracker();
}

Ref<level::TemplateManager> Spawnable::GetTemplateManager(const Ref<level::TevikLevel>& level) {
    return level ? level->TemplateManagerRef() : nullptr;
}

COMPONENT(Spawnable);

}  // namespace game::objects

/*
 * Delays each hit by a short pulse and spreads the pop to other popcorn nearby. TakeDamage and the
 * chain reaction both go through StartPulse, which starts the DelayedPop routine; that lets the
 * sprite grow and glow, restores it and then hands the hit to the base class. m_triggered is true
 * from the start of the pulse until the damage is done, and it blocks further hits in between.
 * DestroySelf starts a pulse in its neighbours, so a reaction travels step by step.
 */
#include "core/mechanics/bags/DestroyablePopcorn.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/Material.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

void DestroyablePopcorn::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_glowMaterial", m_glowMaterial)("m_pushForce", m_pushForce)("m_pushRadius", m_pushRadius);
    f("m_chainReactionRadius", m_chainReactionRadius)("m_chainReactionForAll", m_chainReactionForAll);
    f("m_chainReactionDelay", m_chainReactionDelay)("m_chainReactionPulseScale", m_chainReactionPulseScale);
}

void DestroyablePopcorn::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::DestroyablePopcorn);
}

void DestroyablePopcorn::UpdateVisuals() {
    Destroyable::UpdateVisuals();
    // The states are indexed from zero, so health 3 shows entry 2 and health 1 shows entry 0.
    // Without a state m_visuals keeps its last sprite.
    if (auto state = m_health ? data::ListExt::At(m_health->damageStates, CurrentHealth() - 1) : nullptr)
        m_visuals = state->FindInChildren<SpriteRenderer>(Include::Inactive);
}

void DestroyablePopcorn::OnReset() {
    Destroyable::OnReset();
    m_triggered = false;
    EndGlow();
}

void DestroyablePopcorn::CleanUp() {
    // Stopping the routine keeps a pending hit from landing after the cleanup.
    if (!m_destroyed && std::exchange(m_triggered, false)) StopAllRoutines();
    Destroyable::CleanUp();
}

// --- The pulse

void DestroyablePopcorn::TakeDamage(bool blast) {
    // A hit that arrives during the pulse is dropped, not queued. Two hits within one pulse cost
    // the damage of one.
    if (!Owner()->IsActive() || m_triggered || m_destroyed) return;
    Signals::Send<contracts::DestroyableDamagedEvent>();
    StartPulse(blast);
}

void DestroyablePopcorn::StartPulse(bool blast) {
    // The chain reaction comes straight here without the checks of TakeDamage, so the flags are
    // tested again.
    if (!m_destroyed && !std::exchange(m_triggered, true)) StartRoutine(DelayedPop(blast));
}

Routine DestroyablePopcorn::DelayedPop(bool blast) {
    m_glowing = m_visuals;
    if (m_glowing) {
        if (m_glowMaterial) m_glowing->SetMaterial(m_glowMaterial);
        m_glowing->SetOrder(m_glowing->Order() + 1);
        m_restingScale = m_glowing->Owner()->LocalScale();
        // A delay of zero skips the loop, so the division below is never by zero. m_glowing is
        // tested every frame because OnReset can end the glow between two frames.
        for (float time = 0; time < m_chainReactionDelay && m_glowing; time += Time::Delta()) {
            // This is a quarter of a sine wave, fast at first and slow at the end. Halfway
            // through, the strength is already about 0.71, and a pulse scale of 0.1 then adds
            // about 0.07 to each axis.
            ShowGlow(std::sin(time / m_chainReactionDelay * PI / 2));
            co_await Frames(1);
        }
        EndGlow();
    }
    // The glow has ended by now, so the damage can switch to another sprite without leaving this
    // one enlarged.
    Destroyable::TakeDamage(blast);
    if (m_pushForce > 0 && CurrentHealth() > 0) PushNeighbours();
    m_triggered = false;
}

void DestroyablePopcorn::ShowGlow(float strength) {
    m_glowing->Overrides().floats[ColorStrength] = strength;
    m_glowing->Owner()->SetLocalScale(m_restingScale + Vec2(1, 1) * (strength * m_chainReactionPulseScale));
}

void DestroyablePopcorn::EndGlow() {
    // m_glowing is cleared at the end, which makes a second call harmless. Otherwise the order
    // would be lowered twice.
    if (!m_glowing) return;
    m_glowing->ClearOverrides();
    m_glowing->Owner()->SetLocalScale(m_restingScale);
    m_glowing->SetOrder(m_glowing->Order() - 1);
    m_glowing->SetMaterial(m_baseMaterial);
    m_glowing = nullptr;
}

void DestroyablePopcorn::PushNeighbours() {
    Vec2 position = Owner()->Position();
    Physics::Found found;
    Physics::InCircle(position, m_pushRadius, found,
                      {Layers::Mask({"Touchable", "MatchInteractable", "Matchable", "Booster", "Chain"})});
    for (auto& collider : found)
        if (auto body = collider->GetBody())
            body->AddImpulse((body->Owner()->Position() - position).Normalized() * m_pushForce);
}

// --- The chain reaction

void DestroyablePopcorn::DestroySelf() {
    if (m_destroyed) return;
    Physics::Found found;
    if (m_chainReactionRadius > 0)
        Physics::InCircle(Owner()->Position(), m_chainReactionRadius, found, {Layers::Mask({"MatchInteractable"})});
    for (auto& collider : found) {
        auto other = collider->Owner()->FindInParents<DestroyablePopcorn>();
        // Neighbours get a pulse and not direct damage, so each one pops after its own delay. They
        // take the hit as match damage.
        if (other && other != Ref(this)) other->StartPulse(/*blast=*/false);
    }
    Destroyable::DestroySelf();
}

COMPONENT(DestroyablePopcorn);

}  // namespace game::mechanics

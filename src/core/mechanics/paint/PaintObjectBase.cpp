/*
 * Runs a spinner from its first hit to its removal. Matches and blasts both reach AdvanceState,
 * where the first hit damages the spinner and the second calls Activate, which has the subclass
 * make the flyers. The spinner then ignores hits until its state is set back to Undamaged.
 * SpawnsRemaining picks the animations and decides when the spinner is used up. LevelDataLoaded
 * has to come before OnStart, which hooks up the particles only if updates are enabled.
 */
#include "core/mechanics/paint/PaintObjectBase.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/puppet/Puppet.h"
#include "framework/data/ListExt.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

using level::PaintObjectData;

void PaintObjectBase::Animations::Describe(Fields& f) {
    f("fullStill", fullStill)("fullHit", fullHit)("fullHitLoop", fullHitLoop)("fullTrigger", fullTrigger);
    f("halfStill", halfStill)("halfHit", halfHit)("halfHitLoop", halfHitLoop)("halfTrigger", halfTrigger);
    f("lowStill", lowStill)("lowHit", lowHit)("lowHitLoop", lowHitLoop)("lowTrigger", lowTrigger)("removed", removed);
}

void PaintObjectBase::Describe(Fields& f) {
    Interactable::Describe(f);
    f("m_maxSpawnTimes", m_maxSpawnTimes)("m_animator", m_animator)("m_animations", m_animations);
    f("m_paintFlightCurve", m_paintFlightCurve)("m_paintFlightDuration", m_paintFlightDuration);
    f("m_flyerTemplate", m_flyerTemplate)("m_indexEndParticles", m_indexEndParticles)("m_hitParticle", m_hitParticle);
    f("m_triggerParticle", m_triggerParticle)("m_destroyParticle", m_destroyParticle)("AudioData", m_audioData);
    f("m_fullStateThreshold", m_fullStateThreshold)("m_halfStateThreshold", m_halfStateThreshold);
}

void PaintObjectBase::RegisterComponentTypes() {
    Interactable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::PaintObject);
}

void PaintObjectBase::OnEnabled() {
    Interactable::OnEnabled();
    Signals::Connect<contracts::LevelCompleted>(this, &PaintObjectBase::OnLevelComplete);
}

void PaintObjectBase::OnDisabled() {
    Interactable::OnDisabled();
    Signals::Disconnect<contracts::LevelCompleted>(this, &PaintObjectBase::OnLevelComplete);
}

void PaintObjectBase::OnStart() {
    Interactable::OnStart();
    UpdateVisuals();
    SetTargetable(true);
    if (!m_updateEnabled) return;
    EmitOnEvent("Particle_hit", m_hitParticle);
    EmitOnEvent("Particle_trigger", m_triggerParticle);
    EmitOnEvent("Particle_removed", m_destroyParticle);
}

void PaintObjectBase::EmitOnEvent(const std::string& eventName, const Ref<ParticleSystem>& particles) {
    // The level and its particle manager are looked up when the event fires, since either may be
    // absent by then.
    m_animator->AddTrackEntryEventHandler(eventName, [this, particles] {
        if (Level() && Level()->ParticleManagerRef())
            Level()->ParticleManagerRef()->EmitParticles(particles, Owner()->Position(), 0);
    });
}

void PaintObjectBase::LevelDataLoaded(const Ref<level::TevikLevel>&) {
    // Without injected parameters the spinner counts as disabled.
    m_updateEnabled = m_gameParameters && IsEnabledBy(*m_gameParameters);
    // Zero makes the spinner endless, so SpawnsRemaining gives -1 and the full look stays.
    if (!m_updateEnabled) m_maxSpawnTimes = 0;
    UpdateVisuals();
}

void PaintObjectBase::SaveTo(PaintObjectData& data) const { data.MaxSpawnTimes = m_maxSpawnTimes; }

// Inactive is final: AdvanceState has no branch for it, and ResetWhenLaunched leaves it alone.
void PaintObjectBase::OnLevelComplete() { m_state = State::Inactive; }

// --- The look

Ref<Renderer> PaintObjectBase::Renderer() {
    if (!m_renderer) m_renderer = m_animator->Animator();
    return m_renderer;
}

void PaintObjectBase::UpdateMaterial(bool highlight) {
    Renderer()->SetMaterial(highlight ? SharedHintMaterial() : m_baseMaterial);
}

PaintObjectBase::Band PaintObjectBase::CurrentBand() const {
    auto& all = m_animations;
    // An endless spinner has to be caught first, as its -1 would otherwise fall through to the low
    // look. With the default thresholds, 3 or more left is full, 2 is half and 1 is low.
    if (m_maxSpawnTimes < 1 || SpawnsRemaining() >= m_fullStateThreshold)
        return {all.fullStill, all.fullHit, all.fullHitLoop, all.fullTrigger};
    if (SpawnsRemaining() >= m_halfStateThreshold)
        return {all.halfStill, all.halfHit, all.halfHitLoop, all.halfTrigger};
    return {all.lowStill, all.lowHit, all.lowHitLoop, all.lowTrigger};
}

void PaintObjectBase::UpdateVisuals() {
    m_animator->ClearStack();
    m_animator->SetAnimation(CurrentBand().still, 0, /*clearTracks=*/false);
}

// Plays the first animation and leaves the second on the stack to follow it. The stack is cleared
// beforehand so that nothing from an earlier hit is left waiting.
void PaintObjectBase::Play(const Animations::Animation& first, const Animations::Animation& afterwards) {
    m_animator->ClearStack();
    m_animator->PushAnimation(afterwards, 0, /*clearTracks=*/false);
    m_animator->SetAnimation(first, 0, /*clearTracks=*/false);
}

// --- Hits

void PaintObjectBase::OnMatchInNeighbor(const OnMatchInNeighborData&) {
    if (m_updateEnabled) AdvanceState();
}

void PaintObjectBase::OnBlast(const OnBlastData&) {
    AdvanceState();
    SetSelected(false);
}

void PaintObjectBase::AdvanceState() {
    // A spinner that is used up or being cleaned up is no longer targetable, so late hits end
    // here.
    if (!Targetable()) return;
    if (m_state == State::Undamaged) {
        m_state = State::Damaged;
        Play(CurrentBand().hit, CurrentBand().hitLoop);
    } else if (m_state == State::Damaged) {
        Activate();
    }
}

void PaintObjectBase::Activate() {
    m_state = State::Activated;
    // The band is read before the count goes up. With three activations in all, the first one
    // plays the full trigger, and the next hit shows the half look.
    Play(CurrentBand().trigger, CurrentBand().still);
    ++m_spawnCount;
    CreateFlyers(SPAWN_AMOUNT);
    // An endless spinner stays at -1 and so always leaves here.
    if (SpawnsRemaining() != 0) return;
    SetTargetable(false);
    m_animator->ClearStack();
    m_animator->SetAnimation(m_animations.removed, 0, /*clearTracks=*/false);
    StartRoutine(WaitToDie());
}

Splat PaintObjectBase::MakeSplat(int amount, int endParticleIndex) const {
    return {.startPosition = Owner()->Position(),
            .amount = amount,
            .duration = m_paintFlightDuration,
            .flightCurve = m_paintFlightCurve->CurrentValue(),
            .flyerTemplate = m_flyerTemplate,
            .endParticles = data::ListExt::At(m_indexEndParticles, endParticleIndex)};
}

// The returned action may run after the spinner is gone or the level is complete, so it checks for
// both before it makes the spinner ready for two new hits.
Action<> PaintObjectBase::ResetWhenLaunched() {
    return [self = Ref(this)] {
        if (self && self->m_state != State::Inactive) self->m_state = State::Undamaged;
    };
}

// --- The end

void PaintObjectBase::CleanUp() {
    // The level document sets the number of activations, and each flyer is made within one frame.
    constexpr int MOST_ACTIVATIONS_AT_ONCE = 20;
    // This makes a second call harmless, and also skips a spinner whose last activation is already
    // removing it.
    if (!Targetable()) return;
    SetTargetable(false);
    // An endless spinner fires nothing and is not removed, but it can no longer be hit.
    if (m_maxSpawnTimes < 1) return;
    // The remaining activations go off together. With 3 left that is 36 flyers, and with 50 left
    // the cap keeps it at 240.
    CreateFlyers(SPAWN_AMOUNT * std::min(SpawnsRemaining(), MOST_ACTIVATIONS_AT_ONCE));
    StartRoutine(WaitToDie());
}

Routine PaintObjectBase::WaitToDie() {
    // The collider goes at once, so the spinner stops blocking others during the second it stays
    // on screen.
    if (auto collider = Find<Collider>()) collider->SetEnabled(false);
    co_await Seconds(1);
    // Listeners such as chains are told while the object still exists.
    onDestroyed();
    Destroy(Owner());
}

LEVEL_DATA_KIND(PaintObjectBase, PaintObjectData, PaintObjectDatas, 13, 13, 14);

}  // namespace game::mechanics

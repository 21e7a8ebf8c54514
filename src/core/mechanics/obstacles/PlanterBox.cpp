/*
 * Drives the box's puppet from its health. Loading fills the health, and each effective hit plays
 * a transition and starts a routine that sets the matching idle loop. That routine waits for the
 * animator, so the look may follow the health some frames later.
 */
#include "core/mechanics/obstacles/PlanterBox.h"

#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"
#include "engine/render/Renderer.h"

namespace game::mechanics {
namespace {

using Animation = objects::SkeletalAnimator::Animation;

Animation IdleWith(int lives) {
    auto action = [](const char* name) { return objects::SkeletalAnimator::SubAnimation(name, /*loop=*/false, 0.5f); };
    if (lives == 3) return {"3hpIdle", /*loop=*/true, 1, {action("3hpIdle_Action1")}};
    if (lives == 2) return {"2hpIdle", /*loop=*/true, 1, {action("2hpIdle_Action1")}};
    // Any count other than 3 or 2 ends up here, 0 included.
    return {"1hpIdle1", /*loop=*/true, 1, {action("1hpIdle_Action1"), action("1hpIdle_Action2")}};
}

}  // namespace

void PlanterBox::Describe(Fields& f) {
    FragileBlock::Describe(f);
    f("m_animator", m_animator)("m_meshVisuals", m_meshVisuals);
}

Ref<Entity> PlanterBox::SeparableVisuals() { return m_animator->Owner(); }

void PlanterBox::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // The health is set before the base class loads, so its code already sees a full box.
    SetCurrentHealth(GetMaxHealth());
    FragileBlock::LevelDataLoaded(level);
}

void PlanterBox::TakeDamage(bool blast) {
    if (!LoseHealth(blast)) return;
    UpdateVisuals();
    // The health is read after the loss, so 2 means the box has just gone from three lives to two.
    m_animator->SetAnimation({CurrentHealth() == 2 ? "3hpTo2hp" : "2hpTo1hp"}, 0, /*clearTracks=*/true);
    EmitParticles(GetDestroyParticles());
    SetSelected(false);
}

void PlanterBox::UpdateVisuals() {
    // An inactive box starts no routine.
    if (IsActiveAndEnabled()) StartRoutine(DelayedUpdateVisuals());
}

Routine PlanterBox::DelayedUpdateVisuals() {
    while (!m_animator->HasInitialized()) co_await Frames(1);
    m_animator->ClearStack();
    m_animator->SetAnimation(IdleWith(CurrentHealth()), 0, /*clearTracks=*/false);
}

void PlanterBox::UpdateMaterial(bool highlight) {
    if (m_meshVisuals) m_meshVisuals->SetMaterial(highlight ? SharedHintMaterial() : m_baseMaterial);
}

COMPONENT(PlanterBox);

}  // namespace game::mechanics

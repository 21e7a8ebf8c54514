/*
 * Lets hits raise a destroyed event and play a hit animation while the object itself stays in the
 * level. The signals for the start and the completion of a goal collection keep a list of the
 * instances that still collect from it. When a completion leaves that list empty, the object turns
 * to its spent state, which ends hits and targeting. Enabling starts afresh and connects the
 * signals, and disabling cuts them, so the two must stay in step.
 */
#include "core/objects/elements/ImmortalDestroyable.h"

#include "core/objects/LevelObject.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"

namespace game::objects {

using contracts::GoalCollectionComplete;
using contracts::GoalCollectionStart;
using records::AudioGameplayTrigger;

void ImmortalDestroyable::Animations::Describe(Fields& f) {
    f("idle", idle)("hit1", hit1)("spent", spent)("spentIdle", spentIdle);
}

void ImmortalDestroyable::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_animator", m_animator)("m_animations", m_animations)("m_meshVisuals", m_meshVisuals);
}

void ImmortalDestroyable::OnEnabled() {
    Destroyable::OnEnabled();
    m_allCollected = false;
    m_goalCollectingLevelObjectInstances.clear();
    StartRoutine(DelayedUpdateVisuals());
    Signals::Connect<GoalCollectionStart>(this, &ImmortalDestroyable::OnGoalCollectionStart);
    Signals::Connect<GoalCollectionComplete>(this, &ImmortalDestroyable::OnGoalCollectionComplete);
}

void ImmortalDestroyable::OnDisabled() {
    Destroyable::OnDisabled();
    Signals::Disconnect<GoalCollectionStart>(this, &ImmortalDestroyable::OnGoalCollectionStart);
    Signals::Disconnect<GoalCollectionComplete>(this, &ImmortalDestroyable::OnGoalCollectionComplete);
}

Routine ImmortalDestroyable::DelayedUpdateVisuals() {
    while (!m_animator->HasInitialized()) co_await Frames(1);
    m_animator->ClearStack();
    m_animator->SetAnimation(m_animations.idle, 0, false);
}

Ref<Entity> ImmortalDestroyable::SeparableVisuals() { return m_animator->Owner(); }

Ref<game::Renderer> ImmortalDestroyable::Renderer() {
    // A renderer given through SetRenderer wins. After a null one, the next call takes the
    // animator's again.
    if (!m_meshVisuals) m_meshVisuals = m_animator->Animator();
    return m_meshVisuals;
}

void ImmortalDestroyable::CleanUp() { Destroy(Owner()); }

// --- each hit gives a goal item

std::string ImmortalDestroyable::TemplateGuid() const {
    auto placed = LevelObject();
    return placed ? placed->Data().TemplateGuid : "";
}

void ImmortalDestroyable::TakeDamage(bool) {
    if (m_allCollected) return;
    // If this event completes the last collection before it returns, the spent animation is
    // already playing. The flag is therefore read again below, as a hit would replace that
    // animation.
    if (m_callOnDestroyedEvent) RaiseDestroyedEvent(TemplateGuid(), /*cleanUp=*/false);
    if (!m_allCollected) PlayHit();  // The last one wanted needs no hit.
    SetSelected(false);
}

void ImmortalDestroyable::PlayHit() {
    EmitParticles(GetDestroyParticles());
    m_animator->ClearStack();
    m_animator->PushAnimation(m_animations.idle, 0, /*clearTracks=*/false);
    m_animator->SetAnimation(m_animations.hit1, 0, false);
    PostAudio(AudioGameplayTrigger::Damaged);
}

bool ImmortalDestroyable::AllowTargeting() { return !m_allCollected && Destroyable::AllowTargeting(); }

rules::CountResult ImmortalDestroyable::OnCount(const rules::ObjectScope& scope) {
    auto count = Destroyable::OnCount(scope);
    // One or more found becomes endless, while a count of zero is passed on as it is.
    return count.TotalFound() > 0 ? count.Infinite() : count;
}

// --- until all who collect from it are full

void ImmortalDestroyable::OnGoalCollectionStart(const GoalCollectionStart& start) {
    if (start.goalObjectGuid == TemplateGuid()) m_goalCollectingLevelObjectInstances.push_back(start.instanceId);
}

void ImmortalDestroyable::OnGoalCollectionComplete(const GoalCollectionComplete& complete) {
    if (complete.goalObjectGuid != TemplateGuid()) return;
    std::erase(m_goalCollectingLevelObjectInstances, complete.instanceId);
    // With collectors 4 and 7, the completion of 4 leaves 7 and stops here, and that of 7 goes on.
    // The exchange lets the change to spent run once until the object is enabled again.
    if (!m_goalCollectingLevelObjectInstances.empty() || std::exchange(m_allCollected, true)) return;
    SetTargetable(false);
    SetHighlightDisabled(true);
    m_animator->ClearStack();
    m_animator->PushAnimation(m_animations.spentIdle, 0, /*clearTracks=*/false);
    m_animator->SetAnimation(m_animations.spent, 0, false);
    PostAudio(AudioGameplayTrigger::Destroyed);
}

COMPONENT(ImmortalDestroyable);

}  // namespace game::objects

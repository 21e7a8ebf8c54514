/*
 * Drives puppets through their reveals: a transition played once, then a looping animation for the
 * revealed look. The single reveal and the tiered one share PlayInto for that step, and the tiered
 * one also waits for the transition to end and then for an optional popup to close. The trigger
 * stands apart: it plays one animation on request and then restarts the puppet.
 */
#include "events/ui/SkeletalReveals.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/Popup.h"
#include "framework/ui/widgets/SkeletalHelpers.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::events {

using runtime::Show;
using ui::SkeletalHelpers;

// Plays the transition once, and then loops the other animation.
static void PlayInto(const Ref<Puppet>& skeleton, const std::string& transition, const std::string& revealed,
                     const Action<>& onTransitionEnd = {}) {
    // Without a transition this runs at once, so onTransitionEnd may be called before PlayInto
    // returns. It captures copies because the animation can end long after the caller's strings
    // are gone.
    Action<> settle = [skeleton, revealed, onTransitionEnd] {
        SkeletalHelpers::SetAnimation(skeleton, revealed, /*loop=*/true);
        if (onTransitionEnd) onTransitionEnd();
    };
    transition.empty() ? settle() : SkeletalHelpers::SetAnimation(skeleton, transition, /*loop=*/false, settle);
}

// --- SkeletalReveal

void SkeletalReveal::Describe(Fields& f) {
    ImageReveal::Describe(f);
    STORED(m_skeleton, m_animationNameInitial, m_animationNameRevealed, m_animationNameTransition, m_transitionTime);
}

void SkeletalReveal::ResetInitial() {
    ImageReveal::ResetInitial();
    SkeletalHelpers::SetAnimation(m_skeleton, m_animationNameInitial, /*loop=*/true);
}

void SkeletalReveal::Reveal() {
    ImageReveal::Reveal();
    SkeletalHelpers::SetAnimation(m_skeleton, m_animationNameRevealed, /*loop=*/true);
}

// Reveal comes before PlayInto because it starts the revealed loop itself; in the other order it
// would replace the transition. The wait depends on m_transitionTime and not on the animation's
// length, so with 0 the routine ends while the transition may still be playing.
Routine SkeletalReveal::RevealSequence(std::string audioEvent) {
    PlaySound(audioEvent, /*delay=*/0);
    Reveal();
    Show(m_particle, true);
    PlayInto(m_skeleton, m_animationNameTransition, m_animationNameRevealed);
    if (m_transitionTime > 0) co_await Seconds(m_transitionTime);
}

// --- SkeletalTrigger

void SkeletalTrigger::Describe(Fields& f) {
    STORED(m_animator, m_animationName, m_audioName, m_hapticsDuration);
    f.Operation("TriggerAnimation", this, &SkeletalTrigger::TriggerAnimation);
}

void SkeletalTrigger::OnAwake() {
    if (!m_animator)
        LogError("SkeletalGraphic is null! For " + Owner()->Name() + ".");
    else if (m_animationName.empty())
        LogError("Animation name is null or empty! For " + Owner()->Name() + ".");
}

void SkeletalTrigger::TriggerAnimation() {
    if (!m_animator || m_animationName.empty()) return;
    // A repeated call while the animation runs is dropped whole, without a second sound or haptic
    // signal.
    if (auto current = m_animator->Current(); current && current->IsPlaying() && current->Name() == m_animationName)
        return;
    m_animator->Rest();
    m_animator->Set(m_animationName)->OnComplete(m_animator, &Puppet::Restart);
    if (!m_audioName.empty()) audio::Core::PostEvent(m_audioName);
    Signals::Send(contracts::HapticsSignals::SkeletalTriggered{m_hapticsDuration});
}

// --- MultiTierReveal

Routine MultiTierReveal::RevealTier(int) { co_await Frames(1); }

void MultiTierSkeletalReveal::TierData::Describe(Fields& f) {
    STORED(AnimationNameTransition, AnimationNameRevealed, AudioEventName, Particle, PopupEnd);
}

void MultiTierSkeletalReveal::Describe(Fields& f) {
    STORED(m_skeleton, m_animationNameInitial, m_tiers);
    f.Operation("DebugRevealSequence", this, &MultiTierSkeletalReveal::DebugRevealSequence);
}

void MultiTierSkeletalReveal::OnAwake() {
    for (auto& tier : m_tiers) Show(tier.Particle, false);
}

// A negative tier gives the initial look, and an index past the end changes nothing.
void MultiTierSkeletalReveal::InitToTier(int tier) {
    if (tier >= 0 && !HasTier(tier)) return;
    if (tier >= 0) Show(m_tiers[tier].Particle, false);
    SkeletalHelpers::SetAnimation(m_skeleton, tier < 0 ? m_animationNameInitial : m_tiers[tier].AnimationNameRevealed,
                                  /*loop=*/true);
}

Routine MultiTierSkeletalReveal::RevealTier(int tier) {
    if (!HasTier(tier)) co_return;
    // A copy, since the routine goes on using it after frames have passed.
    auto data = m_tiers[tier];
    // Switching it off first lets a particle that an earlier reveal left on start again.
    Show(data.Particle, false);
    Show(data.Particle, true);
    if (!data.AudioEventName.empty()) audio::Core::PostEvent(data.AudioEventName);
    // The flag is shared with the callback, which may fire after this routine has stopped waiting.
    // The loop below also ends when the puppet is gone or disabled, as its animation might then
    // never finish.
    auto isOver = New<bool>(false);
    PlayInto(m_skeleton, data.AnimationNameTransition, data.AnimationNameRevealed, [isOver] { *isOver = true; });
    while (!*isOver && m_skeleton && m_skeleton->IsActiveAndEnabled()) co_await Frames(1);

    auto popup = data.PopupEnd ? m_popupService->ShowFromBundle<ui::Popup>(data.PopupEnd) : nullptr;
    if (!popup) co_return;
    Time::SetScale(1);  // The player may have hurried the film on.
    while (popup && !popup->IsClosed()) co_await Frames(1);
}

void MultiTierSkeletalReveal::DebugRevealSequence(int tier) {
    // For tier 0 this passes -1, which is the initial look.
    InitToTier(tier - 1);
    StartRoutine(RevealTier(tier));
}

COMPONENT(SkeletalReveal);
COMPONENT(SkeletalTrigger);
COMPONENT(MultiTierReveal);
COMPONENT(MultiTierSkeletalReveal);

}  // namespace game::events

/*
 * While enabled, the handler hears the name of an animation its animator starts, looks for an
 * action that lists it, and posts the events of that action on its own object. The token kept from
 * OnEnabled is what ends the listening in OnDisabled.
 */
#include "core/objects/elements/SkeletalAnimationAudioHandler.h"

#include "audio/Core.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"
#include "framework/data/ListExt.h"

namespace game::objects {

void AnimationAudioAction::Describe(Fields& f) {
    f("Tracks", Tracks)("Events", Events)("Random", Random)("Delay", Delay)("Probability", Probability);
}

void SkeletalAnimationAudioHandler::Describe(Fields& f) {
    f("m_skeletalAnimations", m_skeletalAnimations)("m_animationAudioActions", m_animationAudioActions);
}

void SkeletalAnimationAudioHandler::OnEnabled() {
    if (m_skeletalAnimations)
        m_registeredAction = m_skeletalAnimations->RegisterListenerToOnAnimationStarted(
            {this, &SkeletalAnimationAudioHandler::OnAnimationStarted});
}

void SkeletalAnimationAudioHandler::OnAnimationStarted(const std::string& name) {
    auto& dice = SkeletalAnimator::Dice();
    // Only the first action that lists the name counts; a later one with the same track stays
    // silent even if this one loses its roll.
    auto action =
        std::ranges::find_if(m_animationAudioActions, [&](auto& a) { return std::ranges::count(a.Tracks, name) > 0; });
    // The roll comes last, so an animation without sounds uses up no random number. With
    // Probability 30 a roll of 29 passes and 30 does not.
    if (action == m_animationAudioActions.end() || action->Events.empty() || dice.Range(0, 100) >= action->Probability)
        return;
    auto events = action->Events;
    if (action->Random) events = {data::ListExt::At(events, dice.Range(0, static_cast<int>(events.size())))};
    for (auto& event : events) audio::Core::PostEvent(event, Owner(), action->Delay);
}

COMPONENT(SkeletalAnimationAudioHandler);

}  // namespace game::objects

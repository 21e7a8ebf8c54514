/*
 * Offers one operation by name to an object's clips and buttons; it posts the audio event given as
 * text, and an empty text posts nothing.
 */
#include "shared/sound/AnimationEventAudioHandler.h"

#include "audio/Core.h"
#include "engine/core/Game.h"

namespace game::sound {

void AnimationEventAudioHandler::Describe(Fields& f) {
    SceneBehaviour::Describe(f);
    f.Operation("AnimationEventTrigger", this, &AnimationEventAudioHandler::AnimationEventTrigger);
}

void AnimationEventAudioHandler::AnimationEventTrigger(const std::string& animationEvent) {
    if (!animationEvent.empty()) audio::Core::PostEvent(animationEvent);
}

COMPONENT(AnimationEventAudioHandler);

}  // namespace game::sound

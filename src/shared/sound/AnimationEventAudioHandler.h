// AnimationEventAudioHandler: lets the clips and buttons of an object post audio events by name.
//   "AnimationEventAudioHandler.AnimationEventTrigger(ui/ui_select)"
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::sound {

class AnimationEventAudioHandler : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void AnimationEventTrigger(const std::string& animationEvent);
};

}  // namespace game::sound

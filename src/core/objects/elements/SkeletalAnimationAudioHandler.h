// SkeletalAnimationAudioHandler posts sounds when an animator starts chosen animations.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace game::objects {

class SkeletalAnimator;

struct AnimationAudioAction {
    std::vector<std::string> Tracks, Events;
    bool Random = false;  // One of the events is posted instead of all.
    float Delay = 0;
    int Probability = 100;  // This is in percent.

    void Describe(Fields& f);
};

class SkeletalAnimationAudioHandler : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;

    void OnDisabled() override { m_registeredAction.Dispose(); }

private:
    void OnAnimationStarted(const std::string& name);

    Ref<SkeletalAnimator> m_skeletalAnimations;
    std::vector<AnimationAudioAction> m_animationAudioActions;
    Token m_registeredAction;
};

}  // namespace game::objects

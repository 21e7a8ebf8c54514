// Fades a list of images and labels in or out together.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::ui {

class FadeAnimator : public Component {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

    // With keepDisabledIfHidden, an inactive graphic stays inactive and gets the final alpha at once.
    Task<> AnimateRevealAsync(bool show, bool keepDisabledIfHidden = false);

    Task<> ShowAnimationAsync(bool keepDisabledIfHidden = false) {
        return AnimateRevealAsync(/*show=*/true, keepDisabledIfHidden);
    }

    Task<> HideAnimationAsync(bool keepDisabledIfHidden = false) {
        return AnimateRevealAsync(/*show=*/false, keepDisabledIfHidden);
    }

    void SetMaskableAlphaTo(float alpha);

private:
    std::vector<Ref<Renderer>> m_maskableGraphic;
    std::vector<Ref<Entity>> m_groups;  // Each has a CanvasGroup, which also fades what is added to the object later.
    float m_duration = 0.5f;
    Ref<TweenSequence> m_sequence;
};

}  // namespace game::ui

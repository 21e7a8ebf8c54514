// Small animators of event screens: the fill of a bar without tiers, and the doubler's timer.
#pragma once
#include "events/ui/MilestoneProgressionBar.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events {

// Fills a bar from the value that the player saw last to the current one. The model's TiersCap is the full bar.
class EndlessBarProgressionAnimator : public ui::BaseAnimator, public IMilestoneAnimator {
public:
    void Describe(Fields& f) override;

    Task<> AnimateAsync(Ref<MilestoneProgressionBarModel> model, ValueCallback onValueChanged,
                        TierCallback onTierChanged, CancelToken ct) override;
    Task<> AnimateSingle(float currentProgressPercentage, float targetProgressPercentage, CancelToken ct);
    void SetValue(float value);
    void TestAnimate();  // Plays m_progressionBarAnimatorData, so that a designer can try the bar.

private:
    float FillFor(float progress, float cap) const;
    void Show(float fill);

    Ref<Image> m_progressionFill;
    Ref<Slider> m_progressionFillSlider;
    Ref<Entity> m_rectTransform;
    float m_topPadding = 0, m_bottomPadding = 0;
    ProgressionBarAnimatorData m_progressionBarAnimatorData;
    float m_totalAnimationTime = 1500;  // The milliseconds of a fill to the full bar.
    ValueCallback m_onValueChanged;
};

class DoublerTimerAnimation : public ui::BaseAnimator {
public:
    void Describe(Fields& f) override;

    void AnimateShow();
    void ShowInstant();
    void HideInstant();
    void AnimateHide(Action<> onComplete = {});

private:
    void RestartParticles();

    Ref<Entity> m_doublerTimer, m_particleEffects;
};

}  // namespace game::events

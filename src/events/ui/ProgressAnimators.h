// Small animators of event screens: the fill of a bar, with tiers or without, and the doubler's timer.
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

// Fills a bar tier by tier: from the value that the player saw last, through each tier, to the current one.
class TierBarProgressAnimator : public ui::BaseAnimator, public IMilestoneAnimator {
public:
    void Describe(Fields& f) override;

    Task<> AnimateAsync(Ref<MilestoneProgressionBarModel> model, ValueCallback onValueChanged,
                        TierCallback onTierChanged, CancelToken ct) override;

protected:
    // Called when the bar is full. The base begins the next tier, unless the cap is reached. The index counts from the
    // start of the animation.
    virtual Task<> CompleteTier(int index, float nextMaxValue, CancelToken ct);
    virtual void ShowProgress(float value, float maxValue);
    void BeginTier(int index, float maxValue);
    void FillAmount(float amount);

    float TiersCap() const { return m_tiersCap; }

    int StartTier() const { return m_startTier; }

    static float FillOf(float value, float maxValue) { return maxValue > 0 ? Clamp01(value / maxValue) : 1; }

    Ref<Image> m_progressionFill;

private:
    Task<> AnimateSingle(float targetValue, float maxValue, CancelToken ct);

    Ref<Slider> m_progressionFillSlider;
    float m_preAnimationDelaySec = 0;   // Only whole seconds count.
    float m_totalAnimationTime = 1500;  // The milliseconds of a whole tier.

    ValueCallback m_onValueChanged;
    TierCallback m_onTierChanged;
    float m_currentProgress = 0, m_tiersCap = 0;
    int m_startTier = 0;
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

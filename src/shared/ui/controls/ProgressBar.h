// A bar with a label. Its model turns scores into fills from 0 to 1. Its template is ui/kit/Bar.
#pragma once
#include "engine/Forward.h"
#include "framework/ui/controls/ControlBase.h"

namespace game::ui {

class IProgressBarCalculator {
public:
    virtual ~IProgressBarCalculator() = default;
    virtual float CalculateFillAmount(int currentScore) = 0;
};

class ProgressBar : public ModelControlBase<IProgressBarCalculator> {
public:
    void Describe(Fields& f) override;

    float FillAmount() const;
    void SetFillAmount(float amount);
    void CalculateAndSetFillAmount(int score);
    void SetProgressText(const std::string& text);
    void ShowCount(int count, int total);  // As a fill, and as a text such as "3/9".

    // A cancelled animation leaves the fill where it is. A new animation ends the one that is running.
    Task<> AnimateFillAsync(float startFill, float endFill, CancelToken ct = {}, float speedMultiplier = 1);
    Task<> CalculateAndAnimateFillAsync(int fromScore, int toScore, CancelToken ct = {});

    // Returns the world position of the fill's leading edge.
    Vec2 GetFillEndPosition() const;

    // Reports each fill that is set, before it is clamped.
    Actions<float>& OnFillUpdated() { return m_onFillUpdated; }

protected:
    void OnModelUpdate(const Ref<IProgressBarCalculator>&) override {}

private:
    float m_animationSpeed = 0.5f;  // The unit is whole bars per second.
    Ref<Image> m_progressFill;
    Ref<RichText> m_progressText;
    Ref<Tween> m_fillTween;
    Actions<float> m_onFillUpdated;
};

}  // namespace game::ui

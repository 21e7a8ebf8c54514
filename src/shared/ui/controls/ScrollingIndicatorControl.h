// A row of bars that fill one after another, one for each page of a story. The kit has it as ui/kit/PageIndicator.
#pragma once
#include "engine/Forward.h"
#include "framework/signals/Reactive.h"
#include "framework/ui/controls/ControlBase.h"

namespace game::ui {

class ScrollingIndicatorModel {
public:
    ScrollingIndicatorModel(int indicatorCount, float scrollDurationMs, int currentIndicatorIndex)
        : IndicatorCount(indicatorCount),
          CurrentIndicatorIndex(currentIndicatorIndex),
          ScrollDurationMs(scrollDurationMs) {}

    void Skip() const { m_skip.Invoke(); }

    void SkipStep() const { m_stepSkip.Invoke(); }

    void ScrollToIndicator(int indicatorIndex) const { m_scrollTo.Invoke(indicatorIndex); }

    auto OnSkipRequestedEvent() const { return m_skip.AsObservable(); }

    auto OnStepSkipRequestedEvent() const { return m_stepSkip.AsObservable(); }

    auto OnScrollToIndicatorRequestedEvent() const { return m_scrollTo.AsObservable(); }

    int IndicatorCount, CurrentIndicatorIndex;
    float ScrollDurationMs;  // This is how long one bar takes to fill.

private:
    signals::ReactiveActionEvent<> m_skip, m_stepSkip;
    signals::ReactiveActionEvent<int> m_scrollTo;
};

class ScrollingIndicatorControl : public ModelControlBase<ScrollingIndicatorModel> {
public:
    void Describe(Fields& f) override;

    // The fill is the image on the indicator's first child.
    static void SetIndicatorFillAmount(const Ref<Entity>& indicator, float fillAmount);

protected:
    void OnModelUpdate(const Ref<ScrollingIndicatorModel>& model) override;

private:
    void CreateIndicators(int count);
    void StartAnimation(int startIndex);
    void FillUpTo(int index);
    void ScrollToIndicator(int newIndex);
    void SkipAnimation();
    void SkipCurrentIndicator();

    Ref<Entity> m_indicatorContainer, m_indicatorItem;
    std::vector<Ref<Entity>> m_indicators;
    Ref<TweenSequence> m_sequence;
    int m_fillingIndex = 0;
};

}  // namespace game::ui

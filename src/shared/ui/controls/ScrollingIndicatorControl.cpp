#include "shared/ui/controls/ScrollingIndicatorControl.h"

#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"

namespace game::ui {

void ScrollingIndicatorControl::Describe(Fields& f) {
    f("m_indicatorContainer", m_indicatorContainer)("m_indicatorItem", m_indicatorItem);
}

void ScrollingIndicatorControl::SetIndicatorFillAmount(const Ref<Entity>& indicator, float fillAmount) {
    if (!indicator || indicator->ChildCount() == 0) return;
    if (auto fill = indicator->Child(0)->Find<Image>()) fill->SetFillAmount(fillAmount);
}

void ScrollingIndicatorControl::OnModelUpdate(const Ref<ScrollingIndicatorModel>& model) {
    using Self = ScrollingIndicatorControl;
    CreateIndicators(model->IndicatorCount);
    StartAnimation(std::max(0, model->CurrentIndicatorIndex));
    OnModelDisposables.Add(model->OnSkipRequestedEvent()->Subscribe({this, &Self::SkipAnimation}));
    OnModelDisposables.Add(model->OnStepSkipRequestedEvent()->Subscribe({this, &Self::SkipCurrentIndicator}));
    OnModelDisposables.Add(model->OnScrollToIndicatorRequestedEvent()->Subscribe({this, &Self::ScrollToIndicator}));
}

void ScrollingIndicatorControl::CreateIndicators(int count) {
    for (auto& old : std::exchange(m_indicators, {})) DestroyNow(old);
    for (int i = 0; i < count; ++i) {
        auto& indicator = m_indicators.emplace_back(Instantiate(m_indicatorItem, m_indicatorContainer));
        SetIndicatorFillAmount(indicator, 0);
        indicator->SetActive(true);
    }
}

void ScrollingIndicatorControl::StartAnimation(int startIndex) {
    if (m_sequence) m_sequence->Kill();
    m_sequence = TweenSequence::Make(Owner());
    m_fillingIndex = startIndex;
    for (int i = startIndex; i < std::ssize(m_indicators); ++i) {
        auto fill = [indicator = m_indicators[static_cast<std::size_t>(i)]](float amount) {
            SetIndicatorFillAmount(indicator, amount);
        };
        m_sequence->Append(TweenFloat(0, 1, Model()->ScrollDurationMs / 1000, fill)->SetEase(Ease::Linear));
        m_sequence->AppendCall([this, i] { m_fillingIndex = i + 1; });
    }
}

// Fills the bars before the index, empties the others, and goes on from there.
void ScrollingIndicatorControl::FillUpTo(int index) {
    for (int i = 0; auto& indicator : m_indicators) SetIndicatorFillAmount(indicator, i++ < index ? 1 : 0);
    StartAnimation(index);
}

void ScrollingIndicatorControl::ScrollToIndicator(int newIndex) {
    if (newIndex >= 0 && newIndex < std::ssize(m_indicators)) FillUpTo(newIndex);
}

void ScrollingIndicatorControl::SkipAnimation() { FillUpTo(static_cast<int>(m_indicators.size())); }

void ScrollingIndicatorControl::SkipCurrentIndicator() { FillUpTo(m_fillingIndex + 1); }

COMPONENT(ScrollingIndicatorControl);

}  // namespace game::ui

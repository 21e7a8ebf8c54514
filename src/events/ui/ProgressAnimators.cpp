#include "events/ui/ProgressAnimators.h"

#include "audio/Core.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"

namespace game::events {

namespace {

constexpr float TIMER_POP_SECONDS = 0.15f;

// The endless animator reads nothing of a model but its data and its delay.
class TrialBarModel : public MilestoneProgressionBarModel {
public:
    explicit TrialBarModel(const events::ProgressionBarAnimatorData& data)
        : MilestoneProgressionBarModel(data, {}, /*animated=*/true, {}, /*preAnimationDelaySec=*/3) {}

    int GetFinalTierToShow() override { return 0; }

    int GetInitialTierToShow() override { return 0; }

    int GetTierMaxProgress() override { return static_cast<int>(ProgressionBarAnimatorData.TiersCap); }

    std::string GetText(int, int) override { return ""; }
};

}  // namespace

void EndlessBarProgressionAnimator::Describe(Fields& f) {
    f("m_progressionFill", m_progressionFill)("m_progressionFillSlider", m_progressionFillSlider);
    f("m_rectTransform", m_rectTransform)("m_topPadding", m_topPadding)("m_bottomPadding", m_bottomPadding);
    f("m_progressionBarAnimatorData", m_progressionBarAnimatorData)("m_totalAnimationTime", m_totalAnimationTime);
    f.Operation("TestAnimate", this, &EndlessBarProgressionAnimator::TestAnimate);
}

float EndlessBarProgressionAnimator::FillFor(float progress, float cap) const {
    if (cap <= 0) return 0;
    float height = m_rectTransform ? m_rectTransform->Rect().Local().Size().y : 0;
    float usable = height > 0 ? (height - m_topPadding - m_bottomPadding) / height : 1;
    return Clamp01(usable * progress / cap);
}

Task<> EndlessBarProgressionAnimator::AnimateAsync(Ref<MilestoneProgressionBarModel> model,
                                                   ValueCallback onValueChanged, TierCallback, CancelToken ct) {
    m_onValueChanged = onValueChanged;
    auto linked = CancelSource::Linked({ct, DestroyToken()});
    const auto& data = model->ProgressionBarAnimatorData;
    float start = FillFor(data.InitialProgress, data.TiersCap), target = FillFor(data.ProgressTo, data.TiersCap);
    Show(start);
    co_await Delay(model->PreAnimationDelaySec, linked.Token());
    model->OnAnimationStartedEvent.Invoke();
    co_await AnimateSingle(start, target, linked.Token());
}

Task<> EndlessBarProgressionAnimator::AnimateSingle(float currentProgressPercentage, float targetProgressPercentage,
                                                    CancelToken ct) {
    // The time follows the higher fill, not the distance, so that a small step near the top is still seen.
    float seconds = m_totalAnimationTime / 1000 * std::max(currentProgressPercentage, targetProgressPercentage);
    auto sequence = GetSequence();
    sequence->Append(TweenFloat(currentProgressPercentage, targetProgressPercentage, seconds, [this, ct](float fill) {
        if (!ct.IsCancelled()) Show(fill);
    }));
    co_await Delay(seconds, ct);
    sequence->Complete();  // The wait may end a frame before the tween does.
}

void EndlessBarProgressionAnimator::Show(float fill) {
    SetValue(fill);
    if (m_onValueChanged) m_onValueChanged(fill, 1);
}

void EndlessBarProgressionAnimator::SetValue(float value) {
    if (m_progressionFill) m_progressionFill->SetFillAmount(Clamp01(value));
    if (m_progressionFillSlider) m_progressionFillSlider->SetValue(Clamp01(value));
}

void EndlessBarProgressionAnimator::TestAnimate() {
    AnimateAsync(New<TrialBarModel>(m_progressionBarAnimatorData), {}, {}, {}).Forget();
}

// --- A bar with tiers

void TierBarProgressAnimator::Describe(Fields& f) {
    f("m_progressionFill", m_progressionFill)("m_progressionFillSlider", m_progressionFillSlider);
    f("m_preAnimationDelaySec", m_preAnimationDelaySec)("m_totalAnimationTime", m_totalAnimationTime);
}

Task<> TierBarProgressAnimator::AnimateAsync(Ref<MilestoneProgressionBarModel> model, ValueCallback onValueChanged,
                                             TierCallback onTierChanged, CancelToken ct) {
    if (!model) co_return;
    auto linked = CancelSource::Linked({ct, DestroyToken()});
    auto data = model->ProgressionBarAnimatorData;
    auto& prices = data.TierPricesToAnimate;
    m_onValueChanged = onValueChanged;
    m_onTierChanged = onTierChanged;
    m_tiersCap = data.TiersCap;
    m_startTier = data.StartTier;
    m_currentProgress = data.InitialProgress;
    if (prices.empty()) co_return;

    m_onValueChanged(m_currentProgress, prices.front());
    m_onTierChanged(m_startTier);
    FillAmount(m_currentProgress / std::max(prices.front(), 1.0f));
    co_await Delay(std::trunc(m_preAnimationDelaySec), linked.Token());
    model->OnAnimationStartedEvent.Invoke();

    for (std::size_t i = 0; i < prices.size(); ++i) {
        co_await AnimateSingle(i + 1 == prices.size() ? data.ProgressTo : prices[i], prices[i], linked.Token());
        auto next = std::min(i + 1, prices.size() - 1);
        if (m_currentProgress >= prices[i]) co_await CompleteTier(static_cast<int>(i), prices[next], linked.Token());
    }
}

Task<> TierBarProgressAnimator::AnimateSingle(float targetValue, float maxValue, CancelToken ct) {
    audio::Core::PostEvent("ui/ui_event_progressbar_advance");
    float share = m_currentProgress > targetValue || maxValue == 0 ? 1 : targetValue / maxValue;
    float seconds = share * m_totalAnimationTime / 1000;
    auto sequence = GetSequence();
    sequence->Append(TweenFloat(m_currentProgress, targetValue, seconds, [this, maxValue, ct](float value) {
        if (!ct.IsCancelled()) ShowProgress(value, maxValue);
    }));
    co_await Delay(seconds, ct);
    sequence->Kill();
    // The tween may be a frame behind, or was killed with a hidden bar. A tier that ended short would pay nothing.
    ShowProgress(targetValue, maxValue);
}

Task<> TierBarProgressAnimator::CompleteTier(int index, float nextMaxValue, CancelToken) {
    if (m_tiersCap >= static_cast<float>(index + 1)) BeginTier(index + 1, nextMaxValue);
    co_return;
}

void TierBarProgressAnimator::BeginTier(int index, float maxValue) {
    m_currentProgress = 0;
    FillAmount(0);
    m_onTierChanged(m_startTier + index);
    m_onValueChanged(0, maxValue);
}

void TierBarProgressAnimator::ShowProgress(float value, float maxValue) {
    FillAmount(FillOf(value, maxValue));
    m_currentProgress = value;
    m_onValueChanged(value, maxValue);
}

void TierBarProgressAnimator::FillAmount(float amount) {
    if (m_progressionFillSlider)
        m_progressionFillSlider->SetValue(amount);
    else if (m_progressionFill)
        m_progressionFill->SetFillAmount(amount);
}

void DoublerTimerAnimation::Describe(Fields& f) {
    f("m_doublerTimer", m_doublerTimer)("m_particleEffects", m_particleEffects);
}

void DoublerTimerAnimation::RestartParticles() {
    m_particleEffects->SetActive(false);
    m_particleEffects->SetActive(true);
}

void DoublerTimerAnimation::AnimateShow() {
    RestartParticles();
    m_doublerTimer->SetActive(true);
    GetSequence()->Append(ScaleTo(m_doublerTimer, 1, TIMER_POP_SECONDS)->SetFrom({0, 0})->SetEase(Ease::InOutCubic));
}

void DoublerTimerAnimation::ShowInstant() {
    m_doublerTimer->SetActive(true);
    m_doublerTimer->SetLocalScale(1);
}

void DoublerTimerAnimation::HideInstant() { m_doublerTimer->SetActive(false); }

void DoublerTimerAnimation::AnimateHide(Action<> onComplete) {
    RestartParticles();
    ShowInstant();
    GetSequence()
        ->Append(ScaleTo(m_doublerTimer, 0, TIMER_POP_SECONDS)->SetEase(Ease::InOutCubic))
        ->AppendWait(1)
        ->AppendCall([this, onComplete] {
            HideInstant();
            if (onComplete) onComplete();
        });
}

COMPONENT(EndlessBarProgressionAnimator);
COMPONENT(TierBarProgressAnimator);
COMPONENT(DoublerTimerAnimation);

}  // namespace game::events

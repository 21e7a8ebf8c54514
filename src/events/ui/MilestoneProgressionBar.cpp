#include "events/ui/MilestoneProgressionBar.h"

#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Slider.h"
#include "events/ui/SeasonPassItemReward.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events {

void ProgressionBarAnimatorData::Describe(Fields& f) {
    f("TierPricesToAnimate", TierPricesToAnimate)("InitialProgress", InitialProgress)("StartTier", StartTier);
    f("TiersCap", TiersCap)("ProgressTo", ProgressTo);
}

MilestoneProgressionBarModel::MilestoneProgressionBarModel(events::ProgressionBarAnimatorData data,
                                                           Reward previousReward, bool animated,
                                                           RewardOfTier rewardFactory, float preAnimationDelaySec)
    : ProgressionBarAnimatorData(std::move(data)),
      Animated(animated),
      PreviousReward(std::move(previousReward)),
      RewardFactory(std::move(rewardFactory)),
      PreAnimationDelaySec(preAnimationDelaySec) {}

std::string MilestoneProgressionBarModel::GetCompletedText() {
    return ui::Localizer::Localize(ProgressBarCompletedLocalizationKey);
}

void MilestoneProgressionBarControl::Describe(Fields& f) {
    f("m_progressionFill", m_progressionFill)("m_progressionFillSlider", m_progressionFillSlider);
    f("m_leftReward", m_leftReward)("m_nextReward", m_nextReward)("m_amountText", m_amountText);
    f("m_animator", m_animator)("m_newRewardEffect", m_newRewardEffect)("m_nextRewardText", m_nextRewardText);
    f("m_paddingLayoutReference", m_paddingLayoutReference);
}

void MilestoneProgressionBarControl::OnDestroyed() {
    ModelControlBase::OnDestroyed();
    m_resetSubscriptions.Dispose();
    if (Model()) Model()->OnControlDestroy();
}

void MilestoneProgressionBarControl::OnModelUpdate(const Ref<MilestoneProgressionBarModel>& model) {
    if (!IsEnabled()) return;
    if (m_leftReward) SetupRewardSlot(m_leftReward, model->PreviousReward);
    OnTierChanged(model->GetInitialTierToShow());

    Weak<MilestoneProgressionBarModel> weak = model;
    m_resetSubscriptions.Clear();
    m_resetSubscriptions.Add(m_userData->OnBeforeResetObservable()->Subscribe([weak] {
        if (auto shown = weak.Lock()) shown->OnReset();
    }));

    if (model->Animated && m_animator)
        SetupAnimatorAsync([model] { model->OnAnimationFinished(); }).Forget();
    else if (!IsAnimating)
        ShowFinalState(*model);
}

void MilestoneProgressionBarControl::ShowFinalState(MilestoneProgressionBarModel& model) {
    float progress = model.ProgressionBarAnimatorData.ProgressTo;
    auto maximum = static_cast<float>(model.GetTierMaxProgress());
    FillAmount(maximum > 0 ? progress / maximum : 0);
    model.OnAnimationFinishedEvent.Invoke(false);
    OnTierChanged(model.GetFinalTierToShow());
    UpdateText(progress, maximum);
}

IMilestoneAnimator::ValueCallback MilestoneProgressionBarControl::CreateValueChangedCallback() {
    return {this, &MilestoneProgressionBarControl::UpdateText};
}

Task<bool> MilestoneProgressionBarControl::RunAnimatorAsync(Ref<IMilestoneAnimator> animator, CancelToken ct) {
    auto animation = animator->AnimateAsync(Model(), CreateValueChangedCallback(),
                                            {this, &MilestoneProgressionBarControl::OnTierChanged}, ct);
    co_await Logged(animation);
    co_return animation.Status() != TaskStatus::Failed;
}

Task<> MilestoneProgressionBarControl::SetupAnimatorAsync(Action<> onFinished) {
    auto model = Model();
    auto linked = CancelSource::Linked({m_cts.Token(), DestroyToken()});
    IsAnimating = true;

    bool failed = false;
    if (auto animator = m_animator.As<IMilestoneAnimator>()) {
        failed = !co_await RunAnimatorAsync(animator, linked.Token());
        // A failure still ends the showing, so that screens that wait for the bar go on.
        if (failed) onFinished();
        model->OnAnimationFinishedEvent.Invoke(true);
    }
    if (!failed && !linked.IsCancelled()) {
        model->OnAnimationFinishedEvent.Invoke(false);
        onFinished();
    }
    IsAnimating = false;
}

void MilestoneProgressionBarControl::OnTierChanged(int tier) {
    auto model = Model();
    if (!model->RewardFactory) return;
    auto reward = model->RewardFactory(tier);
    if (!reward) {
        if (m_nextReward) m_nextReward->Owner()->SetActive(false);
        return OnCapReached();
    }
    if (model->Animated && tier > model->GetInitialTierToShow()) PlayParticle();
    if (m_nextReward) SetupRewardSlot(m_nextReward, reward);
}

void MilestoneProgressionBarControl::SetupRewardSlot(const Ref<SeasonPassItemReward>& slot,
                                                     const MilestoneProgressionBarModel::Reward& reward) {
    bool shown = reward && m_rewardManager->GetConvertedItem(*reward);
    slot->Owner()->SetActive(shown);
    if (shown) slot->SetupItemReward(*reward, *m_badgeSpriteMapping, *m_spriteMapping, *m_rewardManager);
}

void MilestoneProgressionBarControl::UpdateText(float current, float total) {
    if (m_capReached || !m_amountText) return;
    m_amountText->SetText(Model()->GetText(static_cast<int>(current), static_cast<int>(total)));
}

void MilestoneProgressionBarControl::FillAmount(float amount) {
    if (m_progressionFillSlider) {
        float most = m_progressionFillSlider->Most();
        if (m_paddingLayoutReference && most > 0) amount = std::clamp(amount / most, 0.0f, most);
        m_progressionFillSlider->SetValue(amount);
    } else if (m_progressionFill) {
        m_progressionFill->SetFillAmount(amount);
    }
}

void MilestoneProgressionBarControl::PlayParticle() {
    if (!m_newRewardEffect) return;
    m_newRewardEffect->SetActive(false);
    m_newRewardEffect->SetActive(true);
}

void MilestoneProgressionBarControl::OnCapReached() {
    StopAnimation();
    m_capReached = true;
    FillAmount(1);
    auto text = Model()->GetCompletedText();
    if (m_amountText) m_amountText->SetText(text);
    if (m_nextRewardText) m_nextRewardText->SetText(text);
}

void MilestoneProgressionBarControl::StopAnimation() {
    if (m_animator) {
        m_animator->CompleteAllSequences();
        m_animator->KillAllSequences();
    }
    m_resetSubscriptions.Clear();
    std::exchange(m_cts, {}).Cancel();
}

COMPONENT(MilestoneProgressionBarControl);

}  // namespace game::events

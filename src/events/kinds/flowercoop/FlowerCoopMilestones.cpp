#include "events/kinds/flowercoop/FlowerCoopMilestones.h"

#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "events/kinds/flowercoop/FlowerCoopAudio.h"
#include "events/kinds/flowercoop/FlowerCoopEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ItemViews.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::events::flowercoop {

// --- The bars

void BaseFlowerCoopMilestoneBar::Describe(Fields& f) { STORED(m_playerFillBar, m_friendFillBar); }

float BaseFlowerCoopMilestoneBar::CalculateFillAmount(const std::vector<SinglePlayerEventReward>& rewards,
                                                      int totalScore, float endBarOffset) {
    int from = 0, reached = 0;
    auto share = 1 / static_cast<float>(rewards.size());
    for (auto& reward : rewards) {
        if (totalScore < reward.price) {
            float part = static_cast<float>(totalScore - from) / static_cast<float>(reward.price - from);
            return std::min((static_cast<float>(reached) + part) * share, 1 - endBarOffset);
        }
        from = reward.price;
        ++reached;
    }
    return 1;
}

BaseFlowerCoopMilestoneBar::Fill BaseFlowerCoopMilestoneBar::FillOf(const FlowerCoopEvent& ev, int slotIndex,
                                                                    const FlowerSlot& slot) {
    int total = slot.GetTotalScore();
    float both = CalculateFillAmount(ev.milestoneRewards.at(slotIndex), total);
    return {both, total > 0 ? both * static_cast<float>(slot.partner.score) / static_cast<float>(total) : 0};
}

void BaseFlowerCoopMilestoneBar::Show(Fill fill) {
    m_shown = fill;
    m_playerFillBar->SetFillAmount(fill.both);
    m_friendFillBar->SetFillAmount(fill.partner);
}

void BaseFlowerCoopMilestoneBar::Setup(const FlowerCoopEvent& ev, int slotIndex) {
    Show(FillOf(ev, slotIndex, m_flowerCoopEventManager->GetLastSeenFlowerSlot(ev, slotIndex).value_or(FlowerSlot())));
}

void FlowerCoopMilestoneBar::Describe(Fields& f) {
    BaseFlowerCoopMilestoneBar::Describe(f);
    STORED(m_milestoneItems, m_fillAnimationDuration);
}

void FlowerCoopMilestoneBar::Setup(const FlowerCoopEvent& ev, int slotIndex) {
    BaseFlowerCoopMilestoneBar::Setup(ev, slotIndex);
    RefreshUI(ev, slotIndex);
}

void FlowerCoopMilestoneBar::RefreshUI(const FlowerCoopEvent& ev, int slotIndex) {
    if (m_filling) m_filling->Kill();
    auto from = m_shown, to = FillOf(ev, slotIndex, ev.slots.at(slotIndex));
    m_filling = TweenFloat(
        0, 1, m_fillAnimationDuration,
        [=, this](float passed) { Show({Lerp(from.both, to.both, passed), Lerp(from.partner, to.partner, passed)}); },
        Owner());
    for (int index = 0; index < std::ssize(m_milestoneItems); ++index)
        m_milestoneItems[index]->Refresh(ev, slotIndex, index);
}

// --- One reward

void FlowerCoopMilestoneReward::Describe(Fields& f) {
    STORED(m_chest, m_check, m_inventoryItem, m_toolTipTemplate, m_milestoneTooltipKey, m_tooltipAutoCloseTime);
    f.Operation("OnTap", this, &FlowerCoopMilestoneReward::OnTap);
}

void FlowerCoopMilestoneReward::Refresh(const FlowerCoopEvent& ev, int slotIndex, int rewardIndex) {
    auto& reward = ev.milestoneRewards.at(slotIndex).at(rewardIndex);
    auto& slot = ev.slots.at(slotIndex);
    m_items = reward.items;
    m_scoreMissing = reward.price - slot.GetTotalScore();
    m_friendName = slot.partner.name;
    // An answer that has crossed the claim on its way does not know of it yet.
    bool wasShown = m_flowerCoopEventManager->IsMilestoneRewardShownAsClaimed(ev, slotIndex, rewardIndex);
    m_state = m_scoreMissing > 0 ? State::Locked : reward.Claimed() || wasShown ? State::Claimed : State::Reached;

    m_check->SetActive(m_state == State::Claimed);
    m_chest->SetActive(m_items.size() > 1);
    m_inventoryItem->Owner()->SetActive(m_items.size() == 1);
    if (m_items.size() == 1) m_inventoryItem->Setup(m_items.front());
    if (m_state != State::Claimed || wasShown) return;
    AnimateRewardsAsync().Forget();
    FlowerCoopAudioStatics::OnMilestoneUnlocked(rewardIndex);
    m_flowerCoopEventManager->SetMilestoneRewardShown(ev, slotIndex, rewardIndex).Forget();
}

Task<> FlowerCoopMilestoneReward::AnimateRewardsAsync() {
    PunchScale(Owner(), {0.3f, 0.3f}, /*duration=*/0.6f, /*swings=*/3);
    for (auto& item : std::vector(m_items)) {
        auto view = Instantiate(m_inventoryItem, Owner(), m_diContainer);
        view->Owner()->SetActive(true);
        view->Setup(item);
        auto claim = view->Find<ClipPlayer>();
        claim->Play("Claim");
        CallAfter(claim->Length("Claim"), [view] { Destroy(view->Owner()); }, view->Owner());
        co_await Delay(0.5f, DestroyToken());
    }
}

void FlowerCoopMilestoneReward::OnTap() {
    constexpr const char* CONTEXT = "FlowerCoopMilestone";
    if (m_state == State::Reached) return;  // It is on its way to the player.
    auto above = Owner()->ToWorld({0, 60});
    auto text =
        ui::Localizer::Localize(m_milestoneTooltipKey, {{"score", m_scoreMissing}, {"friendName", m_friendName}});
    if (m_items.size() > 1 || m_state == State::Claimed) {
        auto tooltip = ui::PopupHost::ShowToolTip(m_toolTipTemplate, CONTEXT).As<popups::RewardPreviewToolTip>();
        if (!tooltip) return;
        tooltip->Setup(m_items);
        if (m_state == State::Locked) tooltip->SetText(text);
        tooltip->Owner()->SetPosition(above);
        tooltip->CloseAfterAsync(m_tooltipAutoCloseTime, DestroyToken());
    } else if (auto tooltip = ui::PopupHost::ShowToolTip<ui::CenteredTextInfoTooltip>(CONTEXT)) {
        tooltip->SetText(text);
        tooltip->Owner()->SetPosition(Owner()->ToWorld({0, 170}));
        CallAfter(m_tooltipAutoCloseTime, {tooltip, &ui::ToolTip::Close}, tooltip->Owner());
    }
}

COMPONENT(FlowerCoopMainScreenMilestoneBar);
COMPONENT(FlowerCoopMilestoneBar);
COMPONENT(FlowerCoopMilestoneReward);

}  // namespace game::events::flowercoop

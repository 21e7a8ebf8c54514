#include "meta/popups/rewards/DirectRewardsPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/SceneObjectExtensions.h"
#include "framework/ui/layout/RadialLayout.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/popups/rewards/SampleRewards.h"
#include "meta/rewards/RewardManager.h"
#include "meta/shell/rewards/RewardItemContainer.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::popups {

using AnimationsComplete = shell::FlyingRewardItemContainer::AnimationsComplete;

DefaultDirectRewardsPopupModel::DefaultDirectRewardsPopupModel(const Ref<records::Reward>& shown) {
    reward = shown;
    titleKey.Value = shown->items.size() == 1 ? "QVMR_POPUPS/Reward" : "QVMR_POPUPS/Rewards";
}

void DirectRewardsPopup::Describe(Fields& f) {
    ButtonCallbackPopup::Describe(f);
    STORED(m_newRadialItemContainer, m_radialLayout, m_scaleSmallRewardCounts, m_tapToContinue, m_rewardTitle,
           m_description);
    f.Operation("CloseScreen", this, &DirectRewardsPopup::CloseScreen);
}

void DirectRewardsPopup::Setup(const DirectRewardsPopupModelBase& model) {
    constexpr float TAP_HINT_DELAY = 1.5f;  // Seconds.
    if (auto hint = m_tapToContinue) {
        hint->SetActive(false);
        runtime::SceneBehaviourExt::DoAfterDelay(Ref<Component>(this), TAP_HINT_DELAY,
                                                 [hint] { hint->SetActive(true); });
    }
    m_reward = model.reward;
    int itemCount = static_cast<int>(m_reward->items.size());
    m_newRadialItemContainer->Setup(m_reward, GetItemScale(itemCount));
    ConfigureLayoutGroup(itemCount);

    if (!model.titleKey.Empty()) {
        m_rewardTitle->SetKey(model.titleKey.Value);
    } else if (model.titleText) {
        m_rewardTitle->SetKey("REWARDS/source");  // This text is nothing but its argument.
        m_rewardTitle->SetArgument("source", *model.titleText);
    }
    if (m_description) {
        m_description->SetText(model.descriptionText);
        m_description->Owner()->SetActive(!model.descriptionText.empty());
    }
    audio::Core::PostEvent("ui/purchaseflow/rewards/show");
    Signals::Send(contracts::HapticsSignals::ContinuousEffect{.Amplitude = 0.25f, .Duration = 1});
    Signals::Connect<AnimationsComplete>(this, &DirectRewardsPopup::OnAnimationsComplete);
}

void DirectRewardsPopup::OnDisabled() {
    ButtonCallbackPopup::OnDisabled();
    if (m_reward) Signals::Disconnect<AnimationsComplete>(this, &DirectRewardsPopup::OnAnimationsComplete);
}

void DirectRewardsPopup::SetTitleWrapping(bool wrapping) { m_rewardTitle->SetWrap(wrapping); }

float DirectRewardsPopup::GetItemScale(int itemCount) const {
    if (!m_scaleSmallRewardCounts || itemCount < 1 || itemCount > 4) return 1;
    return itemCount == 1 ? 2.75f : 2;
}

void DirectRewardsPopup::ConfigureLayoutGroup(int itemCount) {
    if (!m_radialLayout) return;  // The template lays the items out by itself.
    constexpr float RADIUS_BY_COUNT[] = {350, 100, 200, 250, 300, 350, 400};  // More items use the last.
    m_radialLayout->SetRadius(RADIUS_BY_COUNT[std::clamp(itemCount, 0, 6)]);
    if (itemCount == 1) m_radialLayout->SetStartAngle(270);
    if (itemCount == 4 || itemCount >= 10) m_radialLayout->SetMinAngle(360);
    if (itemCount == 5 || itemCount <= 0) m_radialLayout->SetMinAngle(180);
    m_radialLayout->CalculateRadial();
}

void DirectRewardsPopup::CloseScreen() {
    if (m_claimed) return;
    if (!m_readyToClose) {
        m_newRadialItemContainer->SpeedUpAnims();
        m_readyToClose = true;
        return;
    }
    StartItemClaimFlow();
    audio::Core::PostEvent("ui/purchaseflow/rewards/fly");
    audio::Core::PostEvent("ui/purchaseflow/rewards/disappear");
}

void DirectRewardsPopup::StartItemClaimFlow() {
    if (std::exchange(m_claimed, true)) return;
    Signals::Send(contracts::InventoryBlockCoinUpdatesEvent{.Block = false});
    audio::Core::PostEvent("ui/ui_select");
    audio::Core::PostEvent("ui/ui_reward_claim");
    m_newRadialItemContainer->ClaimItems(/*resetRotation=*/true);
    m_rewardManager->ClaimReward(m_reward);
    Close();
}

bool DirectRewardsPopup::ShowPopupPreview(int state) {
    constexpr int ITEM_COUNTS[] = {1, 3, 4, 8, 12};
    if (state < 0 || state >= std::ssize(ITEM_COUNTS)) return false;
    Setup(DefaultDirectRewardsPopupModel(SampleReward(ITEM_COUNTS[state])));
    return true;
}

COMPONENT(DirectRewardsPopup);
COMPONENT(DirectRewardsGridPopup);

}  // namespace game::popups

#include "meta/popups/rewards/RewardResultPopups.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "foundation/records/Items.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/SampleRewards.h"
#include "meta/shell/rewards/RewardItemContainer.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/signals/FrozenCoinCount.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::popups {

using records::RewardForm;
using ui::RewardObjectFloaterTargeting;

void UnclaimedRewardsPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_claimAllBtn, m_panel, m_tray, m_rewardContainer, m_rewardObjectTemplate);
}

std::vector<RewardForm> UnclaimedRewardsPopup::SumItems() {
    std::vector<RewardForm> forms;
    for (auto& bundle : m_bundles) {
        for (auto& item : m_rewardManager->GetConvertedItems(bundle->Items)) {
            if (auto known = std::ranges::find(forms, item.itemID, &RewardForm::itemId); known != forms.end())
                known->amount += item.count;
            else
                forms.push_back(
                    {m_shopSpriteMapping->GetItemSprite(item), item.count, records::GetItemType(item), item.itemID});
        }
    }
    return forms;
}

void UnclaimedRewardsPopup::Setup(Bundles bundles, Action<bool> onCloseCallback) {
    m_bundles = std::move(bundles);
    auto forms = SumItems();
    bool shown = std::ranges::any_of(forms, [](auto& form) { return form.amount > 0; });
    if (onCloseCallback) OnCloseActions().push_back([onCloseCallback, shown] { onCloseCallback(shown); });
    if (!shown) {
        ClaimBundles();
        return CloseImmediate();
    }
    for (auto& form : forms) {
        auto floater = Instantiate(m_rewardObjectTemplate, m_rewardContainer, m_diContainer);
        floater->Setup(form, /*showGoldenFrame=*/false, /*showAvatarText=*/true);
        floater->Owner()->SetActive(true);
        if (auto targeting = floater->Find<RewardObjectFloaterTargeting>()) targeting->Init(form);
        m_floaterObjects.push_back(floater);
    }
    m_rewardObjectTemplate->Owner()->SetActive(false);
    FitTray(m_floaterObjects.size());
    m_claimAllBtn->OnClick().Clear();
    m_claimAllBtn->OnClick().Add(this, &UnclaimedRewardsPopup::OnClaimButtonClick);
}

// The tray is as high as its rows, and a few items are larger. The template has room for three rows.
void UnclaimedRewardsPopup::FitTray(std::size_t items) {
    constexpr std::size_t IN_ROW = 4, LARGE_IN_ROW = 3;
    constexpr float LARGE = 1.6f, LARGE_ROW = 270, ROW = 180, MARGIN = 40;
    bool large = items <= LARGE_IN_ROW;
    float height = large ? LARGE_ROW : MARGIN + ROW * static_cast<float>((items + IN_ROW - 1) / IN_ROW);
    Vec2 less{0, m_tray->Rect().SizeDelta().y - height};
    for (auto& part : {m_panel, m_tray, m_rewardContainer}) part->Rect().SetSizeDelta(part->Rect().SizeDelta() - less);
    if (!large) return;
    m_rewardContainer->SetLocalScale(LARGE);
    m_rewardContainer->Rect().SetSizeDelta(m_rewardContainer->Rect().SizeDelta() / LARGE);
}

void UnclaimedRewardsPopup::ClaimBundles() {
    m_claimed = true;
    for (auto& bundle : m_bundles) Claim(bundle);
}

void UnclaimedRewardsPopup::Claim(const Ref<records::InventoryItemBundle>& bundle) {
    m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/true);
}

void UnclaimedRewardsPopup::OnClaimButtonClick() {
    if (m_claimed) return;
    {
        contracts::FrozenCoinCount frozen;  // The coins count when they arrive.
        ClaimBundles();
    }
    if (auto newAvatar = ui::PopupHost::GetOpenedPopup<contracts::IUnlockPopup>())
        newAvatar->OnCloseActions().push_back({this, &UnclaimedRewardsPopup::FlyAndClose});
    else
        FlyAndClose();
}

void UnclaimedRewardsPopup::FlyAndClose() {
    for (auto& floater : std::exchange(m_floaterObjects, {})) {
        auto targeting = floater->Find<RewardObjectFloaterTargeting>();
        if (!targeting) continue;
        floater->Owner()->SetParent(Owner()->Parent(), Keep::World);
        targeting->Run();
    }
    Close();
}

bool UnclaimedRewardsPopup::ShowPopupPreview(int state) {
    if (state < 0 || state > 1) return false;
    auto bundle = New<records::InventoryItemBundle>();
    bundle->Items = SampleItems(state == 0 ? 2 : 12);
    Setup({bundle}, {});
    return true;
}

void VideoAdRewardPopup::Setup(const Ref<records::Reward>& reward, Action<> onComplete) {
    m_onComplete = std::move(onComplete);
    Owner()->FindInChildren<shell::RewardItemContainer>()->Setup(reward);
    SetButtonAction({this, &VideoAdRewardPopup::Claim});
    audio::Core::PostEvent("ui/ui_reward_appear");
}

void VideoAdRewardPopup::Claim() {
    Owner()->FindInChildren<shell::RewardItemContainer>()->ClaimItems(/*resetRotation=*/false);
    if (auto onComplete = std::exchange(m_onComplete, {})) onComplete();
    Close();
}

bool VideoAdRewardPopup::ShowPopupPreview(int state) {
    if (state == 0) Setup(SampleReward(1), {});
    return state == 0;
}

COMPONENT(UnclaimedRewardsPopup);
COMPONENT(VideoAdRewardPopup);

}  // namespace game::popups

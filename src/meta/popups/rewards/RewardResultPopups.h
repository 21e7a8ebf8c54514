// Two small popups that hand over rewards: those of ended events that were never claimed, and that of a video.
#pragma once
#include "foundation/records/RewardDisplay.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardPopups.h"

namespace game::popups {

class UnclaimedRewardsPopup : public ui::Popup {
public:
    using Bundles = std::vector<Ref<records::InventoryItemBundle>>;

    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;

    void BackButtonPress() override { OnClaimButtonClick(); }

    // The callback is told whether there was anything to show. Bundles with nothing in them are claimed unseen.
    void Setup(Bundles bundles, Action<bool> onCloseCallback);
    void OnClaimButtonClick();

protected:
    virtual void Claim(const Ref<records::InventoryItemBundle>& bundle);

private:
    std::vector<records::RewardForm> SumItems();
    void ClaimBundles();
    void FlyAndClose();
    void FitTray(std::size_t items);

    Ref<Button> m_claimAllBtn;
    Ref<Entity> m_panel, m_tray, m_rewardContainer;
    Ref<ui::RewardObjectFloater> m_rewardObjectTemplate;

    Bundles m_bundles;
    std::vector<Ref<ui::RewardObjectFloater>> m_floaterObjects;
    bool m_claimed = false;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IRewardManager> m_rewardManager;
};

class VideoAdRewardPopup : public ui::ButtonCallbackPopup, public contracts::IVideoAdRewardPopup {
public:
    void Setup(const Ref<records::Reward>& reward, Action<> onComplete) override;
    bool ShowPopupPreview(int state) override;

    void BackButtonPress() override { Claim(); }  // The video was watched, so the reward is not given up.

private:
    void Claim();
    Action<> m_onComplete;
};

}  // namespace game::popups

// ShopIAPBoughtPopup thanks the player for a purchase, shows what was bought and claims it.
// A template with an ImprovedPurchaseControl does that on two screens. One without shows all items at once.
#pragma once
#include "foundation/records/RewardItem.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardPopups.h"

namespace game::rewards {
class RewardManager;
}

namespace game::shell {
class FlyingRewardItemContainer;
class RewardItemContainer;
}  // namespace game::shell

namespace game::popups {

class ImprovedPurchaseControl;

class ShopIAPBoughtPopup : public ui::ButtonCallbackPopup, public contracts::IShopIAPBoughtPopup {
public:
    void Describe(Fields& f) override;
    void Close() override;
    bool ShowPopupPreview(int state) override;

    void BackButtonPress() override { StartItemClaimFlow(); }

    // Only the older layout calls the close callback.
    void Setup(const Ref<records::Reward>& reward, Action<> onCloseCallback, bool isFreeReward) override;
    void StartItemClaimFlow();  // Only the first call counts.
    static bool IsEnvelopeOnlyReward(const Ref<records::Reward>& reward);

protected:
    virtual void OnSetup() {}  // A derived popup fills in its own parts here.

private:
    Ref<GridLayout> m_grid;
    Ref<shell::RewardItemContainer> m_rewardItemContainer;
    Ref<ImprovedPurchaseControl> m_improvedPurchaseControl;
    Ref<ui::CompositeStateSwitcher> m_newPurchaseFlowStateSwitcher;
    Ref<Entity> m_messageText, m_tapToContinue;

    Ref<records::Reward> m_reward;
    Action<> m_onCloseCallback;
    bool m_claimed = false;
    Inject<rewards::RewardManager> m_rewardManager;
};

// After the screen that says thank you, it shows the items one by one. The first tap hurries them, the next claims
// them.
class ImprovedPurchaseControl : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void SetRewards(const Ref<records::Reward>& reward) { m_rewards = reward; }

    void PressSupportScreenContinueButton();
    void ClosePurchaseScreen();
    void StartNewClaimingFlow();

private:
    void OnAnimationsComplete() { m_readyToClose = true; }

    Ref<ui::CompositeStateSwitcher> m_newPurchaseFlowStateSwitcher;
    Ref<ShopIAPBoughtPopup> m_shopIAPBoughtPopupRef;
    Ref<shell::FlyingRewardItemContainer> m_newRadialItemContainer;
    Ref<Entity> m_stage;  // It fades at the claim, so that the player sees the counters that the items fly to.
    Ref<records::Reward> m_rewards;
    bool m_showsRewards = false, m_readyToClose = false, m_claimed = false;
};

}  // namespace game::popups

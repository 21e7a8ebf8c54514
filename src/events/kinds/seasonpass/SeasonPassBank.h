// The bank that fills during the challenge. Only the owner of the pass can open it, when the season ends.
#pragma once
#include "events/ui/MilestoneProgressionBar.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class EventManager;
class PassOfferView;
class PassPurchaseButton;
class SeasonPassRewardLayout;

namespace seasonpass {

class SeasonPassDataProvider;

// Shows how full the bank is, what is in it, and who may open it.
class SeasonPassBankControl : public Component {
public:
    void Describe(Fields& f) override;

    void Setup();

private:
    void OnGetPass();

    Ref<MilestoneProgressionBarControl> m_progressionBarControl;
    Ref<SeasonPassRewardLayout> m_rewards;
    Ref<ui::LocalizedRichText> m_rewardLevelText, m_bankCollectDescription;
    Ref<Entity> m_empty;
    Ref<Button> m_getVipButton;

    Inject<SeasonPassDataProvider> m_dataProvider;
    Inject<EventManager> m_eventManager;
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::IPopupService> m_popupService;
    Inject<assets::BadgeSpriteMapping> m_badgeSprites;
    Inject<contracts::IShopSpriteMapping> m_shopSprites;
};

// At the end of the season, an owner opens the bank here. All others see what the pass would still bring them.
class SeasonPassBankEndPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnDestroyed() override;
    void BackButtonPress() override;

private:
    void ShowLook(bool isPurchased);
    void OnBought();
    void OnClaim();
    void ClaimBank();
    void FlyRewards();

    Ref<Entity> m_purchased, m_notPurchased;
    Ref<SeasonPassRewardLayout> m_rewards;
    Ref<ui::LocalizedRichText> m_rewardsLevel;
    Ref<PassPurchaseButton> m_purchaseButton;
    Ref<PassOfferView> m_seasonPassOffer;
    Ref<Button> m_claimButton;
    Ref<Entity> m_claimAllPopup;
    Ref<ui::RewardObjectFloaterTargeting> m_floater;

    Inject<SeasonPassDataProvider> m_dataProvider;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IPopupService> m_popupService;
    Inject<assets::BadgeSpriteMapping> m_badgeSprites;
    Inject<contracts::IShopSpriteMapping> m_shopSprites;
};

}  // namespace seasonpass
}  // namespace game::events

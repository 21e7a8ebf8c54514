// Where the payment-services act applies, the player confirms each spending of money or coins in PrePurchasePopup.
// contracts::ICheckout opens it.
#pragma once
#include "framework/ui/controls/PopupControlBase.h"
#include "shared/Forward.h"
#include "shared/bases/PrePurchasePopupModelBase.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/IShop.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::records {
struct RewardForm;
}  // namespace game::records

namespace game::shell {
class RewardItemContainer;
}

namespace game::ui {
class DynamicGridLayout;
}  // namespace game::ui

namespace game::shop {

class PrePurchaseShopProductModel : public bases::PrePurchasePopupModelBase {
public:
    // Without a header, the usual one is shown. The time is in seconds, and 0 means no limit.
    PrePurchaseShopProductModel(std::string shopProductId, Action<bool> onConfirmationAction, std::string triggerPlace,
                                const std::optional<std::string>& headerText, double timeLeft, int coins = 0);

    const std::string ShopProductId;
    const int Coins;  // If it is not 0, the product pays so many instead of its own items.

    std::string PriceUIState() const override { return "RealPrice"; }

    std::string RewardUIState() const override { return "ShopRewards"; }

    std::string PopupName() const override { return "payment_services"; }

    std::string HeaderText() const override { return m_headerText; }

private:
    std::string m_headerText;
};

// For StorePurchase::confirmation. Without a header, the usual one is shown. A time of 0 seconds means no limit.
Func<contracts::StorePurchase::Confirmation, Action<bool>> ConfirmShopProduct(std::string productId,
                                                                              std::string triggerPlace,
                                                                              std::string headerKey = "",
                                                                              double timeLeft = 0, int coins = 0);

// The model of a live event's product also derives from this, and shows what it sells by itself.
class IPrePurchaseContent {
public:
    virtual ~IPrePurchaseContent() = default;
    virtual void Show(const Ref<Entity>& parent) = 0;
    virtual Ref<bases::OsprinProductWrapper> ProductWrapper() const = 0;
};

class PrePurchasePopup : public ui::PopupModelControlBase<bases::PrePurchasePopupModelBase>,
                         public contracts::IPrePurchasePopupForCore {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void BackButtonPress() override { Answer(/*isConfirmed=*/false); }

    bool ShowPopupPreview(int state) override;

    Ref<ui::IPopup> Popup() override { return this; }

protected:
    void OnModelUpdate(const Ref<bases::PrePurchasePopupModelBase>& model) override;

private:
    void Answer(bool isConfirmed);
    void ShowContent(const Ref<bases::PrePurchasePopupModelBase>& model);
    void ShowShopProduct(const PrePurchaseShopProductModel& model);
    void ShowRewardForm(const records::RewardForm& reward);
    void SetRealPrice(const Ref<bases::OsprinProductWrapper>& product);
    void SetupTimer(double timeLeft);
    void SetupConsentLink();

    Ref<Button> m_confirmButton, m_closeButton, m_consentLinkButton;
    Ref<RichText> m_coinPriceText, m_realPriceText, m_powerUpCount, m_coinAmountText, m_headerText, m_livesAmount;
    Ref<RichText> m_consentLinkText;
    Ref<ui::LocalizedRichText> m_plusMovesCount;
    Ref<Image> m_coinImage, m_powerUpImage;
    Ref<Entity> m_eventContent;
    Ref<shell::RewardItemContainer> m_rewardItemContainerTemplate;
    Ref<ui::RewardObjectFloater> m_rewardObjectFloater;
    Ref<ui::DynamicGridLayout> m_dynamicGridLayout;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher, m_rewardStateSwitcher, m_rewardsSplitStateSwitcher;
    Ref<ui::TimerAsync> m_timerAsync;
    std::string m_analyticsPrice;
    bool m_isAnswered = false;
    Inject<records::ShopConfig> m_shopConfig;
    Inject<bases::OsprinBilling> m_billing;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::shop

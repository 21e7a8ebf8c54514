// Sells the paid track of a pass.
//   auto popup = m_popupService->ShowFromBundle<PassPurchasePopup>(skin->TemplatePaths->SeasonPassPurchasePopup);
//   popup->Sell(pass, {.onPurchased = {this, &TrackPopup::OnBought}});
// The template starts from ui/events/PassPurchase, and says in its button what the sale is called.
#pragma once
#include "events/ui/EventPopup.h"
#include "meta/shop/PrePurchasePopup.h"
#include "meta/shop/ShopViewBase.h"

namespace game::parameters {
struct PassDiscount;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class PassPurchaseButton;
class PassRewardsPanel;
class SinglePlayerTierEvent;

struct PassBought {};  // The store has credited a pass, and the server has opened its golden track.

class PassOfferView : public shop::ShopViewBase {  // Instead of an error it shows its button as loading.
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void CloseShop() override {}  // PassPurchasePopup closes itself after the sale.

    void SetErrorMessageState(bool visible) override;

    void InitializeOfferForPurchase(Action<> callbackOnSuccess) {
        WaitForInitialization(std::move(callbackOnSuccess), /*showSpinner=*/true);
    }

private:
    Ref<PassPurchaseButton> m_purchaseButton;
};

// The price of the pass, also with a discount. While it loads, a tap says that there is no connection.
class PassPurchaseButton : public runtime::SceneBehaviour {
public:
    using Pass = Ref<SinglePlayerTierEvent>;
    using Product = Ref<bases::OsprinProductWrapper>;

    void Describe(Fields& f) override;

    // Waits for the store, and then sells. The callback runs once, after the server was asked for the new state.
    void Sell(const Pass& pass, const Ref<PassOfferView>& view, Action<> onPurchased);
    void ShowLoadingSpinner(bool show);

    int ExtraMovesForAnalytics = 0;

private:
    void SetPurchaseButton();
    Pass FindPass();  // As the server has sent it last, or null if it is gone.
    const Ref<parameters::PassDiscount>& Discount() const;
    bool IsFree(const SinglePlayerTierEvent& pass) const;
    Product ShowPrice(const SinglePlayerTierEvent& pass, const Product& product);
    void ShowDiscount(const std::string& oldPrice, const std::string& price);
    void SetDiscountLayout(bool isDiscount);
    void OnPressed();
    void Buy();
    void UnlockForFree(const Pass& pass);
    Action<> WhenBought();

    Ref<Button> m_purchaseBtn;
    Ref<RichText> m_priceTxt, m_cutOffPriceTxt, m_discountedPriceTxt;
    Ref<ui::LocalizedRichText> m_discountPercentageTxt;
    Ref<Entity> m_loadingSpinner, m_normalLayout, m_discountLayout, m_oneTimeOfferContainer;
    std::string m_dataType, m_triggerPlace;  // "season_pass" and "season-pass": names for the server and for analytics.
    ui::LocalizationKey m_headerKey;         // Of the question that some countries demand.

    std::string m_eventId;
    Ref<PassOfferView> m_view;
    Action<> m_onPurchased;
    Product m_product;  // What a tap buys, or null while nothing can be bought.
    bool m_isDiscount = false;
    Inject<EventManager> m_eventManager;
    Inject<payments::OsprinPayments> m_payments;
    Inject<server::ClientOperationManager> m_clientOperation;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

struct PassSale {
    Action<> onPurchased{};  // The popup closes afterwards.
    Action<> onClosed{};
    std::string landingScreen = "EventSeasonPass";  // For analytics.
    int extraMoves = 0;                             // An offer may add moves to the level that was just lost.
};

class PassPurchasePopup : public EventPopup {
public:
    void Describe(Fields& f) override;

    void Sell(const Ref<SinglePlayerTierEvent>& pass, PassSale sale);
    bool ShowPopupPreview(int state) override;

private:
    void SetExtraMoves(int moves);

    Ref<PassPurchaseButton> m_purchaseBtn;
    Ref<PassOfferView> m_passOffer;
    Ref<PassRewardsPanel> m_rewardsPanel;
    std::vector<Ref<Entity>> m_extraMoveTags;
    Ref<ui::LocalizedRichText> m_extraMoveTagAmountText;
};

// What the shop asks the player to confirm.
class PrePurchasePassModel : public bases::PrePurchasePopupModelBase, public shop::IPrePurchaseContent {
public:
    PrePurchasePassModel(Ref<SinglePlayerTierEvent> pass, Ref<bases::OsprinProductWrapper> product,
                         Action<bool> onConfirmation, std::string triggerPlace, const ui::LocalizationKey& header);

    std::string PriceUIState() const override { return "RealPrice"; }

    std::string RewardUIState() const override { return "SeasonPass"; }

    std::string PopupName() const override { return "payment_services"; }

    std::string HeaderText() const override { return m_headerText; }

    void Show(const Ref<Entity>& parent) override;

    Ref<bases::OsprinProductWrapper> ProductWrapper() const override { return m_product; }

private:
    const Ref<SinglePlayerTierEvent> m_pass;
    const Ref<bases::OsprinProductWrapper> m_product;
    const std::string m_headerText;
};

}  // namespace game::events

#include "events/ui/PassPurchase.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/ui/PassContents.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "meta/offers/OfferManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IBoughtBundleScreen.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {

using runtime::Show;

// --- The view that waits for the store

void PassOfferView::Describe(Fields& f) {
    ShopViewBase::Describe(f);
    STORED(m_purchaseButton);
}

void PassOfferView::OnAwake() {
    ShopViewBase::OnAwake();
    ShopViewBase::SetErrorMessageState(/*visible=*/false);
}

void PassOfferView::SetErrorMessageState(bool visible) {
    m_purchaseButton ? m_purchaseButton->ShowLoadingSpinner(true) : ShopViewBase::SetErrorMessageState(visible);
}

// --- The button

void PassPurchaseButton::Describe(Fields& f) {
    STORED(m_purchaseBtn, m_priceTxt, m_cutOffPriceTxt, m_discountedPriceTxt, m_discountPercentageTxt);
    STORED(m_loadingSpinner, m_normalLayout, m_discountLayout, m_oneTimeOfferContainer);
    STORED(m_dataType, m_triggerPlace, m_headerKey);
}

void PassPurchaseButton::Sell(const Pass& pass, const Ref<PassOfferView>& view, Action<> onPurchased) {
    m_eventId = pass->Id();
    m_view = view;
    m_onPurchased = std::move(onPurchased);
    m_purchaseBtn->OnClick().Clear();
    m_purchaseBtn->OnClick().Add(this, &PassPurchaseButton::OnPressed);
    m_view->InitializeOfferForPurchase({this, &PassPurchaseButton::SetPurchaseButton});
}

PassPurchaseButton::Pass PassPurchaseButton::FindPass() {
    return m_eventManager->GetEventById(m_eventId).As<SinglePlayerTierEvent>();
}

void PassPurchaseButton::SetPurchaseButton() {
    auto pass = FindPass();
    if (!pass) return;
    auto product = m_payments->GetProduct(pass->PassProduct());
    if (!product) return LogError("No product in osprin " + pass->PassProduct());
    ShowLoadingSpinner(false);
    m_product = ShowPrice(*pass, product);
}

void PassPurchaseButton::ShowLoadingSpinner(bool show) {
    if (show) {
        m_product = nullptr;
        SetDiscountLayout(false);
    }
    for (auto& price : {m_priceTxt, m_discountedPriceTxt, m_cutOffPriceTxt}) Show(price, !show);
    Show(m_loadingSpinner, show);
}

// --- The price

const Ref<parameters::PassDiscount>& PassPurchaseButton::Discount() const {
    return m_gameParameters->Data()->passDiscount;
}

bool PassPurchaseButton::IsFree(const SinglePlayerTierEvent& pass) const {
    return pass.CanBeFree() && pass.PassDiscounted() && Discount() && Discount()->IsFree();
}

PassPurchaseButton::Product PassPurchaseButton::ShowPrice(const SinglePlayerTierEvent& pass, const Product& product) {
    m_isDiscount = false;
    m_priceTxt->SetText(product->GetPriceString());
    SetDiscountLayout(false);
    if (!pass.PassDiscounted() || !Discount()) return product;
    if (IsFree(pass)) ShowDiscount(product->GetPriceString(), ui::Localizer::Localize("EVENTS/SEASONPASS/EventFree"));
    if (Discount()->IsFree()) return product;
    auto discountId = pass.DiscountProduct(Discount()->eligibleForDiscountAfterStartTime);
    if (discountId.empty()) return product;
    auto discounted = m_payments->GetProduct(discountId);
    if (!discounted) {
        LogError("No SeasonPass discount product in osprin " + discountId);
        return product;
    }
    m_isDiscount = true;
    ShowDiscount(product->GetPriceString(), discounted->GetPriceString());
    return discounted;
}

void PassPurchaseButton::ShowDiscount(const std::string& oldPrice, const std::string& price) {
    SetDiscountLayout(true);
    if (m_cutOffPriceTxt) m_cutOffPriceTxt->SetText(oldPrice);
    if (m_discountedPriceTxt) m_discountedPriceTxt->SetText(price);
    Show(m_oneTimeOfferContainer, Discount()->oneTimeOnlyLabelEnabled);
    if (!m_discountPercentageTxt) return;
    m_discountPercentageTxt->SetArgument("number", Discount()->discountAmount);
    m_discountPercentageTxt->Owner()->Parent()->SetActive(Discount()->discountAmount > 0);
}

void PassPurchaseButton::SetDiscountLayout(bool isDiscount) {
    Show(m_normalLayout, !isDiscount);
    Show(m_discountLayout, isDiscount);
}

// --- The purchase

void PassPurchaseButton::OnPressed() {
    auto pass = FindPass();
    bool isSold = !pass || pass->PassPurchased() || m_payments->IsOnItsWay(pass->PassProduct()) ||
                  (m_product && m_payments->IsOnItsWay(m_product->GetName()));
    if (isSold) {  // Another popup has sold it meanwhile.
        if (auto popup = Owner()->FindInParents<PassPurchasePopup>()) popup->Close();
    } else if (!m_product) {
        Signals::Send(ui::FloatingTextEvent{.messageKey = "ERRORS/serverConnectionRequired", .parent = Owner()});
    } else {
        IsFree(*pass) ? UnlockForFree(pass) : Buy();
    }
}

void PassPurchaseButton::Buy() {
    contracts::Parameters analytics{{"offer", m_isDiscount ? "1" : "0"}, {"iap_category", m_dataType}};
    offers::OfferManager::AddExtraMovesAnalytics(analytics, ExtraMovesForAnalytics);
    m_view->TryPurchase(
        {.product = m_product,
         .confirmation = [self = Ref(this)](Action<bool> onAnswer) -> Ref<bases::PrePurchasePopupModelBase> {
             return New<PrePurchasePassModel>(self->FindPass(), self->m_product, onAnswer, self->m_triggerPlace,
                                              self->m_headerKey);
         },
         .successCallback = WhenBought(),
         .additionalAnalytics = analytics,
         .purchaseMetaData = {{"event_id", m_eventId}, {"data_type", m_dataType}}});
}

// The store may deliver after the popup has closed.
Action<> PassPurchaseButton::WhenBought() {
    Action<bool> onSynced = [events = Ref<EventManager>(m_eventManager), id = m_eventId, isDiscount = m_isDiscount,
                             done = m_onPurchased](bool) {
        auto pass = isDiscount ? events->GetEventById(id).As<SinglePlayerTierEvent>() : nullptr;
        if (pass) pass->CountDiscountPurchase();
        if (done) done();
    };
    return [operations = Ref<server::ClientOperationManager>(m_clientOperation), onSynced] {
        operations->Flush(onSynced);
    };
}

void PassPurchaseButton::UnlockForFree(const Pass& pass) {
    ShowLoadingSpinner(true);
    if (!pass->UnlockPassForFree()) return SetPurchaseButton();
    m_clientOperation->Flush([self = Ref(this), done = m_onPurchased](bool hasSucceeded) {
        if (!hasSucceeded) {
            if (self) self->SetPurchaseButton();
            return;
        }
        if (auto bought = self ? self->FindPass() : nullptr) bought->CountDiscountPurchase();
        if (done) done();
    });
}

// --- The popup

void PassPurchasePopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_purchaseBtn, m_passOffer, m_rewardsPanel, m_extraMoveTags, m_extraMoveTagAmountText);
}

void PassPurchasePopup::Sell(const Ref<SinglePlayerTierEvent>& pass, PassSale sale) {
    EventPopup::Setup(pass, std::move(sale.onClosed));
    UpdateTimer(/*animateClock=*/false);
    SetExtraMoves(sale.extraMoves);
    m_rewardsPanel->Setup(*pass);
    m_passOffer->SetLandingScreen(sale.landingScreen);
    m_purchaseBtn->Sell(pass, m_passOffer, [self = Ref(this), onPurchased = sale.onPurchased] {
        if (onPurchased) onPurchased();
        if (self) self->Close();
    });
}

void PassPurchasePopup::SetExtraMoves(int moves) {
    for (auto& tag : m_extraMoveTags) tag->SetActive(moves > 0);
    if (m_extraMoveTagAmountText) m_extraMoveTagAmountText->SetArgument("amount", moves);
    m_purchaseBtn->ExtraMovesForAnalytics = moves;
}

bool PassPurchasePopup::ShowPopupPreview(int state) { return state == 0; }

// --- The question before it

PrePurchasePassModel::PrePurchasePassModel(Ref<SinglePlayerTierEvent> pass, Ref<bases::OsprinProductWrapper> product,
                                           Action<bool> onConfirmation, std::string triggerPlace,
                                           const ui::LocalizationKey& header)
    : PrePurchasePopupModelBase(std::move(onConfirmation), std::move(triggerPlace), /*timeLeft=*/0),
      m_pass(std::move(pass)),
      m_product(std::move(product)),
      m_headerText(ui::Localizer::Localize(header.Value)) {}

void PrePurchasePassModel::Show(const Ref<Entity>& parent) {
    constexpr float SCALE = 0.86f;  // The popup is narrower than that of the pass.
    auto panel = Instantiate(Assets::Get<Entity>("ui/events/PassTotals"), parent);
    panel->SetLocalScale(SCALE);
    if (m_pass) panel->Find<PassRewardsPanel>()->Setup(*m_pass);
}

// --- What the store delivers

namespace {

// The bundle of a pass holds nothing to see. It is claimed at once, so that a later purchase is not mistaken for this
// one. The track opens its locks now or, if it is closed, the next time.
class BoughtPasses : public Object, public contracts::IBoughtBundleScreen {
public:
    Task<bool> TryShow(Ref<records::InventoryItemBundle> bundle, CancelToken ct) override {
        auto isPass = [](auto& item) { return item.Is("Progress", "SeasonPass") || item.Is("Progress", "NimbraPass"); };
        // A second pass pays coins, which the common popup offers.
        if (std::ranges::none_of(bundle->Items, isPass)) co_return false;
        co_await NextFrame(ct);  // The code that has sold it still looks for the bundle.
        m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/false);
        Signals::Send<PassBought>();
        co_return true;
    }

private:
    Inject<contracts::IRewardManager> m_rewardManager;
};

void InstallBoughtPasses(Container& c) { c.Single<BoughtPasses, contracts::IBoughtBundleScreen>(); }

INSTALLER("App", InstallBoughtPasses);

}  // namespace

COMPONENT(PassOfferView);
COMPONENT(PassPurchaseButton);
COMPONENT(PassPurchasePopup);

}  // namespace game::events

// PreLevelBoosterButton: buying more of a booster when none is left.
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PrePurchaseModels.h"
#include "shared/ui/popups/PreLevelBoosterButton.h"

namespace game::ui {

using namespace contracts;
using parameters::IngameProduct;

// Reached by a tap on an empty button and again after the shop. The stock is read from the
// inventory first, so boosters gained meanwhile are selected instead of offered for sale.
void PreLevelBoosterButton::OfferPurchase() {
    if (m_currentState == ButtonState::Unlimited || GetCurrentBoosterCount() > 0) return SelectOwned();
    if (!m_purchasingEnabled) return;
    auto product = m_gameParameters->GetIngameProduct(m_ingameProductID);
    if (!product) return LogError("In-game product not found " + m_ingameProductID);
    auto offer = PopupHost::Show<IOutOfPreLevelBoostersPopup>();
    if (!offer) return;
    offer->Setup(*product);
    offer->Callback().Add([self = Ref(this), offer, product] { self->OnOfferAccepted(offer, *product); });
    // Runs however the offer is closed. If nothing was gained, the state is not ShowCount with
    // stock, and SelectOwned() selects nothing.
    offer->OnCloseActions().push_back([self = Ref(this)] {
        if (self) self->SelectOwned();
    });
    m_offer = offer;
}

// The state test also guards against a second call: a button that is already Selected is not
// toggled off again.
void PreLevelBoosterButton::SelectOwned() {
    Refresh();
    if (m_currentState == ButtonState::ShowCount && m_currentCount > 0) ToggleSelect();
}

// The shop sells boosters, too, and can be opened from the offer.
void PreLevelBoosterButton::Refresh() {
    if (m_currentState != ButtonState::ShowMore && m_currentState != ButtonState::ShowCount) return;
    // Nothing to do if the stock is unchanged and no unlimited time is running. A stored 0 against
    // a new stock of 3 goes on to the update and closes the offer.
    if (m_currentCount == std::max(0, GetCurrentBoosterCount()) && UnlimitedSecondsLeft() < 1) return;
    UpdateState(/*updateVisuals=*/true);
    if (m_offer && m_currentState != ButtonState::ShowMore) m_offer->Close();
}

// Both outcomes go through one answer function, which closes the offer even when the player
// declines. At a price of 100, having 100 coins leads to the confirmation, while 99 skips it.
void PreLevelBoosterButton::OnOfferAccepted(const Offer& offer, const IngameProduct& product) {
    auto answer = [self = Ref(this), offer, product](bool confirmed) {
        if (!self || !offer) return;  // The boosters have come another way.
        if (confirmed) self->PurchaseWithCoins(offer, product);
        offer->Close();
    };
    if (m_inventory->GetCoins() < product.costAmount) return answer(/*confirmed=*/true);  // This leads to the shop.
    m_checkout->Confirm(New<services::PreLevelBoosterModel>(answer, "out_of_power_ups", product.itemID, product.amount,
                                                            std::to_string(product.costAmount), 0));
}

void PreLevelBoosterButton::PurchaseWithCoins(const Offer& offer, const IngameProduct& product) {
    if (m_inventory->GetCoins() < product.costAmount) {
        // The coin offer waits until this offer has closed, so that the two do not overlap. The
        // landing screen is copied now, while the offer is still there to ask.
        offer->OnCloseActions().push_back([self = Ref(this), landingScreen = offer->LandingScreen()] {
            if (self) self->OfferCoins(landingScreen);
        });
        return;
    }
    // Analytics are sent only for a purchase that succeeded. After a failure the caller still
    // closes the offer.
    if (m_inventory->ApplyInventoryPurchaseOperation(product.productID) != records::ClientOperationResult::Succeed)
        return;
    SendPurchaseAnalytics(product);
}

// One purchase is reported twice, as coins spent and as boosters gained, with the place telling
// whether it was made in a level or on the map.
void PreLevelBoosterButton::SendPurchaseAnalytics(const IngameProduct& product) {
    auto name = inventory::InventoryHelper::GetItemAnalyticName(product.itemType, product.itemID);
    auto place = m_coreManager->HasTevikLevelInstance() ? "level_pre_level_booster" : "map_pre_level_booster";
    m_inventory->SendCurrencyUseAnalytics(product.costAmount, product.amount, product.costItemID,
                                          "purchase_pre_level_booster", place, name, "");
    m_inventory->SendItemGainAnalytics("pre_level_booster", name, product.amount,
                                       {.Action = "purchase", .ActionSub1 = "ingame"});
}

// When the coin popup is turned off by parameter, the shop opens directly. Otherwise the first
// callback leads there and the second just closes the popup.
void PreLevelBoosterButton::OfferCoins(const std::string& landingScreen) {
    if (m_gameParameters->Data()->disableOutOfCoinsPopup) return OpenShop(landingScreen);
    auto popup = PopupHost::Show<IOutOfCoinsPopup>();
    if (!popup) return;
    popup->Callback1().Add([self = Ref(this), popup, landingScreen] {
        self->OpenShop(landingScreen);
        popup->Close();
    });
    popup->Callback2().Add([popup] { popup->Close(); });
}

void PreLevelBoosterButton::OpenShop(const std::string& landingScreen) {
    PopupHost::OpenBanner<bases::ResourceBarBase>();
    bases::ShopPopupBase::Open(landingScreen, [self = Ref(this)] {
        if (!self) return;
        // Starts over with the new stock: boosters bought in the shop are selected, while a player
        // who came back with coins alone sees the booster offer again.
        self->OfferPurchase();
        // The resource bar opened above is closed again only on the core scene.
        if (self->m_coreManager->IsOnCoreScene())
            PopupHost::CloseBanner<bases::ResourceBarBase>(/*allowSubclass=*/true);
    });
}

}  // namespace game::ui

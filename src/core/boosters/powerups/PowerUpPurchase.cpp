// PowerUpButton: buying a power-up for coins inside a level. The popups outlive the level, so every callback that they
// hold tests whether the button still exists.
#include "core/boosters/powerups/PowerUpButton.h"
#include "core/hud/popups/OutOfInventoryItemsPopups.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PrePurchaseCoreModel.h"

namespace game::boosters {

using parameters::IngameProduct;
using ui::IPopup;
using ui::PopupHost;

static constexpr const char* PLACEMENT = "level_powerup";

void PowerUpButton::OpenMorePowerUpsPopup() {
    auto product = m_gameParameters->GetIngameProduct(m_productID);
    if (!product) return LogError("[OpenMorePowerUpsPopup] Ingame product not found " + m_productID);
    auto offer = PopupHost::Show<hud::OutOfPowerupsPopup>();
    offer->Setup(*product);
    offer->Callback().Add([self = Ref<PowerUpButton>(this), product, offer] {
        if (self) self->ConfirmPurchase(*product, offer);
    });
}

void PowerUpButton::ConfirmPurchase(const IngameProduct& product, const Ref<IPopup>& offer) {
    auto onAnswer = [self = Ref<PowerUpButton>(this), product, offer](bool confirmed) {
        if (self && confirmed) self->Purchase(product, offer);
        if (offer) offer->Close();
    };
    if (m_inventory->GetCoins() < product.costAmount) return onAnswer(/*confirmed=*/true);  // This leads to the shop.
    m_checkout->Confirm(New<services::PrePurchaseCoreModel>(onAnswer, std::to_string(product.costAmount),
                                                            product.productID, product.amount, "out_of_power_ups"));
}

void PowerUpButton::Purchase(const IngameProduct& product, const Ref<IPopup>& offer) {
    if (m_inventory->GetCoins() < product.costAmount) {
        if (!offer) return;
        offer->OnCloseActions().push_back([self = Ref<PowerUpButton>(this)] {
            if (self) self->OfferCoins();
        });
        return;
    }
    if (m_inventory->ApplyInventoryPurchaseOperation(product.productID) != records::ClientOperationResult::Succeed)
        return LogError("The purchase of " + product.productID + " failed.");
    auto name = inventory::InventoryHelper::GetItemAnalyticName(product.itemType, product.itemID);
    m_inventory->SendCurrencyUseAnalytics(product.costAmount, product.amount, product.costItemID, "purchase_powerup",
                                          PLACEMENT, name, /*sourceId=*/"");
    m_inventory->SendItemGainAnalytics("powerup", name, product.amount,
                                       {.Action = "purchase", .ActionSub1 = "ingame", .SourceId = product.productID});
    UpdatePowerUpAmount();
}

void PowerUpButton::OfferCoins() {
    if (m_gameParameters->Data()->disableOutOfCoinsPopup) return OpenShop();
    auto popup = PopupHost::Show<contracts::IOutOfCoinsPopup>();
    if (!popup) return;
    popup->Callback1().Add([self = Ref<PowerUpButton>(this), popup] {
        if (self) self->OpenShop();
        popup->Close();
    });
    popup->Callback2().Add([popup] { popup->Close(); });
}

void PowerUpButton::OpenShop() {
    auto shop = bases::ShopPopupBase::Open(PLACEMENT, [self = Ref<PowerUpButton>(this)] {
        if (self && self->m_inventory->GetPowerUpCount(self->Kind()) < 1) self->OpenMorePowerUpsPopup();
        PopupHost::CloseBanner<bases::ResourceBarBase>(/*allowSubclass=*/true);
    });
    if (shop) PopupHost::OpenBanner<bases::ResourceBarBase>();
}

}  // namespace game::boosters

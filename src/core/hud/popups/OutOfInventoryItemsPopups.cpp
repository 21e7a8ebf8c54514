#include "core/hud/popups/OutOfInventoryItemsPopups.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/ParameterRecords.h"
#include "shared/ui/controls/CoinInfoButton.h"

namespace game::hud {

using contracts::InventoryCoinsChangedEvent;
using parameters::IngameProduct;

void OutOfInventoryItemsPopupBase::Describe(Fields& f) {
    ButtonCallbackPopup::Describe(f);
    f("amount", m_amount)("price", m_price)("m_icon", m_icon)("m_coins", m_coins)("m_coinInfoButton", m_coinInfoButton);
    f.Operation("OpenShop", this, &OutOfInventoryItemsPopupBase::OpenShop);
}

void OutOfInventoryItemsPopupBase::OnEnabled() {
    Signals::Connect<InventoryCoinsChangedEvent>(this, &OutOfInventoryItemsPopupBase::UpdateCoinValue);
}

void OutOfInventoryItemsPopupBase::OnDisabled() {
    Signals::Disconnect<InventoryCoinsChangedEvent>(this, &OutOfInventoryItemsPopupBase::UpdateCoinValue);
}

void OutOfInventoryItemsPopupBase::Setup(const IngameProduct& product) {
    m_amount->SetArgument("number", product.amount);
    m_price->SetArgument("number", product.costAmount);
    CustomSetup(product);
    UpdateCoinValue();
    ui::SetupCoinInfoButton(m_coinInfoButton, m_servicePaymentActProvider, "OutOfInventoryItemsPopup");
}

void OutOfInventoryItemsPopupBase::UpdateCoinValue() { m_coins->SetText(std::to_string(m_inventory->GetCoins())); }

void OutOfInventoryItemsPopupBase::OpenShop() {
    if (auto shop = ui::PopupHost::GetOpenedPopup<bases::ShopPopupBase>(/*showIfNotOpen=*/true))
        shop->SetLandingScreen(m_currentLandingScreen);
}

void OutOfPowerupsPopup::CustomSetup(const IngameProduct& product) {
    m_icon->SetSprite(m_mapping->GetPowerUpShopSprite(product.itemID));
}

void OutOfPowerupsPopup::SetAmountVisible(bool visible) { m_amount->Owner()->SetActive(visible); }

void OutOfPreLevelBoostersPopup::CustomSetup(const IngameProduct& product) {
    m_currentLandingScreen =
        m_coreManager->HasTevikLevelInstance() ? "level_pre_level_booster" : "map_pre_level_booster";
    m_icon->SetSprite(m_boosterSkinHandler->GetBoosterIcon(product.itemID));
}

COMPONENT(OutOfPowerupsPopup);
COMPONENT(OutOfPreLevelBoostersPopup);

}  // namespace game::hud

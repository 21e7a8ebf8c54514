// CoinCountView shows the player's coins, with a button that opens the shop. Its template is ui/kit/CoinCount.
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/controls/CoinInfoButton.h"

namespace game::ui {

class CoinCountView : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override {
        f("m_coinCountText", m_coinCountText)("m_shopButton", m_shopButton)("m_coinInfoButton", m_coinInfoButton);
        f("m_analyticsContext", m_analyticsContext);
    }

    void OnEnabled() override {
        Signals::Connect<contracts::InventoryCoinsChangedEvent>(this, &CoinCountView::Refresh);
        Refresh();
        m_shopButton->OnClick().Add(this, &CoinCountView::OpenShop);
        SetupCoinInfoButton(m_coinInfoButton, m_servicePaymentActProvider, m_analyticsContext);
    }

    void OnDisabled() override {
        Signals::Disconnect<contracts::InventoryCoinsChangedEvent>(this, &CoinCountView::Refresh);
        if (m_shopButton) m_shopButton->OnClick().Remove(this, &CoinCountView::OpenShop);
        if (m_coinInfoButton) m_coinInfoButton->OnClick().Clear();
    }

private:
    void Refresh() { m_coinCountText->SetText(std::to_string(m_inventory->GetCoins())); }

    void OpenShop() {
        auto shop = m_popupService->Show<bases::ShopPopupBase>();
        if (shop && !m_analyticsContext.empty()) shop->SetLandingScreen(m_analyticsContext);
    }

    Ref<RichText> m_coinCountText;
    Ref<Button> m_shopButton, m_coinInfoButton;
    std::string m_analyticsContext;  // Names the screen that shows the counter.
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IServicePaymentActProvider> m_servicePaymentActProvider;
    Inject<contracts::IPopupService> m_popupService;
};

COMPONENT(CoinCountView);

}  // namespace game::ui

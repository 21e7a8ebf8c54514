// The two hosts of the shop view, and the prompt that leads to the web store.
#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"
#include "meta/shop/ShopView.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/CoinInfoButton.h"

namespace game::shop {

using namespace contracts;
using ui::PopupHost;

// Hosts the shop view in a popup. The view is created after OnStart, so the landing screen can be
// set before or after it exists.
class ShopPopup : public bases::ShopPopupBase {
public:
    void Describe(Fields& f) override {
        ShopPopupBase::Describe(f);
        f("shopRoot", m_shopRoot)("shopViewTemplate", m_shopViewTemplate);
        f("m_coinsArea", m_coinsArea)("m_coins", m_coins)("m_coinInfoButton", m_coinInfoButton);
    }

    void Init(const Ref<PopupHost>& host, const Content& content) override {
        ShopPopupBase::Init(host, content);
        // Hides the coin area while the popup for a finished purchase is open. Each connection
        // made here has its match in OnDestroyed; keep the two in step, or signals would still be
        // sent to a destroyed popup.
        Signals::Connect<ShopIAPBoughtPopupOpened>(this, &ShopPopup::HideCoins);
        Signals::Connect<ShopIAPBoughtPopupClosed>(this, &ShopPopup::ShowCoins);
        ui::SetupCoinInfoButton(m_coinInfoButton, m_servicePaymentActProvider, "Shop");
    }

    void OnStart() override {
        ShopPopupBase::OnStart();
        // The balance is read once, at start; nothing in this class refreshes the text later.
        m_coins->SetText(std::to_string(m_inventory->GetCoins()));
        StartRoutine(CreateView());
    }

    void OnDestroyed() override {
        Signals::Disconnect<ShopIAPBoughtPopupOpened>(this, &ShopPopup::HideCoins);
        Signals::Disconnect<ShopIAPBoughtPopupClosed>(this, &ShopPopup::ShowCoins);
        ShopPopupBase::OnDestroyed();
    }

    void SetLandingScreen(const std::string& landingScreen) override {
        // Kept for CreateView in case the view is not there yet. If it is, it gets the value at
        // once.
        m_landingScreen = landingScreen;
        if (m_shopView) m_shopView->SetLandingScreen(landingScreen);
    }

private:
    // The popup and the view each take a frame of their own to load.
    Routine CreateView() {
        co_await Frames(1);
        // Checked after the wait rather than before it, so a view made during that frame is not
        // doubled.
        if (m_shopView) co_return;
        // The template is an asset name here, resolved only now, whereas Store holds a direct
        // reference to its template.
        m_shopView = Instantiate(Assets::Get<ShopView>(m_shopViewTemplate), m_shopRoot, m_diContainer);
        m_shopView->SetParentPopup(this);
        m_shopView->SetLandingScreen(m_landingScreen);
    }

    void HideCoins() { m_coinsArea->SetActive(false); }

    void ShowCoins() { m_coinsArea->SetActive(true); }

    Ref<Entity> m_shopRoot, m_coinsArea;
    std::string m_shopViewTemplate, m_landingScreen;
    Ref<ShopView> m_shopView;
    Ref<RichText> m_coins;
    Ref<Button> m_coinInfoButton;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<IServicePaymentActProvider> m_servicePaymentActProvider;
};

COMPONENT(ShopPopup);

// The shop as a page of the home screen. The pager switches the page off and on, and the view outlasts that.
class Store : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("shopRoot", m_shopRoot)("shopViewTemplate", m_shopViewTemplate); }

    void OnEnabled() override {
        if (m_shopView) return;
        m_shopView = Instantiate(m_shopViewTemplate, m_shopRoot, m_container);
        // Set only when the view is created, so coming back to the page does not send the view to
        // its landing screen again.
        m_shopView->SetLandingScreen("store_from_tab");
    }

private:
    Ref<Entity> m_shopRoot;
    Ref<ShopView> m_shopViewTemplate, m_shopView;
    Inject<Container> m_container;
};

COMPONENT(Store);

// Shows the bonus and offers a way to the shop. Setup has to follow Show, and its action runs only
// through GoToShop, so closing the popup in another way drops it.
class DirectIAPPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        f("m_bonusValue", m_bonusValue);
        f.Operation("GoToShop", this, &DirectIAPPopup::GoToShop);
    }

    void Setup(const std::string& bonusValue, Action<> onProceed) {
        m_bonusValue->SetArgument("bonus", bonusValue);
        m_onProceedAction = std::move(onProceed);
    }

    void GoToShop() {
        // The action is taken out before it is called, so a second press cannot run it again. It
        // runs before Close, and so before the close actions that finish the landing step.
        if (auto proceed = std::exchange(m_onProceedAction, {})) proceed();
        Close();
    }

private:
    Ref<ui::LocalizedRichText> m_bonusValue;
    Action<> m_onProceedAction;
};

COMPONENT(DirectIAPPopup);

// This step of the landing screen tells each player once that the web store gives more coins.
class DirectIAPCheck : public Object, public ILandingScreenEventSource {
public:
    bool WantsToRun(LandingScreenEventTypes) override {
        int requiredLevel = m_gameParameters->Data()->DirectIAPRequiredSagaLevel;
        // A required level of 0 or less turns the step off. With 20 required, a player at level 19
        // is passed over and one at 20 qualifies.
        return requiredLevel > 0 && m_inventory->GetSagaLevel() >= requiredLevel;
    }

    void StartLandingScreenEvent(const Ref<LandingScreenEvent>& step) override {
        auto pager = Scenes::Find<shell::ScrollNavigationHandler>();
        // The step has to be completed on this path too, or the landing screen would go on waiting
        // for it. SHOWN stays unset here, so a player whose payments were not ready yet gets
        // another chance later.
        if (!pager || m_userPrefs->GetBool(SHOWN) || !m_paymentsHandler->IsFastSpringInitialized())
            return step->Complete(/*popupOpened=*/false);

        // Set as the popup opens, so it counts as shown even if the player closes it without going
        // to the shop.
        m_userPrefs->SetBool(SHOWN, true);
        auto analytics = analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Info", "directiap");
        auto popup = PopupHost::Show<DirectIAPPopup>(ui::PopupContent(), analytics);
        popup->Setup(std::to_string(m_gameParameters->Data()->FastSpringDirectIAPPopupBonusAmount), [pager] {
            // Checked again because the home screen may be gone by the time the player presses the
            // button.
            if (pager) pager->ScrollToShopScreen();
        });
        // Completes the step when the popup closes, whether or not the player went to the shop.
        // The lambda holds its own reference to the step until then.
        popup->OnCloseActions().push_back([step] { step->Complete(/*popupOpened=*/true); });
    }

private:
    static constexpr const char* SHOWN = "DirectIAPPopupShown";

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<IUserPrefs> m_userPrefs;
    Inject<payments::IPaymentsHandler> m_paymentsHandler;
};

static void InstallDirectIAPCheck(Container& c) {
    c.Single<DirectIAPCheck>();
    landing::BindDirectRule<DirectIAPCheck>(c, LandingScreenEventTypes::DirectIAPCheck);
}

INSTALLER("App", InstallDirectIAPCheck);

}  // namespace game::shop

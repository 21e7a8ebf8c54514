// The plant's tile in the shop. It comes with the offer and goes with its end, also while the shop is open.
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "events/kinds/multiday/XDayPopups.h"
#include "events/kinds/multiday/XDayPurchaseOptionControl.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "framework/ui/localisation/Localizer.h"
#include "meta/shop/ShopView.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/assets/ContainerExtensions.h"
#include "shared/contracts/IPopupService.h"

namespace game::events::multiday {
namespace {

using shop::ShopView;

const std::string KEY = assets::ContainerExtensions::X_DAY_OFFER_BUNDLE;

// It follows the offer only while it can be seen.
class XDayShopTile : public ui::ControlBase {
public:
    void OnEnabled() override {
        OnDisableDisposables.Add(
            m_dataProvider->CreateStateUpdateObservable()->Subscribe([this](XDayEventStates) { Refresh(); }));
        OnDisableDisposables.Add(ui::Localizer::Instance()->OnLocalizationChanged().Add(this, &XDayShopTile::Refresh));
        Refresh();
        FlushAsync(OnDisableTokenSource.Token()).Forget();
    }

private:
    void Refresh() {
        auto state = m_dataProvider->GetCurrentEventState();
        auto option = m_dataProvider->GetShopPurchaseOption();
        if (state == XDayEventStates::None || !option) return;
        m_shown = m_dataProvider->Purchase();
        Owner()->Find<XDayPurchaseOptionControl>()->SetModel(New<XDayPurchaseControlModel>(
            option, m_states->Create(state), state, m_dataProvider->CurrentEvent()->payoutDays));
        if (state == XDayEventStates::ReadyToClaim && m_dataProvider->PrefsStateDataContainer().NeedToShowTheTutorial())
            ShowTutorialAsync(OnDisableTokenSource.Token()).Forget();
    }

    Task<> FlushAsync(CancelToken ct) {
        constexpr float PERIOD_SECONDS = 10;
        for (;;) {
            co_await Delay(PERIOD_SECONDS, ct);
            co_await runtime::AttachExternalCancellation(m_operationManager->FlushAsync(), ct);
            if (m_dataProvider->Purchase() != m_shown) Refresh();
        }
    }

    Task<> ShowTutorialAsync(CancelToken ct) {
        constexpr Vec2 ARROW_OFFSET{185, -300};  // Below the button, from the middle of the tile.
        if (std::exchange(m_dataProvider->TutorialIsShowing, true)) co_return;

        struct Ending {
            XDayOfferEventDataProvider& provider;

            ~Ending() { provider.TutorialIsShowing = false; }
        } ending{*m_dataProvider};

        while (!IsInView(Owner())) co_await NextFrame(ct);
        // By now the tile may show something that has no button to point at.
        bool hasButton = static_cast<bool>(Owner()->FindInChildren<Button>());
        if (!hasButton || !m_dataProvider->PrefsStateDataContainer().NeedToShowTheTutorial()) co_return;
        // The lesson lifts the whole tile above its shade, and only a part may be in view.
        if (auto shop = Owner()->FindInParents<ScrollView>()) shop->ScrollTo(Owner());
        auto popup = m_popupService->ShowFromFactory<RewardClaimTutorialPopup>(
            [factory = Ref(m_rewardTutorialFactory)] { return factory->Create(); });
        auto offer = m_dataProvider->CurrentEvent();
        if (!popup || !offer) co_return;
        popup->ShowTexts(offer->payoutDays);
        co_await popup->HighlightAsync(Owner(), ct, ARROW_OFFSET, /*arrowAngle=*/0,
                                       [provider = Ref<XDayOfferEventDataProvider>(m_dataProvider)] {
                                           provider->PrefsStateDataContainer().SetTutorialShown();
                                       });
    }

    std::optional<OptionPurchasedData> m_shown;
    Inject<XDayOfferEventDataProvider> m_dataProvider;
    Inject<Factory<XDayPurchaseControlStateBase, XDayEventStates>> m_states;
    Inject<Factory<RewardClaimTutorialPopup>> m_rewardTutorialFactory;
    Inject<contracts::IPopupService> m_popupService;
    Inject<server::ClientOperationManager> m_operationManager;
};

class XDayShopExtension : public Object, public shop::IShopViewExtension, public IInitialize, public IDisposable {
public:
    void Initialize() override {
        m_onState =
            m_dataProvider->CreateStateUpdateObservable()->Subscribe({this, &XDayShopExtension::OnStateChanged});
    }

    void Dispose() override { m_onState->Dispose(); }

    void OnBuildingShop(const Ref<ShopView>& view) override {
        std::erase_if(m_shops, [&](auto& shop) { return !shop.view || shop.view == view; });
        m_shops.push_back({view, nullptr});
        if (m_dataProvider->GetCurrentEventState() != XDayEventStates::None) AddTile(m_shops.back());
    }

    void OnShopInitialized(const Ref<ShopView>&) override {}

private:
    struct Shop {
        Ref<ShopView> view;
        Ref<Entity> tile;
    };

    void OnStateChanged(XDayEventStates state) {
        std::erase_if(m_shops, [](auto& shop) { return !shop.view; });
        for (auto& shop : m_shops) {
            bool isOffered = state != XDayEventStates::None;
            if (isOffered == bool(shop.tile)) continue;
            if (isOffered) {
                AddTile(shop);
            } else {
                shop.view->UnregisterItem(KEY);
                Destroy(std::exchange(shop.tile, {}));
            }
            if (shop.view->ProductListBuilt()) shop.view->ShowShopItems(ShopView::ShopSortingType::Truncated);
        }
    }

    void AddTile(Shop& shop) {
        shop.tile = m_controls->Create()->Owner();
        shop.tile->SetParent(shop.view->HighlightBundleArea(), Keep::Local);
        shop.tile->SetName(KEY);
        shop.view->RegisterItem(KEY, shop.tile);
    }

    std::vector<Shop> m_shops;
    Ref<IDisposable> m_onState;
    Inject<XDayOfferEventDataProvider> m_dataProvider;
    Inject<Factory<XDayPurchaseOptionControl>> m_controls{"XDayShop"};
};

void InstallShopTile(Container& c) { c.Single<XDayShopExtension, shop::IShopViewExtension>(); }

COMPONENT(XDayShopTile);
INSTALLER("App", InstallShopTile);

}  // namespace
}  // namespace game::events::multiday

// What the buttons of the resource bar open: the shop, the lives offer, the received lives and the settings.
#include "engine/core/Json.h"
#include "engine/net/Network.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/LifeManager.h"
#include "meta/shell/bars/ResourceBar.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::shell {

using namespace contracts;
using analytics::AnalyticsUtils;
using ui::MetaNavigationState;
using ui::PopupHost;

namespace {

constexpr const char* LIVES_PLACEMENT = "map_lives";

Parameters AnalyticsAt(const std::string& location) {
    return AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Meta", location);
}

void OpenReceivedLives(Parameters analytics = {}, Action<int> onClosed = {}) {
    Signals::Send(OpenReceivedLivesPopupEvent{LIVES_PLACEMENT, std::move(analytics), std::move(onClosed)});
}

}  // namespace

void ResourceBar::SetupInfoButton() {
    m_coinInfoButton->Owner()->SetActive(m_servicePaymentActProvider->IsServicePaymentActEnabled());
}

void ResourceBar::ShowCoinBalance() { m_servicePaymentActProvider->ShowCoinBalancePopup("Meta"); }

void ResourceBar::OpenSettings() {
    auto popup = PopupHost::Show<ISettingsPopup>(ui::PopupContent(), AnalyticsAt(AnalyticsUtils::LOCATION_TOP_OPTIONS));
    if (popup) popup->Setup(m_supportTicketsUpdated);
}

void ResourceBar::OpenShop() {
    PopupHost::Instance()->SendPopupAnalytics("OpenShop", AnalyticsAt(AnalyticsUtils::LOCATION_TOP_COINS));
    ScrollToShop();
}

void ResourceBar::ScrollToShop() {
    // The bar also shows above the shop of a level, where there are no pages.
    if (auto pager = Scenes::Find<ScrollNavigationHandler>()) pager->ScrollToShopScreen();
}

void ResourceBar::OutOfCoins(Action<> callback) {
    if (m_gameParameters->Data()->disableOutOfCoinsPopup) return ScrollToShop();
    auto popup = PopupHost::Show<IOutOfCoinsPopup>();
    if (!popup) return;
    popup->Callback1().Add([self = Ref<ResourceBar>(this), popup] {
        self->ScrollToShop();
        popup->Close();
    });
    popup->Callback2().Add([callback, popup] {
        if (callback) callback();
        popup->Close();
    });
}

bool ResourceBar::IsLivesAdAvailable() {
    return m_osprinServices->IsLoggedIn() && m_osprinServices->InternetReachability() != Reachability::None &&
           m_osprinServices->OsprinAds()->IsAdsReady(m_gameParameters->Data()->outOfMovesPlacement);
}

Parameters ResourceBar::LivesOfferAnalytics(const std::string& uiSource) {
    Json options;
    options.Set("ad_available", IsLivesAdAvailable());
    options.Set("free_lives_available", m_inboxManager->LivesCount() > 0);
    auto analytics = AnalyticsAt(uiSource);
    analytics.Set("popup_options", options.Write());
    return analytics;
}

bool ResourceBar::HasFullLives() {
    return m_lifeManager->IsUnlimitedLivesEnabled() ||
           m_lifeManager->GetLives(/*updateLives=*/true) >=
               m_lifeManager->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true);
}

void ResourceBar::OpenLivesFromButton() { OpenLives(); }

void ResourceBar::OpenLives(const std::string& uiSource, Action<> onLivesAvailable) {
    if (HasFullLives()) {
        if (m_teamManager->HasTeam()) OpenReceivedLives();
        return;
    }
    auto product = m_gameParameters->GetIngameProduct(m_lifeRefillProductName);
    if (!product) return LogError("[ResourceBar] Error getting ingame product: " + m_lifeRefillProductName);
    auto offer = PopupHost::Show<IOutOfLivesPopup>(ui::PopupContent(), LivesOfferAnalytics(uiSource));
    if (!offer) return;
    offer->Setup(*product, /*hideCoinCounter=*/true, LIVES_PLACEMENT);

    Ref<ResourceBar> self(this);
    Action<> finish = [self, offer, onLivesAvailable] {
        if (onLivesAvailable && self->m_lifeManager->HasAnyKindOfLives()) onLivesAvailable();
        if (offer) offer->Close();
    };
    offer->OnFreeLivesClicked().Add([uiSource, finish] {
        OpenReceivedLives(AnalyticsAt(uiSource), [finish](int claimedCount) {
            if (claimedCount >= 1) finish();
        });
    });
    offer->Callback1().Add([=, answered = std::make_shared<bool>(false)] {
        if (std::exchange(*answered, true)) return;  // A second tap must not pay again.
        self->BuyLives(*product, *offer, [=] { self->OpenLives(uiSource, onLivesAvailable); });
        finish();
    });
    offer->Callback2().Add(finish);
    offer->Callback3().Add(finish);
}

void ResourceBar::BuyLives(const parameters::IngameProduct& product, ui::IPopup& offer, Action<> reopen) {
    if (m_inventory->GetCoins() < product.costAmount)
        offer.OnCloseActions().push_back([self = Ref<ResourceBar>(this), reopen] { self->OutOfCoins(reopen); });
    else if (m_inventory->ApplyInventoryPurchaseOperation(m_lifeRefillProductName) ==
             records::ClientOperationResult::Succeed)
        m_lifeManager->ConsumeLifeRefillProduct(product, "HardCoin", LIVES_PLACEMENT);
}

// --- ReceivedLivesButton

bool ReceivedLivesButton::IsHiddenTab(int screenIndex) {
    auto screen = static_cast<MetaNavigationState::ScreenType>(screenIndex);
    return screen == MetaNavigationState::ScreenType::Album || screen == MetaNavigationState::ScreenType::Leaderboard;
}

void ReceivedLivesButton::Describe(Fields& f) { STORED(m_root, m_countText); }

void ReceivedLivesButton::OnAwake() {
    m_subscriptions.Add(Find<Button>()->OnClick().Add(this, &ReceivedLivesButton::OnClick));
    m_subscriptions.Add(m_inboxManager->OnInboxUpdated().Add(this, &ReceivedLivesButton::Refresh));
    m_subscriptions.Add(m_teamManager->RaiseTeamUpdated().Add(this, &ReceivedLivesButton::Refresh));
    m_subscriptions.Add(MetaNavigationState::OnScreenChangeStart().Add(this, &ReceivedLivesButton::OnScreenChange));
    m_subscriptions.Add(MetaNavigationState::OnScreenChanged().Add(this, &ReceivedLivesButton::OnScreenChange));
    Refresh();
}

void ReceivedLivesButton::OnDestroyed() {
    m_subscriptions.Dispose();
    SceneBehaviour::OnDestroyed();
}

void ReceivedLivesButton::Refresh() {
    int count = m_teamManager->HasTeam() ? m_inboxManager->LivesCount() : 0;
    Root()->SetActive(count > 0 && !IsHiddenTab(MetaNavigationState::CurrentScreenIndex()));
    m_countText->SetText(std::to_string(count));
}

void ReceivedLivesButton::OnClick() { OpenReceivedLives(); }

COMPONENT(ReceivedLivesButton);

}  // namespace game::shell

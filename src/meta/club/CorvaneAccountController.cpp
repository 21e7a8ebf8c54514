/*
 * Club rewards arrive as inventory bundles, and every path here ends in
 * CheckInventoryAndShowRewards, which claims them and shows them in one popup. A return from the
 * club's page, or a club without a page, leads through RefreshRewards: it sends the sign-in reward
 * operation if needed, then fetches the wallet, then searches the inventory. A successful server
 * login starts a separate claim for a sign-in not yet rewarded, and a landing screen event
 * searches the inventory directly. The stored flag LoggedInBeforeStorageItem links these paths and
 * stops further requests for the sign-in reward.
 */
#include "meta/club/CorvaneAccountController.h"

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "foundation/records/ItemSums.h"
#include "framework/signals/Reactive.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/club/ClubViews.h"
#include "platform/social/LoginNetworks.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "server/queue/NewState.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICorvaneAccount.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::club {

using records::InventoryItemBundle;
using server::RequestType;
using Source = records::InventoryItemBundleSourceType;

static constexpr int DEFAULT_REWARD_AMOUNT = 100;

// Needs at least one bundle because of front(). Only the first Id and the items are carried over,
// so the result serves for display and cannot stand for the other bundles in a claim.
static InventoryItemBundle Combine(const std::vector<InventoryItemBundle>& bundles) {
    InventoryItemBundle combined;
    combined.Id = bundles.front().Id;
    for (auto& bundle : bundles) AddItems(combined.Items, bundle.Items);
    return combined;
}

void CorvaneAccountController::Initialize() {
    m_focusSubscription =
        m_hardwareEvents->OnAppFocus()->Subscribe({this, &CorvaneAccountController::OnApplicationFocus});
    m_loginSubscription =
        Signals::Connect(contracts::EventKeyOnOsprinLoginSuccess, [this] { StartRoutine(ClaimMissedLoginReward()); });
}

// --- What is offered

bool CorvaneAccountController::HasLoggedInBeforeOnThisDeviceWithThisPlayer() {
    return m_userPrefs->GetBool(LoggedInBeforeStorageItem);
}

// A connected account is required in both cases. The stored flag can replace the account's own
// login state, but not the connection.
bool CorvaneAccountController::IsLoggedIn() {
    return m_osprinServices->IsCorvaneAccountConnected() &&
           (m_osprinServices->IsCorvaneAccountLoggedIn() || HasLoggedInBeforeOnThisDeviceWithThisPlayer());
}

bool CorvaneAccountController::IsHalvexEnabled() { return m_gameParameters->Data()->HalvexEnabled; }

bool CorvaneAccountController::IsHalvexEnabledInMeta() {
    if (!IsHalvexEnabled()) return false;
    auto parameters = m_gameParameters->Data();
    // Bought coins that still wait in unclaimed bundles count too. With a limit of 100, 30 waiting
    // and 80 paid coins make 110 and pass; exactly 100 passes as well.
    int waiting = m_inventory->GetItemCountInBundles(Source::IAP, records::ItemType::Currency,
                                                     records::InventoryStrings::CurrencyHardCoin);
    return waiting + m_inventory->GetPaidCoins() >= parameters->HalvexMetaBadgeVisibilityHardCurrencyLimit &&
           m_coreProgress->CurrentSagaLevel() >= parameters->HalvexEnabledSagaLevel;
}

bool CorvaneAccountController::IsHalvexShopButtonEnabled() {
    auto parameters = m_gameParameters->Data();
    return Scenes::Active()->Name() != "CoreLevel" && IsLoggedIn() && parameters->HalvexEnabled &&
           parameters->HalvexInShopEnabled;
}

int CorvaneAccountController::GetRewardAmount() {
    auto items = m_rewardManager->GetCorvaneAccountRewardFromRewardConfig();
    // Without a configured reward the label shows 100. Otherwise the first item's count is taken
    // and further items are ignored.
    return items.empty() ? DEFAULT_REWARD_AMOUNT : items.front().count;
}

void CorvaneAccountController::ConnectToCorvaneAccount() {
    m_loginNetworks->LoginToNetwork(contracts::NetworkProvider::ProviderCorvaneAccount);
    m_userPrefs->SetBool("login_location", true);
}

// --- The club's page

void CorvaneAccountController::OpenHalvex(const std::string& landingScreen, const std::string& buttonAction) {
    auto target = m_gameParameters->Data()->HalvexUrl;
    if (target.empty())  // This club has no page, so the player gets at once what would wait after a visit.
        RefreshRewards();
    else if (m_redirects->IsRedirectionWithLoginSupported(target))
        OpenWithLoginSupportedAsync(target, landingScreen, buttonAction).Forget();
    else
        OpenUrl(target, landingScreen, buttonAction);
}

// The strings are taken by value because the coroutine outlives the call that started it. If no
// address with a sign-in can be made, target keeps the plain one and the page opens anyway.
Task<> CorvaneAccountController::OpenWithLoginSupportedAsync(std::string target, std::string landingScreen,
                                                             std::string buttonAction) {
    try {
        target = co_await m_redirects->GenerateRedirectionUrlWithLoginAsync(m_osprinServices->Session(), target);
    } catch (...) { LogException("The club's address with a sign-in", std::current_exception()); }
    if (Ref(this)) OpenUrl(target, landingScreen, buttonAction);
}

void CorvaneAccountController::OpenUrl(const std::string& target, const std::string& landingScreen,
                                       const std::string& buttonAction) {
    // Both members must be set before the analytics call that reads them. They are kept for the
    // matching event when the player returns.
    m_storeOpenLandingScreen = landingScreen;
    m_storeOpenButton = buttonAction;
    SendFocusAnalytics(/*focusReturn=*/false);
    // Set before the page opens, so that the focus event on the way back finds it.
    m_shouldRefreshBilling = true;
    Machine::OpenUrl(target);
}

// Sends the configured address, even where the address really opened was generated with a sign-in.
void CorvaneAccountController::SendFocusAnalytics(bool focusReturn) {
    m_analyticsManager->SendAnalyticsEvent("app_focus_change", {{"type", focusReturn ? "recover" : "redirect"},
                                                                {"landing_screen", m_storeOpenLandingScreen},
                                                                {"external_url", m_gameParameters->Data()->HalvexUrl},
                                                                {"external_url_name", "Halvex"},
                                                                {"action", m_storeOpenButton}});
}

// Gaining focus before the club was ever opened does nothing. After that, each return to the game
// reports the last place of opening and looks for rewards again.
void CorvaneAccountController::OnApplicationFocus(bool focused) {
    if (!focused || !m_shouldRefreshBilling) return;
    SendFocusAnalytics(/*focusReturn=*/true);
    RefreshRewards();
}

// --- Rewards

void CorvaneAccountController::RefreshRewards() {
    if (IsHalvexEnabled() && m_osprinServices->IsCorvaneAccountConnected()) TryClaimHalvexRewards();
}

// A sign-in that ends in another game, or with the game, has not been rewarded yet. The server pays each player once.
Routine CorvaneAccountController::ClaimMissedLoginReward() {
    co_await ui::UntilHomeIsSeen();
    // Checked after the wait, because the account or the flag may have changed before home was
    // seen.
    if (!IsHalvexEnabled() || !m_osprinServices->IsCorvaneAccountConnected() ||
        HasLoggedInBeforeOnThisDeviceWithThisPlayer())
        co_return;
    m_clientOperationManager->ApplyOperation(New<server::CorvaneAccountConnectReward>(/*mayBePaid=*/true));
    server::FetchNewState(m_clientOperationManager.Get(), [this] {
        // Operations left in the queue mean that the claim may not have reached the server, so the
        // flag stays unset.
        if (m_clientOperationManager->QueueSize() > 0) return;  // The next login tries again.
        CheckInventoryAndShowRewards();
        // Set even if no bundle was found: the player may have been paid earlier, and without the
        // flag each login would ask again.
        m_userPrefs->SetBool(LoggedInBeforeStorageItem, true);
    });
}

// A failed flush does not stop the chain. The inventory is then searched as it is.
void CorvaneAccountController::TryClaimHalvexRewards() {
    if (HasLoggedInBeforeOnThisDeviceWithThisPlayer()) return OnLoginRewardSent(true);
    m_clientOperationManager->ApplyOperation(New<server::CorvaneAccountConnectReward>());
    m_clientOperationManager->Flush({this, &CorvaneAccountController::OnLoginRewardSent}, RequestType::Mandatory);
}

void CorvaneAccountController::OnLoginRewardSent(bool) {
    m_clientOperationManager->Flush({this, &CorvaneAccountController::OnWalletReceived}, RequestType::Wallet);
}

void CorvaneAccountController::OnWalletReceived(bool) {
    // The text answers a tap that would otherwise show nothing. With a page, the player has
    // already seen the club, and an empty result stays silent.
    CheckInventoryAndShowRewards([hasPage = !m_gameParameters->Data()->HalvexUrl.empty()](bool wasShown) {
        if (!wasShown && !hasPage) ui::PopupHost::ShowFloatingText("LOYALTY_CLUB/nothingNew");
    });
}

// The event completes in every case: at once with false if nothing is shown, otherwise with true
// when the popup closes.
void CorvaneAccountController::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    CheckInventoryAndShowRewards([evt](bool wasShown) { evt->Complete(wasShown); });
}

// Returns copies, so the claims that follow do not walk the inventory's own list. The login
// identifier may stand anywhere in the Id, but a purchase must begin with its prefix: "HALVEX_1"
// from IAP counts, "MY_HALVEX_1" does not.
std::vector<InventoryItemBundle> CorvaneAccountController::CollectBundles() {
    std::vector<InventoryItemBundle> found;
    for (auto& bundle : m_inventory->InventoryItems()->Bundles()) {
        bool isLoginReward = bundle->Source == Source::OneTimeReward &&
                             bundle->Id.find(CorvaneAccountLoginBundleIdentifier) != std::string::npos;
        // Finding this bundle proves that the reward has arrived, whichever path led here, so the
        // flag is set even before the claim.
        if (isLoginReward) m_userPrefs->SetBool(LoggedInBeforeStorageItem, true);
        if (isLoginReward ||
            (bundle->Source == Source::IAP && bundle->Id.starts_with(CorvaneAccountIAPBundleIdentifier)))
            found.push_back(*bundle);
    }
    return found;
}

void CorvaneAccountController::CheckInventoryAndShowRewards(Action<bool> onComplete) {
    if (!onComplete) onComplete = [](bool) {};
    auto bundles = CollectBundles();
    if (bundles.empty()) return onComplete(false);
    // Each bundle is claimed under its own Id, before they are merged and that Id is lost.
    for (auto& bundle : bundles) m_rewardManager->ClaimReward(bundle.Id, /*flagEventClaimed=*/false);
    auto combined = Combine(bundles);
    for (auto& item : combined.Items)
        if (records::ItemType type; TryParseEnum(item.ItemType(), type))
            inventory::InventoryBase::SendItemChangedEvent(type, item.itemID);

    auto popup = ui::PopupHost::Show<HalvexDirectRewardsPopup>();
    // The bundles are already claimed here, so false means that nothing was shown, not that
    // nothing was received.
    if (!popup) return onComplete(false);
    popups::DirectRewardsPopupModelBase model;
    model.reward = m_rewardManager->CreateRewardFromBundle(combined);
    popup->Setup(model);
    popup->OnCloseActions().push_back([onComplete] { onComplete(true); });
}

// Registers the controller behind its interface and ties it to the HalvexIAPCheck event, which
// StartLandingScreenEvent answers.
static void InstallCorvaneAccountController(Container& c) {
    c.Single<CorvaneAccountController, contracts::ICorvaneAccountController>();
    landing::BindDirectRule<CorvaneAccountController>(c, contracts::LandingScreenEventTypes::HalvexIAPCheck);
}

INSTALLER("App", InstallCorvaneAccountController);

}  // namespace game::club

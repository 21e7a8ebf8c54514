// Decides when the maker's loyalty club is offered, opens its web page, and hands out the reward for the first sign-in
// and what the player has bought in the club.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/ISocial.h"

namespace game::contracts {
class ICorvaneAccountRedirects;
}  // namespace game::contracts

namespace game::server {
class ClientOperationManager;
}

namespace game::social {
class LoginNetworks;
}

namespace game::club {

class CorvaneAccountController : public Object,
                                 public IInitialize,
                                 public contracts::ICorvaneAccountController,
                                 public contracts::ILandingScreenEventSource {
public:
    static constexpr const char* LoggedInBeforeStorageItem = "LoggedInBeforeStorageItem";
    static constexpr const char* CorvaneAccountLoginBundleIdentifier = "CorvaneAccountLogin";
    static constexpr const char* CorvaneAccountIAPBundleIdentifier = "HALVEX_";

    void Initialize() override;

    bool HasLoggedInBeforeOnThisDeviceWithThisPlayer() override;  // True once the sign-in reward was received here.
    bool IsLoggedIn() override;
    bool IsHalvexEnabled() override;
    bool IsHalvexEnabledInMeta() override;
    bool IsHalvexShopButtonEnabled() override;
    int GetRewardAmount() override;
    void ConnectToCorvaneAccount() override;
    void OpenHalvex(const std::string& landingScreen, const std::string& buttonAction) override;

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    void RefreshRewards();
    // Claims the bundles of the account and the club, and shows them as one. onComplete gets whether there were any.
    void CheckInventoryAndShowRewards(Action<bool> onComplete = {});

private:
    Task<> OpenWithLoginSupportedAsync(std::string target, std::string landingScreen, std::string buttonAction);
    void OpenUrl(const std::string& target, const std::string& landingScreen, const std::string& buttonAction);
    void SendFocusAnalytics(bool focusReturn);
    void OnApplicationFocus(bool focused);
    Routine ClaimMissedLoginReward();
    void TryClaimHalvexRewards();
    void OnLoginRewardSent(bool);
    void OnWalletReceived(bool);
    std::vector<records::InventoryItemBundle> CollectBundles();

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    Inject<social::LoginNetworks> m_loginNetworks;
    Inject<contracts::ICorvaneAccountRedirects> m_redirects;
    Ref<IDisposable> m_focusSubscription;
    Token m_loginSubscription;
    bool m_shouldRefreshBilling = false;                      // It stays true once the club's page was opened.
    std::string m_storeOpenLandingScreen, m_storeOpenButton;  // Where that happened last.
};

}  // namespace game::club

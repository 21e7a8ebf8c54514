// OsprinSessionManager logs the player in: it restores or registers the player, loads the configuration, and then
// sends "OnOsprinLoginSuccess" or "OnOsprinLoginFailed".
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Routine.h"
#include "platform/osprin/Session.h"
#include "shared/Forward.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::attribution {
class ISingularAnalytics;
}

namespace game::consent {
class PlayerConsents;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::social {
class LoginNetworks;
}

namespace game::sdk {

class OsprinServices;

ENUM(UserLoginStatus, Unknown, NotRegistered, SameUser, NewUser, SwitchedUser, UpgradedUser)

class OsprinSessionManager : public Object, public contracts::IOsprinSessionManager {
public:
    static constexpr const char* KeyCachedNetworkInfo = "OsprinNetworkInfo";
    static constexpr float LoginTimeoutSeconds = 20;

    // The network that the player signed in with last.
    struct NetworkInfo {
        osprin::NetworkProvider network{};
        std::string id{}, token{}, authCode{};
        bool loginWithCredentials = false;  // The next login uses this network in place of the stored session.

        void Describe(Fields& f);
    };

    UserLoginStatus CurrentUserLoginStatus = UserLoginStatus::Unknown;

    void Init();
    void StartLogin(Action<> onComplete);  // During a login it does nothing, and onComplete is not called.
    void Logout();                         // Abandons a running login. The SDK's session stays.
    void DeleteCurrentUser();
    void InitializeServices();

    Task<> RegisterPlayerAsync(CancelToken ct = {});
    Routine RegisterPlayer();
    Task<> RestoreSessionAsync(std::string sessionToken, CancelToken ct = {});
    Task<> LoginWithNetworkAsync(NetworkInfo network, CancelToken ct = {});

    bool IsLoggedIn() const override { return m_isLoggedIn; }

    void SetIsLoggedIn(bool value) { m_isLoggedIn = value; }

    bool IsLoggingIn() const override { return m_isLoggingIn; }

    bool IsReloadingFromCloudSave() const override { return m_isReloadingFromCloudSave; }

    void SetIsReloadingFromCloudSave(bool value) { m_isReloadingFromCloudSave = value; }

    bool IsPlayerBanned() const override { return m_playerBanned; }

    void SetIsPlayerBanned(bool banned) override { m_playerBanned = banned; }

    // --- Networks
    std::optional<NetworkInfo> LoadCachedNetworkInfo();
    void SaveCachedNetworkInfo(const std::optional<NetworkInfo>& info);  // It is stored encrypted.
    bool HasNetworkInfo(osprin::NetworkProvider network);                // The stored record is complete.
    bool IsNetworkConnected(osprin::NetworkProvider network);
    bool IsAnyNetworkConnected() override;

    // --- Consents
    void CheckUserConsents();
    Task<bool> CheckConsentsAsync(CancelToken ct = {});  // Returns whether a dialog was shown.
    bool ShouldRunStartupConsentCheck() const override;

private:
    Task<> RunLogin(Action<> onComplete, CancelToken ct);
    Task<bool> DoLoginAsync(CancelToken ct);  // Returns false if it gave up and asked for a re-login.
    Task<> RestoreOrRegister(CancelToken ct);
    Task<> ReclaimAsync(CancelToken ct);
    Task<bool> RestoreFormerAsync(CancelToken ct);
    Task<bool> WaitForPreferences(CancelToken ct);
    bool StartOver();
    void StartPlayerServices();
    void AnnounceOutcome();
    void StoreRefreshToken();

    bool m_isLoggedIn = false, m_isLoggingIn = false, m_isReloadingFromCloudSave = false;
    bool m_playerDeleted = false, m_playerBanned = false, m_playerUnknown = false;
    CancelSource m_login;
    Inject<OsprinServices> m_services;
    Inject<prefs::UserPreferences> m_userPrefs;
    Inject<contracts::IPlayerManager> m_playerManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<attribution::ISingularAnalytics> m_singularAnalytics;
    Inject<consent::PlayerConsents> m_consents;
    Inject<social::LoginNetworks> m_networks;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<server::ClientOperationManager> m_clientOperationManager;
};

}  // namespace game::sdk

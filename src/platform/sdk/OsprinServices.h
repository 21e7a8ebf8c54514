// OsprinServices is the facade through which the whole game reaches the platform's SDK. Each login builds its SDK
// objects anew, so nobody keeps them. Code below this layer uses contracts::IOsprinServices.
#pragma once
#include "engine/core/Container.h"
#include "platform/osprin/Session.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/ISystemState.h"

namespace game::osprin {
class Analytics;
class AppConfiguration;
class Consents;
class GameLogs;
}  // namespace game::osprin

namespace game::ads {
class OsprinAds;
}

namespace game::attribution {
class OsprinUserSkillsAnalytics;
}

namespace game::config {
class IAppConfigManager;
struct OsprinAppConfigData;
}  // namespace game::config

namespace game::consent {
class PlayerConsents;
class TrackingAuthorizationHandler;
}  // namespace game::consent

namespace game::contracts {
class ILevelCompletionStatistics;
class IPlayerSafety;
class IUserPrefs;
}  // namespace game::contracts

namespace game::payments {
class OsprinPayments;
}

namespace game::recommendation {
class MachineLearning;
}

namespace game::sdk {

class OsprinAssets;
class OsprinSessionManager;

// The last step of the SDK and how it went, for the code in the network error popup.
ENUM(OsprinState, NA, Register, Restore, LoginNetwork, ConnectNetwork, Ads, Payments)
ENUM(ErrorStatus, NA, Running, Success, Error)

class OsprinServices : public Object,
                       public contracts::IOsprinServices,
                       public contracts::IOsprinServiceServiceLocator,
                       public contracts::ISystemState {
public:
    static constexpr const char* KeyOsprinSessionCount = "OsprinSessionCount";

    bool DebugFailVideoReward = false, DebugAdsAvailable = false;

    // --- The life of the session
    void SetParameters(osprin::IdentitySessionParameters parameters) { m_rcsParams = std::move(parameters); }

    void StartSession() { StartLogin(); }

    void StartLogin();
    void RetryLogin(bool force) override;
    void Init();
    void Cleanup();
    void InitialiseAds();
    void OnResume();

    Actions<>& OnLogin() override { return m_onLogin; }

    // --- The SDK's objects, which are null before the first login
    Ref<contracts::IOsprinServices> Services() override { return this; }

    Ref<osprin::Session> Session() override { return m_session; }

    Ref<osprin::Consents> Consents() const { return m_consents; }

    Ref<osprin::AppConfiguration> AppConfig() const { return m_appConfig; }

    Ref<osprin::GameLogs> GameLogs() const { return m_gameLogs; }

    void SetGameLogs(Ref<osprin::GameLogs> gameLogs) { m_gameLogs = std::move(gameLogs); }

    Ref<sdk::OsprinSessionManager> SessionManager() const { return m_sessionManager.Get(); }

    Ref<payments::OsprinPayments> OsprinPayments() const { return m_osprinPayments.Get(); }

    Ref<contracts::IOsprinAnalytics> Analytics() override;
    Ref<contracts::IOsprinSessionManager> OsprinSessionManager() override;
    Ref<contracts::IOsprinAssets> OsprinAssets() override;
    Ref<contracts::IOsprinAds> OsprinAds() override;

    // --- The player
    bool IsLoggedIn() override;
    bool IsLoginInProgress() override;
    bool IsFacebookUserLoggedIn();
    bool IsCorvaneAccountLoggedIn() override;

    bool IsFBConnected() override { return IsConnected(Network::ProviderFacebook); }

    bool IsAppleSignInConnected() override { return IsConnected(Network::ProviderSignInWithApple); }

    bool IsGooglePlayConnected() override { return IsConnected(Network::ProviderGooglePlayGames); }

    bool IsCorvaneAccountConnected() override { return IsConnected(Network::ProviderCorvaneAccount); }

    // These are empty without a login.
    std::string GetAccessToken() override;
    std::string GetAppEnv() override;
    std::string GetAccountId() override;
    std::string GetCustomerId() override;

    int SessionCount() override;
    void SetSessionCount(int count) override;

    void SetProfileField(const std::string& name, const Json& value);
    void SetProfileFields(const Json& fields) override;
    Json GetProfileFields() override;
    void SaveProfileFields();  // Takes over the fields that the SDK has set by itself.
    void ClearProfileFields();

    // --- Consents
    Task<> GdprConsentFlowAsync(contracts::GdprConsentPlacement placement, CancelToken ct = {}) override;
    Task<bool> RunConsentCheckAsync(CancelToken ct = {}) override;
    void SetPlayerAge(int age, Action<bool> onComplete) override;
    Task<Ref<osprin::ConsentsOperationResult>> HandleAgeAndTosCombinedAcceptance(Ref<osprin::Consent> tosConsent,
                                                                                 int age, CancelToken ct = {}) override;
    Ref<osprin::Consent> TosConsent() override;
    Ref<osprin::Consent> AgeCheckConsent() override;

    // --- The configuration
    Task<> LoadAppConfigDataAsync(CancelToken ct = {});

    contracts::AppConfigStatus CurrentAppConfigStatus() override { return m_appConfigStatus; }

    const config::OsprinAppConfigData& AppConfigData();
    std::string AppConfigSignature() override;
    const Json& AppConfigSection(std::string_view wireName) override;
    std::vector<Ref<osprin::ManageRule>> ManageRules() override;
    Actions<>& OnAppConfigFetched() override;
    Ref<contracts::ICoreModifiersConfigData> CoreModifiersConfigData() override;
    Ref<contracts::IDynamicMovesConfigData> DynamicMovesConfigData() override;
    Ref<contracts::ILossAversionConfigData> LossAversionConfigData() override;

    // --- The rest
    contracts::PaymentStatus CurrentPaymentStatus() override;
    Reachability InternetReachability() override;  // The platform is asked at most once a frame.
    void LogPostInstallEvent(const std::string& eventName) override;
    void SetOsprinState(OsprinState state, ErrorStatus status, int code = 0);
    void AppendSystemState(std::string& text) override;
    static std::string Base64URLEncode(std::string_view content);

private:
    using Network = osprin::NetworkProvider;

    // Nearly every service needs the facade, and these need many services in turn. If the facade made them while it is
    // constructed, the order of the installers would decide who sees a half-made facade.
    template <class T> class OnFirstUse {
    public:
        const Ref<T>& Get() const { return m_service ? m_service : m_service = m_container->Resolve<T>(); }

        const Ref<T>& operator->() const { return Get(); }

    private:
        mutable Ref<T> m_service;
        Inject<Container> m_container;
    };

    bool IsConnected(Network network);

    osprin::IdentitySessionParameters m_rcsParams;
    Ref<osprin::Session> m_session;
    Ref<osprin::Consents> m_consents;
    Ref<osprin::Analytics> m_analytics;
    Ref<osprin::AppConfiguration> m_appConfig;
    Ref<osprin::GameLogs> m_gameLogs;
    Ref<sdk::OsprinAssets> m_osprinAssets;
    Ref<attribution::OsprinUserSkillsAnalytics> m_userSkills;
    Json m_profileFields;
    contracts::AppConfigStatus m_appConfigStatus = contracts::AppConfigStatus::None;
    std::string m_signatureInForce;
    Actions<> m_onLogin;

    OsprinState m_osprinState = OsprinState::NA;
    ErrorStatus m_osprinErrorStatus = ErrorStatus::NA;
    int m_osprinErrorCode = 0;
    Reachability m_internetReachability{};
    int64_t m_reachabilityFrame = -1;

    Inject<config::IAppConfigManager> m_appConfigManager;
    Inject<contracts::IUserPrefs> m_userPrefs;
    OnFirstUse<contracts::ILevelCompletionStatistics> m_playerHistoryStatistics;
    OnFirstUse<contracts::IPlayerSafety> m_playerSafetyManager;
    OnFirstUse<sdk::OsprinSessionManager> m_sessionManager;
    OnFirstUse<payments::OsprinPayments> m_osprinPayments;
    OnFirstUse<ads::OsprinAds> m_osprinAds;
    OnFirstUse<consent::PlayerConsents> m_playerConsents;
    OnFirstUse<consent::TrackingAuthorizationHandler> m_trackingAuthorizationHandler;
    OnFirstUse<recommendation::MachineLearning> m_machineLearning;
};

// For code that has no injected fields.
struct OsprinService {
    static Ref<OsprinServices> Services();  // Returns null outside a running game.
};

}  // namespace game::sdk

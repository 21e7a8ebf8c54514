// The platform's services as the game reaches them: session and login, consents, configuration, payments, ads, assets.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Fields.h"
#include "engine/core/Task.h"
#include "shared/contracts/Parameters.h"

namespace game {
enum class Reachability : int;
}  // namespace game

namespace game::osprin {
class Session;
struct ManageRule;
struct Consent;
struct ConsentsOperationResult;
}  // namespace game::osprin

namespace game::contracts {

class IOsprinAds;
class IOsprinAssets;

// Built comes from what ships with the game. Cached was stored by the last fetch.
ENUM(AppConfigStatus, None, Built, Cached, Fetched)
ENUM(PaymentStatus, None, Failed, Initialized, Initializing)
ENUM(GdprConsentPlacement, SplashScreen, BeforeRewardVideoAd)
ENUM(ConsentAnswer, NotAnswered, Obsolete, Yes, No)  // An Obsolete answer was given to an older text.

// Sections of the remote configuration that shared code holds without reading them.
struct ICoreModifiersConfigData {
    virtual ~ICoreModifiersConfigData() = default;
};

struct IDynamicMovesConfigData {
    virtual ~IDynamicMovesConfigData() = default;
};

struct ILossAversionConfigData {
    virtual ~ILossAversionConfigData() = default;
};

class IOsprinAnalytics {  // Passes analytics events to the platform.
public:
    virtual ~IOsprinAnalytics() = default;
    virtual void Log(const std::string& eventName, const Parameters& parameters) = 0;
    virtual void LogPostInstallEvent(const std::string& eventName) = 0;
};

class IOsprinSessionManager {
public:
    virtual ~IOsprinSessionManager() = default;
    virtual bool IsLoggedIn() const = 0;
    virtual bool IsLoggingIn() const = 0;
    virtual bool IsReloadingFromCloudSave() const = 0;
    virtual bool IsPlayerBanned() const = 0;
    virtual void SetIsPlayerBanned(bool banned) = 0;
    virtual bool ShouldRunStartupConsentCheck() const = 0;
    virtual bool IsAnyNetworkConnected() = 0;  // True if at least one login network is linked to the player.
};

class IOsprinServices {
public:
    virtual ~IOsprinServices() = default;
    virtual Ref<IOsprinAnalytics> Analytics() = 0;
    virtual Ref<IOsprinSessionManager> OsprinSessionManager() = 0;
    virtual bool IsAppleSignInConnected() = 0;
    virtual bool IsGooglePlayConnected() = 0;
    virtual bool IsLoggedIn() = 0;
    virtual bool IsLoginInProgress() = 0;  // Any thread may call this.
    virtual Actions<>& OnLogin() = 0;      // Fires at the end of each login, also of one that failed.
    // With force, the player is logged out first. A banned player gets the ban check instead of a login.
    virtual void RetryLogin(bool force) = 0;
    virtual std::string GetAccessToken() = 0;
    virtual std::string GetAppEnv() = 0;
    virtual bool IsFBConnected() = 0;
    virtual bool IsCorvaneAccountConnected() = 0;
    virtual bool IsCorvaneAccountLoggedIn() = 0;  // True if its stored login has an id and a token.
    virtual Reachability InternetReachability() = 0;
    virtual AppConfigStatus CurrentAppConfigStatus() = 0;
    virtual PaymentStatus CurrentPaymentStatus() = 0;
    virtual Ref<IOsprinAssets> OsprinAssets() = 0;
    virtual Ref<IOsprinAds> OsprinAds() = 0;
    virtual Ref<osprin::Session> Session() = 0;
    virtual std::string GetAccountId() = 0;
    virtual std::string GetCustomerId() = 0;
    virtual int SessionCount() = 0;  // Counts this player's sessions. It is kept in the preferences.
    virtual void SetSessionCount(int count) = 0;
    virtual std::vector<Ref<osprin::ManageRule>> ManageRules() = 0;
    virtual void SetProfileFields(const Json& fields) = 0;  // Merges them into the player's fields by name.
    virtual Json GetProfileFields() = 0;
    virtual std::string AppConfigSignature() = 0;  // Identifies the configuration in force. It is empty without one.

    virtual Task<> GdprConsentFlowAsync(GdprConsentPlacement placement, CancelToken ct = {}) = 0;
    virtual Task<bool> RunConsentCheckAsync(CancelToken ct = {}) = 0;
    virtual void SetPlayerAge(int age, Action<bool> onComplete) = 0;
    virtual Task<Ref<osprin::ConsentsOperationResult>> HandleAgeAndTosCombinedAcceptance(
        Ref<osprin::Consent> tosConsent, int age, CancelToken ct = {}) = 0;
    virtual Ref<osprin::Consent> TosConsent() = 0;  // Returns null while it is unknown.
    virtual Ref<osprin::Consent> AgeCheckConsent() = 0;

    virtual void LogPostInstallEvent(const std::string& eventName) = 0;
    // Fires when a configuration is in place, whether it was fetched or not.
    virtual Actions<>& OnAppConfigFetched() = 0;
    virtual const Json& AppConfigSection(std::string_view wireName) = 0;

    // Reads a section of the current configuration, such as "RewardConfigData". Returns null if it is absent.
    template <class Record> Ref<Record> ConfigSection(std::string_view wireName) {
        Ref<Record> record;
        ReadJson(AppConfigSection(wireName), record);
        return record;
    }

    virtual Ref<ICoreModifiersConfigData> CoreModifiersConfigData() = 0;
    virtual Ref<IDynamicMovesConfigData> DynamicMovesConfigData() = 0;
    virtual Ref<ILossAversionConfigData> LossAversionConfigData() = 0;
};

class IOsprinServiceServiceLocator {
public:
    virtual ~IOsprinServiceServiceLocator() = default;
    virtual Ref<IOsprinServices> Services() = 0;
};

}  // namespace game::contracts

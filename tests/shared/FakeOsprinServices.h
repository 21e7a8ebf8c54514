// The platform's services for tests of what happens at a login: an account, and nothing else.
#pragma once
#include "Support.h"
#include "engine/net/Network.h"
#include "shared/contracts/IOsprinServices.h"

namespace game {

struct FakeOsprinServices : Object, contracts::IOsprinServices {
    std::string accountId, customerId;
    int sessionCount = 0;

    std::string GetAccountId() override { return accountId; }

    std::string GetCustomerId() override { return customerId; }

    int SessionCount() override { return sessionCount; }

    void SetSessionCount(int count) override { sessionCount = count; }

    Actions<> onLogin, onAppConfigFetched;

    Actions<>& OnLogin() override { return onLogin; }

    Actions<>& OnAppConfigFetched() override { return onAppConfigFetched; }

    bool IsLoggedIn() override { return !accountId.empty(); }

    Ref<contracts::IOsprinAnalytics> Analytics() override { return nullptr; }

    Ref<contracts::IOsprinSessionManager> OsprinSessionManager() override { return nullptr; }

    Ref<contracts::IOsprinAssets> OsprinAssets() override { return nullptr; }

    Ref<contracts::IOsprinAds> OsprinAds() override { return nullptr; }

    const Json& AppConfigSection(std::string_view wireName) override { return configSections[wireName]; }

    Json configSections;

    Ref<osprin::Session> Session() override { return nullptr; }

    bool IsAppleSignInConnected() override { return false; }

    bool IsGooglePlayConnected() override { return false; }

    bool IsLoginInProgress() override { return false; }

    void RetryLogin(bool) override {}

    std::string GetAccessToken() override { return ""; }

    std::string GetAppEnv() override { return ""; }

    bool IsFBConnected() override { return false; }

    bool IsCorvaneAccountConnected() override { return false; }

    bool IsCorvaneAccountLoggedIn() override { return false; }

    Reachability InternetReachability() override { return Reachability::None; }

    contracts::AppConfigStatus CurrentAppConfigStatus() override { return contracts::AppConfigStatus::Built; }

    contracts::PaymentStatus CurrentPaymentStatus() override { return contracts::PaymentStatus::Failed; }

    std::vector<Ref<osprin::ManageRule>> ManageRules() override { return {}; }

    void SetProfileFields(const Json&) override {}

    Json GetProfileFields() override { return {}; }

    std::string AppConfigSignature() override { return "signature"; }

    Task<> GdprConsentFlowAsync(contracts::GdprConsentPlacement, CancelToken) override { return CompletedTask(); }

    Task<bool> RunConsentCheckAsync(CancelToken) override { return FromResult(true); }

    void SetPlayerAge(int, Action<bool>) override {}

    Task<Ref<osprin::ConsentsOperationResult>> HandleAgeAndTosCombinedAcceptance(Ref<osprin::Consent>, int,
                                                                                 CancelToken) override {
        return FromResult(Ref<osprin::ConsentsOperationResult>());
    }

    Ref<osprin::Consent> TosConsent() override { return nullptr; }

    Ref<osprin::Consent> AgeCheckConsent() override { return nullptr; }

    void LogPostInstallEvent(const std::string&) override {}

    Ref<contracts::ICoreModifiersConfigData> CoreModifiersConfigData() override { return nullptr; }

    Ref<contracts::IDynamicMovesConfigData> DynamicMovesConfigData() override { return nullptr; }

    Ref<contracts::ILossAversionConfigData> LossAversionConfigData() override { return nullptr; }
};

}  // namespace game

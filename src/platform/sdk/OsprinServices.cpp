/*
 * Gives the game one entry to the SDK's services and rebuilds them for each login. StartLogin
 * calls Init, which clears the old session, creates a new one with its services, and only then
 * lets the session manager log in. The session and the services made from it are null between
 * Cleanup and Init, so methods that need them check first, while the injected managers stay and
 * are reset. Profile fields are collected here as well as in the session, and they have to be up
 * to date before the configuration is loaded.
 */
#include "platform/sdk/OsprinServices.h"

#include "engine/core/Game.h"
#include "engine/files/Encoding.h"
#include "engine/net/Transport.h"
#include "engine/scene/Scene.h"
#include "platform/ads/OsprinAds.h"
#include "platform/attribution/OsprinUserSkillsAnalytics.h"
#include "platform/config/AppConfigManager.h"
#include "platform/consent/PlayerConsents.h"
#include "platform/consent/TrackingAuthorizationHandler.h"
#include "platform/osprin/Analytics.h"
#include "platform/osprin/Consents.h"
#include "platform/payments/OsprinPayments.h"
#include "platform/recommendation/MachineLearning.h"
#include "platform/sdk/OsprinAssets.h"
#include "platform/sdk/OsprinSessionManager.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IPlayerSafety.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/difficulty/DifficultyConfigs.h"
#include "shared/parameters/LossAversionPriority.h"

namespace game::sdk {

using namespace contracts;

template <class Service> static void DisposeAndClear(Ref<Service>& service) {
    // The member is already null while Dispose runs, so code that is called back from there
    // doesn't find a half-closed service. An empty reference is skipped, which lets Cleanup run
    // twice or before the first Init.
    if (auto old = std::exchange(service, nullptr)) old->Dispose();
}

// --- The life of the session

void OsprinServices::StartLogin() {
    Init();
    m_sessionManager->StartLogin({});
}

void OsprinServices::RetryLogin(bool force) {
    // A forced retry has to log out first, because the next line starts no login for a player who
    // is logged in.
    if (force) m_sessionManager->Logout();
    if (!IsLoggedIn() && !IsLoginInProgress() && !m_sessionManager->IsPlayerBanned()) StartLogin();
    // A banned player gets a ban check in place of a new login.
    if (m_sessionManager->IsPlayerBanned()) m_playerSafetyManager->CheckOsprinBan();
}

void OsprinServices::Init() {
    // Closes what an earlier login left behind, so a repeated login doesn't keep two sets of
    // services.
    Cleanup();
    // The session has to exist first, since the consents, assets, analytics, configuration and
    // payments below are all built on it.
    m_session = New<osprin::Session>(m_rcsParams);
    m_sessionManager->Init();
    m_consents = New<osprin::Consents>(m_session);
    // The consent manager outlives the session, so it is given the new service here and loses it
    // again in Cleanup.
    m_playerConsents->SetService(m_consents);
    m_userSkills = New<attribution::OsprinUserSkillsAnalytics>(*this);
    m_osprinAssets = New<sdk::OsprinAssets>(m_session, /*enableResume=*/true);
    m_analytics = New<osprin::Analytics>(m_session);
    m_appConfig = New<osprin::AppConfiguration>(m_session);
    m_appConfigManager->Initialize(m_appConfig);
    m_trackingAuthorizationHandler->Init();
    m_osprinPayments->Init(m_session);
}

// Runs at the start of Init and when the started OsprinApp is destroyed. What was built on the
// session is closed before the session itself.
void OsprinServices::Cleanup() {
    m_osprinPayments->CleanUp();
    DisposeAndClear(m_osprinAssets);
    DisposeAndClear(m_appConfig);
    m_osprinAds->Dispose();
    DisposeAndClear(m_gameLogs);
    DisposeAndClear(m_analytics);
    DisposeAndClear(m_userSkills);
    DisposeAndClear(m_consents);
    m_playerConsents->SetService(nullptr);
    m_trackingAuthorizationHandler->Dispose();
    DisposeAndClear(m_session);
    m_profileFields = {};
    // Must come before the reset below, because AppConfigSignature reads the data that is about to
    // go. If the data carries "A", "A" is kept and returned until a new configuration brings its
    // own signature. In a second Cleanup in a row the data has none, so the kept value is stored
    // again and not lost.
    m_signatureInForce = AppConfigSignature();
    m_appConfigManager->ResetAppConfigData();
    m_appConfigStatus = AppConfigStatus::None;
}

void OsprinServices::InitialiseAds() { m_osprinAds->InitializeAds(); }

void OsprinServices::OnResume() {
    auto status = CurrentPaymentStatus();
    // Coming back to the application gives payments another try if they are neither ready nor
    // being started.
    if (IsLoggedIn() && status != PaymentStatus::Initialized && status != PaymentStatus::Initializing)
        m_osprinPayments->InitializePayments({});
}

Ref<IOsprinAnalytics> OsprinServices::Analytics() { return m_analytics; }

Ref<IOsprinSessionManager> OsprinServices::OsprinSessionManager() { return m_sessionManager.Get(); }

Ref<IOsprinAssets> OsprinServices::OsprinAssets() { return m_osprinAssets; }

Ref<IOsprinAds> OsprinServices::OsprinAds() { return m_osprinAds.Get(); }

// --- The player

bool OsprinServices::IsLoggedIn() { return m_session && m_sessionManager->IsLoggedIn(); }

bool OsprinServices::IsLoginInProgress() { return m_session && m_sessionManager->IsLoggingIn(); }

bool OsprinServices::IsFacebookUserLoggedIn() { return m_sessionManager->HasNetworkInfo(Network::ProviderFacebook); }

bool OsprinServices::IsCorvaneAccountLoggedIn() {
    return m_sessionManager->HasNetworkInfo(Network::ProviderCorvaneAccount);
}

bool OsprinServices::IsConnected(Network network) { return m_sessionManager->IsNetworkConnected(network); }

// Empty text stands for no session. LoadAppConfigDataAsync uses an empty token to skip the profile
// update.
std::string OsprinServices::GetAccessToken() { return m_session ? m_session->GetAccessToken().Token : ""; }

std::string OsprinServices::GetAppEnv() { return m_session ? m_session->EncodedAppEnv() : ""; }

std::string OsprinServices::GetAccountId() {
    // A session may have no current player yet, so both are checked before the id is read.
    auto player = m_session ? m_session->GetCurrentPlayer() : nullptr;
    return player ? player->PlayerId : "";
}

std::string OsprinServices::GetCustomerId() {
    auto player = m_session ? m_session->GetCurrentPlayer() : nullptr;
    return player ? player->CustomerId : "";
}

int OsprinServices::SessionCount() { return m_userPrefs->GetInt(KeyOsprinSessionCount); }

void OsprinServices::SetSessionCount(int count) { m_userPrefs->SetInt(KeyOsprinSessionCount, count); }

void OsprinServices::SetProfileField(const std::string& name, const Json& value) {
    // Without a session the value is dropped; it is not kept for the next login.
    if (!m_session) return;
    m_profileFields.Set(name, value);
    m_session->SetProfileField(name, value);
}

void OsprinServices::SetProfileFields(const Json& fields) {
    if (!m_session) return;
    for (auto& [name, value] : fields.Members()) m_profileFields.Set(name, value);
    // Sends the whole collected set and not just the new fields. If "a" was set earlier and "b"
    // comes now, both go out, and a repeated name carries its latest value.
    m_session->SetProfileFields(m_profileFields);
}

Json OsprinServices::GetProfileFields() {
    // Reads back what the session holds, which may differ from m_profileFields until
    // SaveProfileFields merges the two.
    return m_session ? Json::Parse(m_session->GetProfileFieldsAsJsonString()) : Json();
}

void OsprinServices::SaveProfileFields() {
    auto fields = GetProfileFields();
    // Values from the session replace local ones of the same name, and the next SetProfileFields
    // sends them along.
    for (auto& [name, value] : fields.Members()) m_profileFields.Set(name, value);
}

void OsprinServices::ClearProfileFields() {
    // Both copies have to be cleared. A local rest would be sent again with the next
    // SetProfileFields.
    m_profileFields = {};
    if (m_session) m_session->ClearProfileFields();
}

// --- Consents

Task<> OsprinServices::GdprConsentFlowAsync(GdprConsentPlacement placement, CancelToken ct) {
    return m_playerConsents->GdprConsentFlowAsync(placement, ct);
}

Task<bool> OsprinServices::RunConsentCheckAsync(CancelToken ct) { return m_sessionManager->CheckConsentsAsync(ct); }

void OsprinServices::SetPlayerAge(int age, Action<bool> onComplete) { m_playerConsents->SetPlayerAge(age, onComplete); }

Task<Ref<osprin::ConsentsOperationResult>> OsprinServices::HandleAgeAndTosCombinedAcceptance(
    Ref<osprin::Consent> tosConsent, int age, CancelToken ct) {
    return m_playerConsents->HandleAgeAndTosCombinedAcceptance(tosConsent, age, ct);
}

Ref<osprin::Consent> OsprinServices::TosConsent() { return m_playerConsents->TosConsent; }

Ref<osprin::Consent> OsprinServices::AgeCheckConsent() { return m_playerConsents->AgeCheckConsent; }

// --- The configuration

Task<> OsprinServices::LoadAppConfigDataAsync(CancelToken ct) {
    // Brings back the cached test label, which UpdateSessionState then sends as a profile field.
    m_machineLearning->Init();
    // Without an access token only the profile update is left out; the configuration is still
    // requested.
    if (!GetAccessToken().empty()) {
        m_playerHistoryStatistics->UpdateSessionCompletedLevels();
        m_machineLearning->UpdateSessionState();
    }
    // Comes after the profile update because the remote configuration is chosen by those fields.
    auto result = co_await m_appConfigManager->LoadAppConfigDataAsync(m_session, ct);
    m_appConfigStatus = result.Status;
    if (result.ClearCachedParameters) m_machineLearning->ClearCachedParameters();
}

const config::OsprinAppConfigData& OsprinServices::AppConfigData() { return m_appConfigManager->AppConfigData(); }

// The game goes on with the last configuration until a new login has loaded the next one.
std::string OsprinServices::AppConfigSignature() {
    auto& signature = AppConfigData().AppConfigSignature;
    return signature.empty() ? m_signatureInForce : signature;
}

const Json& OsprinServices::AppConfigSection(std::string_view wireName) {
    // The result refers into the current configuration data, so don't hold on to it across a reset
    // or a new load.
    return AppConfigData().GameConfigs[wireName];
}

std::vector<Ref<osprin::ManageRule>> OsprinServices::ManageRules() { return m_appConfigManager->ManageRules(); }

Actions<>& OsprinServices::OnAppConfigFetched() { return m_appConfigManager->OnAppConfigFetched(); }

Ref<ICoreModifiersConfigData> OsprinServices::CoreModifiersConfigData() {
    return ConfigSection<difficulty::CoreModifiersConfigData>("CoreModifiersConfigData");
}

Ref<IDynamicMovesConfigData> OsprinServices::DynamicMovesConfigData() {
    // The section name and the type differ here. The text is the key in the configuration, so it
    // must stay as it is if the type is renamed.
    return ConfigSection<difficulty::DynamicDifficultyConfigData>("DynamicMovesConfigData");
}

Ref<ILossAversionConfigData> OsprinServices::LossAversionConfigData() {
    return ConfigSection<records::LossAversionPriorityConfigData>("LossAversionPriorityConfigData");
}

// --- The rest

PaymentStatus OsprinServices::CurrentPaymentStatus() { return m_osprinPayments->CurrentPaymentStatus(); }

Reachability OsprinServices::InternetReachability() {
    // Asks the transport at most once per frame. The exchange stores the current frame and returns
    // the one before: after a call in frame 99, the first call in frame 100 sees 99 and asks, and
    // the second sees 100 and reuses the answer.
    if (std::exchange(m_reachabilityFrame, Time::Frame()) != Time::Frame()) m_internetReachability = Transport::Reach();
    return m_internetReachability;
}

void OsprinServices::LogPostInstallEvent(const std::string& eventName) {
    // Between Cleanup and the next Init there is no analytics service, and the event is dropped.
    if (m_analytics) m_analytics->LogPostInstallEvent(eventName);
}

void OsprinServices::SetOsprinState(OsprinState state, ErrorStatus status, int code) {
    m_osprinState = state;
    m_osprinErrorStatus = status;
    m_osprinErrorCode = code;
}

void OsprinServices::AppendSystemState(std::string& text) {
    // Packs two answers into one digit from 0 to 3: the first adds 1, the second 2. Logged in with
    // no login running gives 1, and both together give 3.
    auto encoded = [](bool first, bool second) { return (first ? 1 : 0) + (second ? 2 : 0); };
    for (int number : {osprin::Session::HasRestorableSession() ? 1 : 0, encoded(IsLoggedIn(), IsLoginInProgress()),
                       encoded(IsFBConnected(), IsFacebookUserLoggedIn()), Bits(m_osprinState),
                       Bits(m_osprinErrorStatus), m_osprinErrorCode, Bits(m_appConfigStatus)})
        text += std::to_string(number);
}

std::string OsprinServices::Base64URLEncode(std::string_view content) { return ToBase64Url(content, Padding::Yes); }

Ref<OsprinServices> OsprinService::Services() { return Scenes::Services()->TryResolve<OsprinServices>(); }

static void InstallOsprinServices(Container& c) {
    // One instance stands behind all three types, so callers share the same session and state
    // whichever type they ask for.
    c.Single<OsprinServices, IOsprinServices, IOsprinServiceServiceLocator>();
    c.Single<OsprinSessionManager>();
}

INSTALLER("App", InstallOsprinServices);

}  // namespace game::sdk

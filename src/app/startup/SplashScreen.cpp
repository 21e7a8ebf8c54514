/*
 * Covers the time from the start to the first real scene. Once the login has ended, two tasks run
 * side by side: one preloads the next scene and holds it, the other leads the player through the
 * gates, such as consents, first sync, version and ban. They meet in EndLoadingAsync(), which
 * activates the scene named in m_loadingScene and fades the splash picture out. A gate that does
 * not let the player pass ends the chain, and the game is not entered. The waits carry the token
 * of this screen, so its end stops them.
 */
#include "app/startup/SplashScreen.h"

#include <fmt/format.h>

#include <charconv>

#include "app/startup/SceneLoadingManager.h"
#include "backend/local/LocalBackend.h"
#include "engine/app/App.h"
#include "engine/core/Game.h"
#include "engine/core/Text.h"
#include "engine/render/Camera.h"
#include "engine/scene/ReadAhead.h"
#include "engine/ui/CanvasGroup.h"
#include "events/hub/EventAssets.h"
#include "framework/data/JsonHelper.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/safety/SafetyPopups.h"
#include "platform/consent/AgePopups.h"
#include "platform/consent/PlayerConsents.h"
#include "platform/consent/TrackingAuthorizationHandler.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "platform/sdk/OsprinServices.h"
#include "platform/sdk/OsprinSessionManager.h"
#include "server/errors/NetworkErrorPopup.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/NotificationBases.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPlayerManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/OsprinDeviceInfo.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/MetaLoadingTimeTracker.h"
#include "shared/skins/SeasonalSkinManagers.h"
#include "shared/ui/popups/MessagePopups.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::startup {
namespace {

using namespace contracts;
using bases::GameLoaderBase;
using ui::PopupHost;

// The splash camera is behind while the gates show their popups, and in front while the scenes
// change.
constexpr float SplashCameraBehindDepth = -1, SplashCameraInFrontDepth = 100;
constexpr float SplashInFrontTime = 0.5f, FADE_TIME = 0.3f;  // Seconds. The fade ends the time in front.
constexpr int FRAME_RATE = 60, INTRO_AT_FIRST_START = -1;
constexpr const char *META_SCENE = "DezeroRava", *LEVEL_SCENE = "CoreLevel", *LAST_CUSTOMER_ID = "LastCustomerId";

// Counts across reloads of the splash scene, because it belongs to no object. 1 means the first
// splash screen of this run.
int s_splashScreensLoadedCount = 0;
double s_splashScreenCreatedTime = 0;

STATIC_RESET(ForgetSplashScreens) { s_splashScreensLoadedCount = 0; }

Task<> LogFailure(std::string operation, Task<> task) {
    // Settled() ends the wait without throwing, so the status can be looked at. A cancelled task
    // is left out of the log, since that is the normal end when the screen goes away.
    co_await Settled(task);
    if (task.Status() == TaskStatus::Failed)
        LogError(fmt::format("[SplashScreen] Exception in {}: {}", operation, Describe(task.State()->error)));
}

Task<> WaitUntilClosed(Ref<ui::Popup> popup, CancelToken ct) {
    // A popup that was destroyed without being closed counts as closed, or the wait would not end.
    return WaitUntil([popup] { return !popup || popup->IsClosed(); }, ct);
}

int VersionPart(std::string_view text) {
    // The part has to be a number to its last character. "12" gives 12, while "12b", an empty part
    // and a number too large for an int give 0.
    int number = 0;
    auto end = text.data() + text.size();
    return std::from_chars(text.data(), end, number).ptr == end ? number : 0;
}

// The player hears of it once, on the first splash screen after the game's own server has set a damaged file aside.
Task<> ReportLostServerData(CancelToken ct) {
    auto* server = backend::LocalBackend::Current();
    try {
        // The order keeps Get() for the case that needs it: on later splash screens, or without a
        // local server, it is not called.
        if (s_splashScreensLoadedCount > 1 || !server || !server->Get().LostItsData()) return CompletedTask();
    } catch (const std::exception&) { return CompletedTask(); }  // It cannot start, which it has logged.
    return WaitUntilClosed(PopupHost::Show<ui::TroubleMessagePopup>("NETWORK/lostDataTitle", "NETWORK/lostData"), ct);
}

}  // namespace

void SplashScreen::Describe(Fields& f) {
    f("m_playerIDText", m_playerIDText)("m_eventSystem", m_eventSystem)("m_splashCamera", m_splashCamera);
    f("m_splashObjectsToDisable", m_splashObjectsToDisable)("m_picture", m_picture);
}

void SplashScreen::OnAwake() {
    m_playerIDText->Owner()->SetActive(false);
    // The count is compared before it goes up. The first screen gets 0, so its load time covers
    // the whole clock of Time::Real(), and later ones count from their own creation.
    s_splashScreenCreatedTime = s_splashScreensLoadedCount++ == 0 ? 0 : Time::Real();
    m_metaLoadingTimeTracker->CaptureLoadStartTime("splash_screen");
    App::SetFrameRate(FRAME_RATE);
}

void SplashScreen::OnStart() { StartRoutine(Open()); }

void SplashScreen::OnDestroyed() {
    // The login may outlive this screen, so its event must not keep a handler that points here.
    if (m_osprinServices) m_osprinServices->OnLogin().Remove(this, &SplashScreen::OnSplashCompleted);
    // This drops a scene that is still held. One that was activated is no longer in the manager's
    // map, so nothing happens to it.
    if (m_sceneLoadingManager) m_sceneLoadingManager->CancelPreload(m_loadingScene);
    SceneBehaviour::OnDestroyed();
}

void SplashScreen::OnApplicationPause(bool paused) { m_metaLoadingTimeTracker->OnApplicationPause(paused); }

// --- Waiting for the login

Routine SplashScreen::Open() {
    while (!m_userPrefs->IsInit()) co_await Frames(1);
    m_analyticsManager->SendAnalyticsEvent(
        "splash_screen_started", {{"load_time", fmt::format("{:.2f}", Time::Real() - s_splashScreenCreatedTime)},
                                  {"is_reload", s_splashScreensLoadedCount > 1 ? "1" : "0"},
                                  {"startup_type", "deprecated"}});
    ShowCustomerId();
    // If the login is already over, its event has passed, and a handler added now would wait in
    // vain.
    if (m_osprinServices->IsLoginInProgress())
        m_osprinServices->OnLogin().Add(this, &SplashScreen::OnSplashCompleted);
    else
        OnSplashCompleted();
}

// Runs twice: at first with the ID stored by an earlier session, and again after the
// initialisation, when the login may have stored another. Without a stored ID the label stays
// hidden.
void SplashScreen::ShowCustomerId() {
    auto settings = m_playerManager->GetPlayerPrefs();
    bool isKnown = settings->HasKey(LAST_CUSTOMER_ID);
    if (isKnown) m_playerIDText->SetArgument("customerId", settings->GetString(LAST_CUSTOMER_ID));
    m_playerIDText->Owner()->SetActive(isKnown);
}

void SplashScreen::OnSplashCompleted() {
    // A later login raises the same event. If the handler stayed, that would start a second
    // preload and a second chain of gates.
    m_osprinServices->OnLogin().Remove(this, &SplashScreen::OnSplashCompleted);
    Launch("OnSplashCompletedAsync", OnSplashCompletedAsync(DestroyToken()));
}

void SplashScreen::Launch(const char* operation, Task<> task) { LogFailure(operation, std::move(task)).Forget(); }

Task<> SplashScreen::OnSplashCompletedAsync(CancelToken ct) {
    // The preload is not awaited, so that the scene loads while the player is busy with the gates.
    Launch("OnSplashCompletedAsync", PreloadNextSceneAsync(ct));
    co_await WaitForInitializablesAsync(ct);
}

std::string SplashScreen::GetSceneToLoad(int level) {
    bool isNewUser = m_osprinServices->SessionManager()->CurrentUserLoginStatus == sdk::UserLoginStatus::NewUser;
    // Only a new user at level 1 or below goes straight into the level. A known user at level 1
    // goes to the home scene, and so does a new one at level 5.
    return level <= 1 && isNewUser ? LEVEL_SCENE : META_SCENE;
}

Task<> SplashScreen::PreloadNextSceneAsync(CancelToken ct) {
    // The choice is made once. When the gates start over after a failed sync they do not come back
    // here, so EndLoadingAsync() still finds this name. A failed preload needs no handling here
    // either, as the activation then ends with false.
    m_loadingScene = GetSceneToLoad(m_coreProgress->CurrentLevelNumber());
    co_await m_sceneLoadingManager->PreloadSceneAsync(m_loadingScene, LoadMode::Additive, ct);
}

// --- The gates

Task<> SplashScreen::WaitForInitializablesAsync(CancelToken ct) {
    // A failed first sync starts this method again from the top, so each step up to the sync has
    // to bear a second run.
    m_splashCamera->SetDepth(SplashCameraBehindDepth);
    co_await WaitUntil([] { return GameLoaderBase::LoaderInstance()->IsInitialized(); }, ct);
    ShowCustomerId();
    co_await ReportLostServerData(ct);
    co_await AgeCheckAsync(ct);
    co_await TrackingAuhtorizationAsync(ct);
    co_await HandleTcfAsync(ct);
    m_pushNotificationsManager->Register(m_parameters->Data()->PushNotificationsEnabled);
    co_await m_deeplinkManager->HandleDeferredDeeplinkAsync();
    // The deeplink call takes no token, so a cancellation during it is noticed only here.
    ct.ThrowIfCancelled();
    // The version is checked only after the sync has passed. Whichever returns false has already
    // shown its own popup, so there is nothing more to do here.
    if (!co_await WaitForFirstSyncAsync(ct) || !co_await CheckVersionAsync(ct)) co_return;
    if (IsPlayerBanned())
        co_await WaitUntilClosed(PopupHost::Show<safety::PlayerBanPopup>(), ct);
    else
        co_await EnterGameAsync(ct);
}

Task<> SplashScreen::AgeCheckAsync(CancelToken ct) {
    if (!m_parameters->Data()->AgeCheckEnabled || !osprin::Consents::ShouldPromptForAgeCheck()) co_return;
    auto backKey = m_hardwareEventsObservable->OnBackButtonClick()->Subscribe(
        [] { PopupHost::GetOpenedPopup<ui::ExitGamePopup>(/*showIfNotOpen=*/true); });
    auto flow = consent::AgeCheckPopup::AgeCheckFlowAsync(m_osprinServices, ct);
    // A failure must not skip the Dispose() below, or the back key would go on opening the exit
    // popup. So the flow is settled first, and Result() then throws what went wrong.
    co_await Settled(flow);
    backKey->Dispose();
    flow.Result();
}

Task<> SplashScreen::TrackingAuhtorizationAsync(CancelToken ct) {
    using sdk::FeatureEligibilityHelper;
    // The helper needs these settings before its first question, which follows at once.
    FeatureEligibilityHelper::Init(m_parameters->Data()->RespectFEVs, m_parameters->Data()->AgeCheckEnabled);
    if (FeatureEligibilityHelper::IsEligible(sdk::FeatureEligibilityValue::ATT))
        co_await m_trackingAuthorizationHandler->TrackingAuthorizationCheckAsync(
            parameters::PermissionRequestPlacement::AfterLevelComplete, ct);
    ct.ThrowIfCancelled();
}

Task<bool> SplashScreen::UseTcfConsentAsync(CancelToken ct) {
    constexpr int ATTEMPTS = 50;
    constexpr float INTERVAL = 0.1f;  // Seconds.
    using osprin::Consents;
    // This waits at most 50 times 0.1 seconds, about 5 seconds plus the frames. If the consent is
    // not ready by then, the answer is false and the player goes on without it.
    for (int attempt = 0; attempt < ATTEMPTS && !Consents::IsTcfConsentReady(); ++attempt) co_await Delay(INTERVAL, ct);
    co_return Consents::IsTcfConsentReady() && Consents::TcfConsentApplies();
}

Task<> SplashScreen::HandleTcfAsync(CancelToken ct) {
    using osprin::TrackingAuthorization;
    bool useTcf = co_await UseTcfConsentAsync(ct);
    // Where the system has a tracking permission, the TCF form is shown only to players who
    // granted it, unless the parameter skips this check. After a refusal useTcf becomes false, and
    // the GDPR flow below remains for players whose login status is unknown.
    if (useTcf && !m_parameters->Data()->TCFSkipATTCheck && TrackingAuthorization::IsAvailable())
        useTcf = TrackingAuthorization::GetStatus() == TrackingAuthorization::Status::Authorized;
    if (useTcf)
        co_await m_consents->ObtainTcfConsentAsync();
    else if (m_osprinServices->SessionManager()->CurrentUserLoginStatus == sdk::UserLoginStatus::Unknown)
        co_await m_osprinServices->GdprConsentFlowAsync(GdprConsentPlacement::SplashScreen, ct);
    ct.ThrowIfCancelled();
}

// A known player at level 1 may have progress that only the server has, so the game must not start without it.
Task<bool> SplashScreen::WaitForFirstSyncAsync(CancelToken ct) {
    using records::SyncStatus;
    if (m_coreProgress->CurrentLevelNumber() > 1 || !osprin::Session::HasRestorableSession()) co_return true;
    // Only a running sync is waited for. Any other status than Failed lets the player pass.
    co_await WaitUntil([this] { return m_clientOperationsManager->CurrentSyncStatus() != SyncStatus::Syncing; }, ct);
    if (m_clientOperationsManager->CurrentSyncStatus() != SyncStatus::Failed) co_return true;
    auto popup = PopupHost::GetOpenedPopup<errors::NetworkErrorPopup>(/*showIfNotOpen=*/true);
    // Closing the popup is the retry. This run ends with false, and the callback starts a new one
    // after Flush(), so that the sync status is looked at again. The token is checked first,
    // because the popup can close after this screen has gone.
    popup->OnCloseActions().push_back([this, ct] {
        if (ct.IsCancelled()) return;
        m_clientOperationsManager->Flush();
        Launch("WaitForInitializablesAsync", WaitForInitializablesAsync(ct));
    });
    co_return false;
}

Task<bool> SplashScreen::CheckVersionAsync(CancelToken ct) {
    auto data = m_parameters->Data();
    auto version = parameters::BuildConfig::BuildVersion();
    if (NeedsUpdate(data->MinVersionNumber, version)) {
        co_await WaitUntilClosed(PopupHost::Show<ui::ForceUpdatePopup>(), ct);
        // Closing the popup does not help: below the minimum version the chain ends here.
        co_return false;
    }
    // SoftUpdateShowCount() also counts, so it must be asked only when an update is really due.
    // With a maximum of 3 it returns 0, 1 and 2 for the three times the popup appears, and 3 from
    // the fourth check, which shows nothing.
    if (NeedsUpdate(data->MinVersionNumberSoft, version) &&
        SoftUpdateShowCount(data->MinVersionNumberSoft) < data->SoftUpdateShowCountMax)
        co_await WaitUntilClosed(PopupHost::Show<ui::SoftUpdatePopup>(), ct);
    co_return true;
}

bool SplashScreen::NeedsUpdate(const std::string& minVersion, const std::string& buildVersion) {
    if (OsprinDeviceInfo::IsDemoMode()) return false;
    auto wanted = Split(minVersion, '.'), built = Split(buildVersion, '.');
    // The first part that differs decides, compared as a number. Built "1.9.5" against wanted
    // "1.10.0" needs the update, since 9 is less than 10. Only the parts that both have count, so
    // "1.9" against "1.9.1" does not.
    for (std::size_t i = 0; i < std::min(wanted.size(), built.size()); ++i)
        if (VersionPart(built[i]) != VersionPart(wanted[i])) return VersionPart(built[i]) < VersionPart(wanted[i]);
    return false;
}

// Returns how often the popup was due for this version before, and counts this time.
int SplashScreen::SoftUpdateShowCount(const std::string& version) {
    using data::JsonHelper, ui::SoftUpdatePopup;
    auto stored = JsonHelper::DeserializeNoThrow<SoftUpdatePopup::PrefsData>(
        m_userPrefs->GetString(SoftUpdatePopup::PrefsKey, "{}"));
    // A count stored for another version does not matter, so a new minimum starts again at 0. The
    // new count is written before the popup appears, so it holds even if the player quits there.
    int count = stored.VersionNumber == version ? stored.ShowCount : 0;
    m_userPrefs->SetString(SoftUpdatePopup::PrefsKey,
                           JsonHelper::Serialize(SoftUpdatePopup::PrefsData{version, count + 1}));
    return count;
}

bool SplashScreen::IsPlayerBanned() { return m_userPrefs->GetBool(server::ClientOperationManager::KeyPlayerBanned); }

// --- The switch to the first scene

Task<> SplashScreen::EnterGameAsync(CancelToken ct) {
    m_seasonalSkinManager->SetupSeasonalSkin();
    m_seasonalSkinManager->StartDownloadSeasonalSkins({});
    m_coreManager->SetOriginScreenToMapOrSeamlessFlow();
    if (m_coreProgress->CurrentLevelNumber() < 2) {
        // The first level is played at once, so its content has to be known and its assets
        // processed before the signals go out.
        co_await WaitUntil([this] { return m_levels->CurrentLevelContentType() != records::LevelContentType::None; },
                           ct);
        co_await WaitUntil([this] { return !m_levels->ProcessingAssets(); }, ct);
        // The same call as above, repeated now that the content of the level is known.
        m_coreManager->SetOriginScreenToMapOrSeamlessFlow();
        Signals::Send<BeforeGameStartEvent>();
        // The cutscene leads into the level itself: its callback sends the signal, and
        // EndLoadingAsync() is not reached.
        if (m_parameters->Data()->IntroCutsceneSagaLevel == INTRO_AT_FIRST_START)
            co_return m_coreManager->OpenIntroCutscene([] { Signals::Send<LoadCoreLevelEvent>(); });
    }
    co_await EndLoadingAsync(ct);
}

Task<> SplashScreen::EndLoadingAsync(CancelToken ct) {
    // A re-login that is under way replaces this splash screen, and its transition must stay in front.
    co_await WaitUntil([] { return !GameLoaderBase::LoaderInstance()->IsReloggingIn(); }, ct);
    co_await ReadAhead(m_eventAssets->OfKnownEvents(), ct);
    // From here on the picture covers the change of scenes, until DisableAfterLoadingAsync() has
    // faded it out.
    m_splashCamera->SetDepth(SplashCameraInFrontDepth);
    bool switched = co_await m_sceneLoadingManager->WaitAndActivatePreloadedSceneAsync(m_loadingScene, ct);
    ct.ThrowIfCancelled();
    // The fade is not awaited, so the new scene gets its signal while the picture is still in
    // front.
    Launch("DisableAfterLoadingAsync", DisableAfterLoadingAsync(ct));
    if (m_loadingScene != LEVEL_SCENE) co_return Signals::Send<BeforeGameStartEvent>();
    // The mark is set before the signal, so that whoever answers the signal can already see it. If
    // the activation failed, the mark is missing but the signal still goes out.
    if (switched) GameLoaderBase::SetLevelScenePreloaded();
    Signals::Send<LoadCoreLevelEvent>();
}

Task<> SplashScreen::DisableAfterLoadingAsync(CancelToken ct) {
    if (m_eventSystem) Destroy(m_eventSystem);
    m_splashCamera->SetBackground({});
    for (float left = SplashInFrontTime; left > 0; left -= Time::Delta()) {
        // The picture stays opaque until 0.3 of the 0.5 seconds are left, because the value is
        // capped at 1. With 0.15 seconds left, alpha is 0.5.
        m_picture->SetAlpha(std::min(1.0f, left / FADE_TIME));
        co_await NextFrame(ct);
    }
    for (auto& object : m_splashObjectsToDisable) object->SetActive(false);
}

COMPONENT(SplashScreen);

}  // namespace game::startup

#include "app/startup/SplashScreen.h"

#include <fmt/format.h>

#include "app/startup/SceneLoadingManager.h"
#include "engine/app/App.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/MetaLoadingTimeTracker.h"
#include "shared/skins/SeasonalSkinManagers.h"

namespace game::startup {
namespace {

using namespace contracts;
using bases::GameLoaderBase;

constexpr float SplashCameraBehindDepth = -1, SplashCameraInFrontDepth = 100;
constexpr float SplashInFrontTime = 0.5f, FADE_TIME = 0.3f;  // Seconds. The fade ends the time in front.
constexpr int FRAME_RATE = 60;
constexpr const char *META_SCENE = "DezeroRava", *LEVEL_SCENE = "CoreLevel", *LAST_CUSTOMER_ID = "LastCustomerId";

int s_splashScreensLoadedCount = 0;
double s_splashScreenCreatedTime = 0;

STATIC_RESET(ForgetSplashScreens) { s_splashScreensLoadedCount = 0; }

Task<> LogFailure(std::string operation, Task<> task) {
    co_await Settled(task);
    if (task.Status() == TaskStatus::Failed)
        LogError(fmt::format("[SplashScreen] Exception in {}: {}", operation, Describe(task.State()->error)));
}

}  // namespace

void SplashScreen::Describe(Fields& f) {
    f("m_playerIDText", m_playerIDText)("m_eventSystem", m_eventSystem)("m_splashCamera", m_splashCamera);
    f("m_splashObjectsToDisable", m_splashObjectsToDisable)("m_picture", m_picture);
}

void SplashScreen::OnAwake() {
    m_playerIDText->Owner()->SetActive(false);
    s_splashScreenCreatedTime = s_splashScreensLoadedCount++ == 0 ? 0 : Time::Real();
    m_metaLoadingTimeTracker->CaptureLoadStartTime("splash_screen");
    App::SetFrameRate(FRAME_RATE);
}

void SplashScreen::OnStart() { StartRoutine(Open()); }

void SplashScreen::OnDestroyed() {
    if (m_osprinServices) m_osprinServices->OnLogin().Remove(this, &SplashScreen::OnSplashCompleted);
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
    if (m_osprinServices->IsLoginInProgress())
        m_osprinServices->OnLogin().Add(this, &SplashScreen::OnSplashCompleted);
    else
        OnSplashCompleted();
}

void SplashScreen::ShowCustomerId() {
    auto settings = m_playerManager->GetPlayerPrefs();
    bool isKnown = settings->HasKey(LAST_CUSTOMER_ID);
    if (isKnown) m_playerIDText->SetArgument("customerId", settings->GetString(LAST_CUSTOMER_ID));
    m_playerIDText->Owner()->SetActive(isKnown);
}

void SplashScreen::OnSplashCompleted() {
    m_osprinServices->OnLogin().Remove(this, &SplashScreen::OnSplashCompleted);
    Launch("OnSplashCompletedAsync", OnSplashCompletedAsync(DestroyToken()));
}

void SplashScreen::Launch(const char* operation, Task<> task) { LogFailure(operation, std::move(task)).Forget(); }

Task<> SplashScreen::OnSplashCompletedAsync(CancelToken ct) {
    Launch("OnSplashCompletedAsync", PreloadNextSceneAsync(ct));
    co_await WaitForInitializablesAsync(ct);
}

std::string SplashScreen::GetSceneToLoad(int level) { return level > 1 ? META_SCENE : LEVEL_SCENE; }

Task<> SplashScreen::PreloadNextSceneAsync(CancelToken ct) {
    m_loadingScene = GetSceneToLoad(m_coreProgress->CurrentLevelNumber());
    co_await m_sceneLoadingManager->PreloadSceneAsync(m_loadingScene, LoadMode::Additive, ct);
}

// --- The gates

Task<> SplashScreen::WaitForInitializablesAsync(CancelToken ct) {
    m_splashCamera->SetDepth(SplashCameraBehindDepth);
    co_await WaitUntil([] { return GameLoaderBase::LoaderInstance()->IsInitialized(); }, ct);
    ShowCustomerId();
    co_await EnterGameAsync(ct);
}

// --- The switch to the first scene

Task<> SplashScreen::EnterGameAsync(CancelToken ct) {
    m_seasonalSkinManager->SetupSeasonalSkin();
    m_seasonalSkinManager->StartDownloadSeasonalSkins({});
    m_coreManager->SetOriginScreenToMapOrSeamlessFlow();
    if (m_coreProgress->CurrentLevelNumber() < 2) {
        co_await WaitUntil(
            [this] { return m_coreManager->CurrentLevelContentType() != records::LevelContentType::None; }, ct);
        co_await WaitUntil([this] { return !m_coreManager->ProcessingAssets(); }, ct);
        m_coreManager->SetOriginScreenToMapOrSeamlessFlow();
        Signals::Send<BeforeGameStartEvent>();
    }
    co_await EndLoadingAsync(ct);
}

Task<> SplashScreen::EndLoadingAsync(CancelToken ct) {
    // A re-login that is under way replaces this splash screen, and its transition must stay in front.
    co_await WaitUntil([] { return !GameLoaderBase::LoaderInstance()->IsReloggingIn(); }, ct);
    m_splashCamera->SetDepth(SplashCameraInFrontDepth);
    bool switched = co_await m_sceneLoadingManager->WaitAndActivatePreloadedSceneAsync(m_loadingScene, ct);
    ct.ThrowIfCancelled();
    Launch("DisableAfterLoadingAsync", DisableAfterLoadingAsync(ct));
    if (m_loadingScene != LEVEL_SCENE) co_return Signals::Send<BeforeGameStartEvent>();
    if (switched) GameLoaderBase::SetLevelScenePreloaded();
    Signals::Send<LoadCoreLevelEvent>();
}

Task<> SplashScreen::DisableAfterLoadingAsync(CancelToken ct) {
    if (m_eventSystem) Destroy(m_eventSystem);
    m_splashCamera->SetBackground({});
    for (float left = SplashInFrontTime; left > 0; left -= Time::Delta()) {
        m_picture->SetAlpha(std::min(1.0f, left / FADE_TIME));
        co_await NextFrame(ct);
    }
    for (auto& object : m_splashObjectsToDisable) object->SetActive(false);
}

COMPONENT(SplashScreen);

}  // namespace game::startup

// SplashScreen is what the player sees until the first playable scene. It preloads that scene and runs the gates:
// consents, the first sync, updates and the ban. Every re-login brings a new one.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class ILevelLibrary;
}

namespace game::bases {
class DeeplinkManagerBase;
class PushNotificationsManagerBase;
}  // namespace game::bases

namespace game::consent {
class PlayerConsents;
class TrackingAuthorizationHandler;
}  // namespace game::consent

namespace game::events {
class EventAssets;
}

namespace game::sdk {
class OsprinServices;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::skins {
class SeasonalSkinManagerBase;
}

namespace game::startup {

class SceneLoadingManager;

class SplashScreen : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnDestroyed() override;
    void OnApplicationPause(bool paused) override;

    // Compares the numbers that both versions have. A part that is no number counts as 0.
    static bool NeedsUpdate(const std::string& minVersion, const std::string& buildVersion);

private:
    Routine Open();
    void ShowCustomerId();
    void OnSplashCompleted();
    void Launch(const char* operation, Task<> task);
    Task<> OnSplashCompletedAsync(CancelToken ct);
    std::string GetSceneToLoad(int level);
    Task<> PreloadNextSceneAsync(CancelToken ct);
    Task<> WaitForInitializablesAsync(CancelToken ct);
    Task<> AgeCheckAsync(CancelToken ct);
    Task<> TrackingAuhtorizationAsync(CancelToken ct);
    Task<> HandleTcfAsync(CancelToken ct);
    Task<bool> UseTcfConsentAsync(CancelToken ct);
    Task<bool> WaitForFirstSyncAsync(CancelToken ct);
    Task<bool> CheckVersionAsync(CancelToken ct);
    int SoftUpdateShowCount(const std::string& version);
    bool IsPlayerBanned();
    Task<> EnterGameAsync(CancelToken ct);
    Task<> EndLoadingAsync(CancelToken ct);
    Task<> DisableAfterLoadingAsync(CancelToken ct);

    Ref<ui::LocalizedRichText> m_playerIDText;
    Ref<Entity> m_eventSystem;  // It catches the taps that are not meant for a popup.
    std::vector<Ref<Entity>> m_splashObjectsToDisable;
    Ref<Camera> m_splashCamera;
    Ref<CanvasGroup> m_picture;
    std::string m_loadingScene;

    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IPlayerManager> m_playerManager;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::ILevelLibrary> m_levels;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEventsObservable;
    Inject<sdk::OsprinServices> m_osprinServices;
    Inject<consent::PlayerConsents> m_consents;
    Inject<consent::TrackingAuthorizationHandler> m_trackingAuthorizationHandler;
    Inject<bases::PushNotificationsManagerBase> m_pushNotificationsManager;
    Inject<bases::DeeplinkManagerBase> m_deeplinkManager;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<parameters::GameParametersBase> m_parameters;
    Inject<server::ClientOperationManager> m_clientOperationsManager;
    Inject<events::EventAssets> m_eventAssets;
    Inject<skins::SeasonalSkinManagerBase> m_seasonalSkinManager;
    Inject<services::MetaLoadingTimeTracker> m_metaLoadingTimeTracker;
    Inject<SceneLoadingManager> m_sceneLoadingManager;
};

}  // namespace game::startup

// GameLoader starts the login and the services when the splash scene first brings it, and carries out re-logins.
#include "app/startup/SceneLoadingManager.h"
#include "audio/radio/RadioChannel.h"
#include "audio/radio/RadioContext.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/sdk/OsprinApp.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/ui/popups/CloudTransitionPopup.h"

namespace game::startup {

using ui::CloudTransitionPopup;
using ui::PopupHost;

// The boot scene shows a first picture, and then gives way to the splash scene.
class LoadScene : public Component {
public:
    void OnStart() override { StartRoutine(LoadAfterOneFrame()); }

private:
    Routine LoadAfterOneFrame() {
        co_await Frames(1);
        Scenes::Load(bases::GameLoaderBase::RELOAD_SCENE);
    }
};

COMPONENT(LoadScene);

class GameLoader : public bases::GameLoaderBase {
public:
    void OnAwake() override {
        if (!InitSingleton()) return;
        Find<sdk::OsprinApp>()->StartOsprin();
        SpawnTemplates();
        InitializeAsync(DestroyToken()).Forget();
    }

    void ReLogin(int delay) override { StartRoutine(ReloginFromSplashScreen(delay)); }

private:
    Routine ReloginFromSplashScreen(int delay) {
        if (std::exchange(m_isReloggingIn, true)) co_return;
        Guarded("The notice of a re-login", [this] { AnnounceReLogin(); });
        co_await Frames(1);
        while (!m_isValidated) co_await Frames(1);

        co_await CoverScreen();
        // Whoever waited for a popup to close may open the next one. A chain without an end must not hold up the login.
        for (int round = 0; ClosePopups() && round < 10; ++round) co_await Frames(1);

        m_isInitialized = false;
        ResetIInitializables();
        m_sceneLoadingManager->Dispose();
        Scenes::CancelLoads();  // A scene that was asked for earlier belongs to the old session.
        Scenes::Load(RELOAD_SCENE);
        if (delay >= 1)
            co_await RealSeconds(static_cast<float>(delay));
        else
            co_await Frames(1);
        co_await UncoverScreen();

        m_isReloggingIn = m_isValidated = false;
        Guarded("The new login", [this] { m_osprinServices->RetryLogin(/*force=*/true); });
        Guarded("The reload of the sounds", [] {
            audio::RadioChannel<audio::RadioContext::OnReload>::Send({.RestoreDynamicallyLoadedModules = true});
        });
        InitializeAsync(DestroyToken()).Forget();
    }

    void AnnounceReLogin() {
        if (m_reloggingIssuedReactiveProp.Value())
            m_reloggingIssuedReactiveProp.Invoke(true);
        else
            m_reloggingIssuedReactiveProp.SetValue(true);
    }

    void TakeTransition() {
        m_clouds = PopupHost::GetOpenedPopup<CloudTransitionPopup>(/*showIfNotOpen=*/true);
        m_clouds->OnCloseActions().clear();
    }

    // Whoever opened the transition may close it at any moment, so this goes on until the screen is really covered.
    Routine CoverScreen() {
        do {
            TakeTransition();
            while (m_clouds && (m_clouds->AreCloudsMoving() || m_clouds->IsDissappearing())) co_await Frames(1);
            if (!m_clouds || m_clouds->AreCloudsIn()) continue;
            auto opened = New<bool>(false);
            m_clouds->Open([opened] { *opened = true; });
            while (m_clouds && !*opened) co_await Frames(1);
        } while (!m_clouds);
    }

    Routine UncoverScreen() {
        if (!m_clouds) co_return;
        auto closed = New<bool>(false);
        m_clouds->Close([closed] { *closed = true; });
        while (m_clouds && !*closed) co_await Frames(1);
    }

    bool ClosePopups() {
        bool hasClosed = false;
        for (auto& popup : std::vector(PopupHost::GetVisiblePopups())) {
            if (!popup || popup.As<CloudTransitionPopup>()) continue;
            hasClosed = true;
            popup->OnCloseActions().clear();
            Guarded("Closing a popup for a re-login", [&] { popup->CloseImmediate(); });
        }
        ForgetErrorPopups();
        return hasClosed;
    }

    Ref<CloudTransitionPopup> m_clouds;
    Inject<SceneLoadingManager> m_sceneLoadingManager;
};

COMPONENT(GameLoader);

// Keeps the loader's UI camera off while a scene has a camera of its own for the UI, which would be drawn twice.
class SpareUICamera : public Component {
public:
    void OnAwake() override {
        Signals::Connect<SceneLoaded>(this, &SpareUICamera::OnLateFrame);
        OnLateFrame();
    }

    void OnLateFrame() override {
        auto spare = Find<Camera>();
        auto showsUi = [&](auto& camera) {
            return camera != spare && !camera->Target() && camera->Mask() & spare->Mask();
        };
        spare->SetEnabled(std::ranges::none_of(Camera::All(), showsUi));
    }
};

COMPONENT(SpareUICamera);

}  // namespace game::startup

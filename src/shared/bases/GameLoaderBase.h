// GameLoaderBase initialises the start-up services once for each login, and resets them before the next one.
//   bases::GameLoaderBase::LoaderInstance()->ReLogin(/*delay=*/0);
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"

namespace game::runtime {
class IInitializable;
class InitializableListProvider;
}  // namespace game::runtime

namespace game::bases {

class ErrorHandlerBase;

class GameLoaderBase : public runtime::SceneBehaviour {
public:
    static constexpr const char* RELOAD_SCENE = "Splash";  // It holds the loader and the splash screen.

    static Ref<GameLoaderBase> LoaderInstance();  // Null until the game has started.

    // Rebuilds the session behind a transition. The delay is in real seconds. A call during a re-login is dropped.
    virtual void ReLogin(int delay) = 0;

    // True from a successful start-up pass until the next re-login.
    bool IsInitialized() const { return m_isInitialized; }

    bool IsReloggingIn() const { return m_isReloggingIn; }

    // It turns true at the first re-login and stays true, but its subscribers hear of every re-login.
    signals::ReactiveActionProperty<bool>& ReloggingWasIssuedObservable() { return m_reloggingIssuedReactiveProp; }

    // Calls BeforeReset on every service, then Reset on every service. A failure is logged and skips no other.
    void ResetIInitializables();

    // The splash screen sets this when it has loaded the level scene. The next level then uses that scene as it is.
    static void SetLevelScenePreloaded();
    static bool TakeLevelScenePreloaded();

    void Describe(Fields& f) override;

protected:
    bool InitSingleton();  // If there is a loader already, this one is destroyed and the result is false.
    void SpawnTemplates();
    Task<> InitializeAsync(CancelToken ct);
    void ForgetErrorPopups();  // For when they were closed without their close actions.

    bool m_isInitialized = false, m_isReloggingIn = false;
    bool m_isValidated = false;  // The last pass has ended, with or without errors.
    signals::ReactiveActionProperty<bool> m_reloggingIssuedReactiveProp;
    Inject<contracts::IOsprinServices> m_osprinServices;

private:
    using Service = Ref<runtime::IInitializable>;
    using Pending = Ref<std::vector<Service>>;

    void InitializeInitializable(const CancelToken& ct, const Pending& pending, const Service& service);
    Task<> ValidateInitializationStateAsync(CancelToken ct);
    void RetryAfterErrors(bool hasAppConfig);
    static void DebugLog(const std::string& message, bool isError);

    Ref<Camera> m_uiCamera;
    std::vector<Ref<Entity>> m_spawnTemplates;
    Ref<ErrorHandlerBase> m_errorHandler;
    int m_reloginAttempts = 0;
    Inject<runtime::InitializableListProvider> m_initializableListProvider;
};

}  // namespace game::bases

// Keeps the game in touch with the server while the player stays on the landing screen, leaves the game or comes back.
// The landing screen starts both handlers with a token that it cancels when it is destroyed.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::payments {
class IPaymentsHandler;
}

namespace game::server {
class ClientOperationManager;
class ServerRequestHandler;
}  // namespace game::server

namespace game::landing {

class LandingScreenManagementConfig;

class LandingScreenIdleFlushHandler : public Object, public contracts::ILandingScreenIdleFlushHandler {
public:
    void Start(CancelToken ct) override;
    bool ShouldRunSequenceOnServerResponse() override;

private:
    Task<> FlushWhenIdleAsync(CancelToken ct);
    float SecondsToNextCheck();

    bool m_isIdleFlush = false;  // A flush that this handler started has not ended yet.
    Inject<LandingScreenManagementConfig> m_config;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::ILandingScreenSequenceCoordinator> m_sequenceCoordinator;
};

class LandingScreenLifecycleHandler : public Object {
public:
    void Start(CancelToken ct);

    static bool ShouldFlushOnPause(bool isInit, records::SyncStatus syncStatus);
    static bool ShouldReloginOnResume(bool suspendedTooLong, bool isLoggedIn, bool isLoginInProgress,
                                      bool isPurchaseInProgress);
    static bool EvaluateFlushOnResume(bool isReloggingIn, bool isPurchaseInProgress, bool isInit,
                                      int pendingWalletRequests, records::SyncStatus syncStatus,
                                      double secondsSincePause);

private:
    void OnAppPause(bool pause);
    void OnAppFocus(bool hasFocus);
    bool WasSuspendedTooLong();
    bool FlushOnResume();

    double m_pausedTime = 0;  // Seconds since 1970, so the time since a pause is very long until the first one.
    bool m_isPaused = false;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEventsObservable;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<payments::IPaymentsHandler> m_paymentsHandler;
    Inject<parameters::GameParametersBase> m_parameters;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<server::ServerRequestHandler> m_serverRequestHandler;
};

}  // namespace game::landing

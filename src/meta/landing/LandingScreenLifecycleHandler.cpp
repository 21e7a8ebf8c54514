#include "meta/landing/LandingScreenLifecycleHandler.h"

#include "engine/core/Game.h"
#include "framework/signals/Reactive.h"
#include "meta/landing/LandingScreenManagementConfig.h"
#include "platform/payments/OsprinBillingHandler.h"
#include "server/http/ServerRequestHandler.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::landing {

using bases::GameLoaderBase;
using records::SyncStatus;

static bool HasUnsentOperations(SyncStatus status) {
    return status == SyncStatus::Pending || status == SyncStatus::Failed;
}

// --- while the player is idle

void LandingScreenIdleFlushHandler::Start(CancelToken ct) {
    m_isIdleFlush = false;
    FlushWhenIdleAsync(std::move(ct)).Forget();
}

bool LandingScreenIdleFlushHandler::ShouldRunSequenceOnServerResponse() {
    return !m_isIdleFlush || m_config->Data().RunLandingScreenSequenceAfterIdleSync;
}

Task<> LandingScreenIdleFlushHandler::FlushWhenIdleAsync(CancelToken ct) {
    co_await Delay(m_config->Data().FlushIdleDelaySec, ct);
    for (;;) {
        if (!m_sequenceCoordinator->IsSequenceRunning() &&
            HasUnsentOperations(m_clientOperationManager->CurrentSyncStatus())) {
            m_isIdleFlush = true;
            auto onComplete = [self = Ref(this)](bool) {
                if (self) self->m_isIdleFlush = false;
            };
            m_clientOperationManager->Flush(onComplete, server::RequestType::Optional);
        }
        co_await Delay(SecondsToNextCheck(), ct);
    }
}

float LandingScreenIdleFlushHandler::SecondsToNextCheck() {
    auto& queue = *m_clientOperationManager;
    if (queue.QueueSize() > queue.MaxOperationsPerFlush()) return queue.FlushWaitTimeWhenThrottling();
    auto& config = m_config->Data();
    return queue.PendingWalletRequests > 0 ? config.PendingWalletRequestsDelaySec
                                           : config.NoPendingWalletRequestsDelaySec;
}

// --- when the player leaves and comes back

bool LandingScreenLifecycleHandler::ShouldFlushOnPause(bool isInit, SyncStatus syncStatus) {
    return isInit && HasUnsentOperations(syncStatus);
}

bool LandingScreenLifecycleHandler::ShouldReloginOnResume(bool suspendedTooLong, bool isLoggedIn,
                                                          bool isLoginInProgress, bool isPurchaseInProgress) {
    return suspendedTooLong && !isPurchaseInProgress && !(isLoggedIn && isLoginInProgress);
}

bool LandingScreenLifecycleHandler::EvaluateFlushOnResume(bool isReloggingIn, bool isPurchaseInProgress, bool isInit,
                                                          int pendingWalletRequests, SyncStatus syncStatus,
                                                          double secondsSincePause) {
    constexpr double SHORT_PAUSE = 5;  // Seconds.
    if (isReloggingIn || isPurchaseInProgress || !isInit) return false;
    return secondsSincePause > SHORT_PAUSE || pendingWalletRequests > 0 || syncStatus != SyncStatus::Ok;
}

void LandingScreenLifecycleHandler::Start(CancelToken ct) {
    m_isPaused = false;
    auto pause =
        m_hardwareEventsObservable->OnAppPause()->Subscribe({this, &LandingScreenLifecycleHandler::OnAppPause});
    auto focus =
        m_hardwareEventsObservable->OnAppFocus()->Subscribe({this, &LandingScreenLifecycleHandler::OnAppFocus});
    ct.OnCancel([pause, focus] {
        pause->Dispose();
        focus->Dispose();
    });
}

void LandingScreenLifecycleHandler::OnAppPause(bool pause) {
    auto& queue = *m_clientOperationManager;
    m_isPaused = pause;
    if (pause) {
        m_pausedTime = Time::Utc();
        if (ShouldFlushOnPause(queue.IsInit(), queue.CurrentSyncStatus())) queue.Flush();
    } else if (ShouldReloginOnResume(WasSuspendedTooLong(), m_osprinServices->IsLoggedIn(),
                                     m_osprinServices->IsLoginInProgress(),
                                     m_paymentsHandler->IsPurchaseInProgress())) {
        if (auto loader = GameLoaderBase::LoaderInstance()) loader->ReLogin(/*delay=*/0);
    } else if (FlushOnResume()) {
        queue.Flush();
    }
}

void LandingScreenLifecycleHandler::OnAppFocus(bool hasFocus) {
    if (!hasFocus || m_isPaused) return;
    m_osprinServices->RetryLogin(/*force=*/false);
    if (FlushOnResume()) m_clientOperationManager->Flush();
}

bool LandingScreenLifecycleHandler::WasSuspendedTooLong() {
    return Time::Utc() - m_pausedTime > m_parameters->Data()->ReloginAfterPausedForSeconds &&
           !m_osprinServices->OsprinAds()->IsAnyAdVisible() && m_serverRequestHandler->ActiveRequests() < 1;
}

bool LandingScreenLifecycleHandler::FlushOnResume() {
    auto loader = GameLoaderBase::LoaderInstance();
    auto& queue = *m_clientOperationManager;
    return EvaluateFlushOnResume(loader && loader->IsReloggingIn(), m_paymentsHandler->IsPurchaseInProgress(),
                                 queue.IsInit(), queue.PendingWalletRequests, queue.CurrentSyncStatus(),
                                 Time::Utc() - m_pausedTime);
}

}  // namespace game::landing

#include "meta/landing/LandingScreenServices.h"

#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManagementConfig.h"
#include "shared/contracts/IHardwareEventsObservable.h"

namespace game::landing {

using ui::PopupHost;

LandingScreenClock::LandingScreenClock() {
    if (m_hardwareEvents)
        m_pauseSubscription = m_hardwareEvents->OnAppPause()->Subscribe({this, &LandingScreenClock::OnAppPause});
}

double LandingScreenClock::Now() { return Time::Real() - m_backgroundSeconds; }

void LandingScreenClock::Dispose() {
    if (auto subscription = std::exchange(m_pauseSubscription, nullptr)) subscription->Dispose();
}

void LandingScreenClock::OnAppPause(bool paused) {
    if (std::exchange(m_isPaused, paused) == paused) return;
    if (paused)
        m_pauseStartedAtSeconds = Time::Real();
    else
        m_backgroundSeconds += Time::Real() - m_pauseStartedAtSeconds;
}

int LandingScreenPopupCountSource::VisiblePopupCount() { return PopupHost::VisiblePopupCount(); }

int LandingScreenPopupCountSource::SettledPopupCount() {
    auto isClosing = [](auto& popup) { return popup && popup->IsDissappearing(); };
    return VisiblePopupCount() - static_cast<int>(std::ranges::count_if(PopupHost::GetVisiblePopups(), isClosing));
}

Task<> LandingScreenBootstrapper::WaitForStartupListenersAsync(CancelToken ct) {
    auto giveUp = CancelSource::Linked({ct});
    std::vector<Task<>> waits;
    for (auto& listener : m_container->ResolveAll<contracts::ILandingScreenStartupListener>())
        waits.push_back(listener->OnLandingScreenReadyAsync(giveUp.Token()));
    auto allReady = WhenAll(std::move(waits));
    double deadline = m_clock->Now() + m_config->Data().StartupReadinessTimeoutMs / 1000.0;
    co_await WaitUntil([&] { return allReady.IsDone() || m_clock->Now() >= deadline; }, ct);
    if (allReady.IsDone()) co_return co_await allReady;
    giveUp.Cancel();
    allReady.Forget();
}

}  // namespace game::landing

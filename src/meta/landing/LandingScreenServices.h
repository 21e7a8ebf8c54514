// What the landing screen's sequence measures and waits for: time in the foreground, popups, activity and its sources.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::landing {

class LandingScreenManagementConfig;

class LandingScreenClock : public Object, public contracts::ILandingScreenClock, public IDisposable {
public:
    LandingScreenClock();
    double Now() override;
    void Dispose() override;

private:
    void OnAppPause(bool paused);

    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    Ref<IDisposable> m_pauseSubscription;
    double m_backgroundSeconds = 0, m_pauseStartedAtSeconds = 0;
    bool m_isPaused = false;
};

class LandingScreenPopupCountSource : public Object, public contracts::ILandingScreenPopupCountSource {
public:
    int VisiblePopupCount() override;
    int SettledPopupCount() override;  // Leaves out the popups that are closing.
};

class LandingScreenActivitySource : public Object, public contracts::ILandingScreenActivitySource {
public:
    int ActivityTick() override { return contracts::LandingScreenActivityTicker::Tick(); }
};

// Gives the sources that are objects of the scene a moment to appear before a run.
class LandingScreenBootstrapper : public Object, public contracts::ILandingScreenBootstrapper {
public:
    Task<> WaitForStartupListenersAsync(CancelToken ct = {}) override;

private:
    Inject<Container> m_container;
    Inject<LandingScreenManagementConfig> m_config;
    Inject<contracts::ILandingScreenClock> m_clock;
};

}  // namespace game::landing

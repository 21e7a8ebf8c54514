// How long the game has really been played: the time in the foreground.
#pragma once
#include "engine/scene/Component.h"
#include "shared/contracts/IPerformance.h"

namespace game::services {

class TimeAnalyticsService : public Object, public contracts::ITimeAnalytics {
public:
    double TimeElapsedInSeconds() override { return m_timeElapsedInSeconds; }

    Actions<double>& OneSecondTick() override { return m_oneSecondTick; }

    void StartTracking() override;
    void StopTracking() override;
    void PauseTracking() override;
    void ResumeTracking() override;  // Resumes only what a pause interrupted.
    void UpdateTracking() override;

    void OnApplicationPause(bool paused) { paused ? PauseTracking() : ResumeTracking(); }

    void OnApplicationFocus(bool focused) { focused ? ResumeTracking() : PauseTracking(); }

private:
    void Continue();
    double m_timeElapsedInSeconds = 0;
    Actions<double> m_oneSecondTick;
    bool m_isRunning = false, m_wasRunning = false;
    double m_lastUpdateTime = 0, m_lastTimeSecondTickWasSent = 0;
};

class TimeAnalytics : public Component {  // A scene drives the tracker through it.
public:
    void OnStart() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;

private:
    Inject<contracts::ITimeAnalytics> m_timeAnalyticsService;
};

}  // namespace game::services

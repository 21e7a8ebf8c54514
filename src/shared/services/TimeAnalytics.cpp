#include "shared/services/TimeAnalytics.h"

#include "engine/core/Game.h"

namespace game::services {

void TimeAnalyticsService::Continue() {
    m_isRunning = true;
    m_lastUpdateTime = m_lastTimeSecondTickWasSent = Time::Real();
}

void TimeAnalyticsService::StartTracking() {
    Continue();
    m_timeElapsedInSeconds = 0;
}

void TimeAnalyticsService::StopTracking() { m_isRunning = m_wasRunning = false; }

void TimeAnalyticsService::PauseTracking() {
    if (std::exchange(m_isRunning, false)) m_wasRunning = true;
}

void TimeAnalyticsService::ResumeTracking() {
    if (std::exchange(m_wasRunning, false)) Continue();
}

void TimeAnalyticsService::UpdateTracking() {
    if (!m_isRunning) return;
    double now = Time::Real();
    m_timeElapsedInSeconds += now - std::exchange(m_lastUpdateTime, now);
    if (double sinceTick = now - m_lastTimeSecondTickWasSent; sinceTick >= 1) {
        m_lastTimeSecondTickWasSent = now;
        m_oneSecondTick(sinceTick);
    }
}

void TimeAnalytics::OnStart() {
    if (m_timeAnalyticsService)
        m_timeAnalyticsService->StartTracking();
    else
        LogError("TimeAnalyticsService not injected!");
}

void TimeAnalytics::OnFrame() {
    if (m_timeAnalyticsService) m_timeAnalyticsService->UpdateTracking();
}

void TimeAnalytics::OnDestroyed() {
    if (m_timeAnalyticsService) m_timeAnalyticsService->StopTracking();
}

void TimeAnalytics::OnApplicationPause(bool paused) {
    if (auto service = m_timeAnalyticsService.As<TimeAnalyticsService>()) service->OnApplicationPause(paused);
}

void TimeAnalytics::OnApplicationFocus(bool focused) {
    if (auto service = m_timeAnalyticsService.As<TimeAnalyticsService>()) service->OnApplicationFocus(focused);
}

COMPONENT(TimeAnalytics);

static void InstallTimeAnalytics(Container& c) { c.Single<TimeAnalyticsService, contracts::ITimeAnalytics>(); }

INSTALLER("App", InstallTimeAnalytics);

}  // namespace game::services

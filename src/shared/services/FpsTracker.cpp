/*
 * Reports the real time between frames while running. Leaving stops a running tracker and
 * remembers it, and returning restarts it from the current time.
 */
#include "shared/services/FpsTracker.h"

#include "engine/core/Game.h"

namespace game::services {

void FpsTracker::ResumeTracking() {
    m_lastUpdateTime = Time::Real();
    m_isRunning = true;
    m_wasRunning = false;
}

void FpsTracker::OnFrame() {
    if (!m_isRunning) return;
    double now = Time::Real();
    OnFrameMeasured(static_cast<float>(now - std::exchange(m_lastUpdateTime, now)));
}

void FpsTracker::Leave() {
    // Pause and loss of focus may both arrive; the second finds the tracker stopped and keeps
    // m_wasRunning as it is.
    if (std::exchange(m_isRunning, false)) m_wasRunning = true;
}

void FpsTracker::Return() {
    if (m_wasRunning) ResumeTracking();
}

COMPONENT(FpsTracker);

}  // namespace game::services

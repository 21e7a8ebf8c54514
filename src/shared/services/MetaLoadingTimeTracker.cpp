/*
 * Times each load of the landing screen and reports it to analytics. CaptureLoadStartTime starts a
 * load and opens the way for one report, OnApplicationPause takes pauses out of reloads, and
 * SendLandingScreenLoadedAnalytics sends the time since the start. The count of captures tells the
 * first load from a reload.
 */
#include "shared/services/MetaLoadingTimeTracker.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "shared/contracts/IAnalyticsManager.h"

namespace game::services {

void MetaLoadingTimeTracker::CaptureLoadStartTime(const std::string& loadSource) {
    m_metaLoadStartTime = Time::Real();
    m_currentLoadSource = loadSource;
    m_isLoadingTimeAnalyticsSent = false;
    ++m_metaSceneLoadedCount;
}

void MetaLoadingTimeTracker::OnApplicationPause(bool paused) {
    // The start moves forward by the length of the pause: a reload begun at 10, paused from 12 to
    // 20 and done at 25 counts 7 seconds, not 15.
    if (paused)
        m_applicationPausedTime = Time::Real();
    else if (m_metaSceneLoadedCount > 1)  // The first load counts with all that happens in it.
        m_metaLoadStartTime += Time::Real() - m_applicationPausedTime;
}

void MetaLoadingTimeTracker::SendLandingScreenLoadedAnalytics() {
    // The flag is set as it is read, so further calls do nothing until the next capture or Reset.
    if (std::exchange(m_isLoadingTimeAnalyticsSent, true)) return;
    bool isReload = m_metaSceneLoadedCount > 1;
    std::string source = m_currentLoadSource;
    if (source.empty()) source = isReload ? "unknown" : "splash_screen";
    contracts::Parameters parameters;
    parameters["load_time"] = fmt::format("{:.2f}", Time::Real() - m_metaLoadStartTime);
    parameters["is_reload"] = isReload ? "1" : "0";
    parameters["load_source"] = source;
    m_analyticsManager->SendAnalyticsEvent("loading_time_to_map", parameters);
}

void MetaLoadingTimeTracker::Reset() {
    m_isLoadingTimeAnalyticsSent = false;
    m_metaSceneLoadedCount = 0;
    m_metaLoadStartTime = m_applicationPausedTime = 0;
    m_currentLoadSource.clear();
}

static void InstallMetaLoadingTimeTracker(Container& c) { c.Single<MetaLoadingTimeTracker>(); }

INSTALLER("App", InstallMetaLoadingTimeTracker);

}  // namespace game::services

// Measures how long the player waits for the landing screen, from the splash screen or from a level.
#pragma once
#include <string>

#include "engine/core/Container.h"
#include "shared/Forward.h"

namespace game::services {

class MetaLoadingTimeTracker : public Object {
public:
    void CaptureLoadStartTime(const std::string& loadSource);  // "level", "splash_screen"
    void SendLandingScreenLoadedAnalytics();                   // It is sent once for each load.
    void OnApplicationPause(bool paused);
    void Reset();

private:
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    bool m_isLoadingTimeAnalyticsSent = false;
    int m_metaSceneLoadedCount = 0;
    double m_metaLoadStartTime = 0, m_applicationPausedTime = 0;  // They are values of Time::Real.
    std::string m_currentLoadSource;
};

}  // namespace game::services

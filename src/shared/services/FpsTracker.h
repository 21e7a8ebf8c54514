// FpsTracker: measures the real time between two frames, leaving out the time in the background.
#pragma once
#include "engine/scene/Component.h"

namespace game::services {

class FpsTracker : public Component {
public:
    Actions<float> OnFrameMeasured;  // In seconds.

    void StartTracking() { ResumeTracking(); }

    void PauseTracking() { m_isRunning = m_wasRunning = false; }

    void ResumeTracking();

    void OnFrame() override;

    void OnApplicationPause(bool paused) override { paused ? Leave() : Return(); }

    void OnApplicationFocus(bool focused) override { focused ? Return() : Leave(); }

private:
    void Leave();
    void Return();
    bool m_isRunning = false;
    bool m_wasRunning = false;  // It ran when the player left.
    double m_lastUpdateTime = 0;
};

}  // namespace game::services

// FpsCounterControl shows the frame rate for a few seconds after a slow frame, while the monitor's tracking is on.
#pragma once
#include "engine/Forward.h"
#include "framework/ui/controls/ControlBase.h"

namespace game::contracts {
class IPerformanceMonitor;
}

namespace game::ui {

class FpsCounterControl : public ControlBase {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

private:
    void OnFpsDropMeasured(float fps);
    Color ColorOf(int fps) const;
    Task<> HideLater(CancelToken ct);

    Ref<RichText> m_fpsText;
    Inject<contracts::IPerformanceMonitor> m_monitor;
    int m_showFpsTimeIntervalMs = 5000;
    int m_veryLowFpsThreshold = 10, m_lowFpsThreshold = 25, m_mediumFpsThreshold = 40;
    CancelSource m_showFpsCancellationTokenSource;
};

}  // namespace game::ui

#include "shared/ui/controls/FpsCounterControl.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "framework/signals/Reactive.h"
#include "shared/contracts/IPerformance.h"

namespace game::ui {

void FpsCounterControl::Describe(Fields& f) {
    f("m_fpsText", m_fpsText)("m_showFpsTimeIntervalMs", m_showFpsTimeIntervalMs);
    f("m_veryLowFpsThreshold", m_veryLowFpsThreshold)("m_lowFpsThreshold", m_lowFpsThreshold);
    f("m_mediumFpsThreshold", m_mediumFpsThreshold);
}

void FpsCounterControl::OnAwake() {
    if (!m_monitor) return;
    OnDestroyDisposables.Add(m_monitor->OnFpsDropMeasured()->Subscribe({this, &FpsCounterControl::OnFpsDropMeasured}));
}

void FpsCounterControl::OnFpsDropMeasured(float fps) {
    m_fpsText->SetEnabled(m_monitor->IsTrackingEnabled());
    if (!m_fpsText->IsEnabled()) return;
    int shown = ToInt(fps);
    m_fpsText->SetText("FPS: " + std::to_string(shown));
    m_fpsText->SetTint(ColorOf(shown));
    std::exchange(m_showFpsCancellationTokenSource, CancelSource::Linked({OnDestroyTokenSource.Token()})).Cancel();
    HideLater(m_showFpsCancellationTokenSource.Token()).Forget();
}

Color FpsCounterControl::ColorOf(int fps) const {
    constexpr Color RED{1, 0, 0}, ORANGE{1, 0.647f, 0}, YELLOW{1, 0.92156863f, 0.015686275f}, GREEN{0, 1, 0};
    if (fps < m_veryLowFpsThreshold) return RED;
    if (fps < m_lowFpsThreshold) return ORANGE;
    return fps < m_mediumFpsThreshold ? YELLOW : GREEN;
}

Task<> FpsCounterControl::HideLater(CancelToken ct) {
    co_await Delay(static_cast<float>(m_showFpsTimeIntervalMs) / 1000, ct);
    m_fpsText->SetEnabled(false);
}

COMPONENT(FpsCounterControl);

}  // namespace game::ui

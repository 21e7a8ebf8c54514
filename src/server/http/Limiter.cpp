#include "server/http/Limiter.h"

#include "engine/core/Game.h"

namespace game::server {

Limiter::Limiter(Ref<data::IDateTimeProvider> dateTimeProvider, const std::string& limiterName,
                 const parameters::LimiterSettings& settings)
    : m_name(limiterName.empty() ? "Default" : limiterName), m_dateTimeProvider(std::move(dateTimeProvider)) {
    Limiter::ApplySettings(settings);
}

void Limiter::ApplySettings(const parameters::LimiterSettings& settings) {
    m_limiterSettings = {Clamp(settings.failThreshold, 1, 50), std::max(1, settings.resetTimeInSeconds)};
}

bool Limiter::CanExecute() {
    if (!IsLimited()) return true;
    double elapsed = m_dateTimeProvider->CurrentDateTime() - m_state.lastFailTime;
    m_state.isLimited = elapsed >= 0 && elapsed < ResetTimeoutInSeconds();
    return !IsLimited();
}

void Limiter::ReportExecute(bool isSuccess) {
    if (IsLimited()) {
        LogError("Limiter " + m_name +
                 " ReportExecute() should be used in conjunction with CanExecute(). If CanExecute() returns false, "
                 "ReportExecute() should not be called!");
    } else if (isSuccess) {
        m_state.lastFailTime = {};
        m_state.currentFailCount = std::max(1, CurrentFails()) - 1;
    } else {
        m_state.lastFailTime = m_dateTimeProvider->CurrentDateTime();
        m_state.currentFailCount = std::min(CurrentFails(), FailThreshold() - 1) + 1;
        m_state.isLimited = CurrentFails() >= FailThreshold();
    }
}

}  // namespace game::server

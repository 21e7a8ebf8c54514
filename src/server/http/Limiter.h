// Limiter refuses calls after a number of failures, until some time has passed since the last one.
#pragma once
#include "framework/data/DateTimeProvider.h"
#include "shared/contracts/ILimiter.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::server {

struct LimiterState {
    bool isLimited = false;
    int currentFailCount = 0;
    data::DateTime lastFailTime;

    void Describe(Fields& f) {
        f("isLimited", isLimited)("currentFailCount", currentFailCount)("lastFailTime", lastFailTime);
    }

    bool operator==(const LimiterState&) const = default;
};

class Limiter : public Object, public contracts::ILimiter {
public:
    Limiter(Ref<data::IDateTimeProvider> dateTimeProvider, const std::string& limiterName,
            const parameters::LimiterSettings& settings);

    std::string LimiterName() const override { return m_name; }

    int CurrentFails() const { return m_state.currentFailCount; }

    bool IsLimited() const { return m_state.isLimited; }

    data::DateTime LastFailureDateTime() const { return m_state.lastFailTime; }

    int FailThreshold() const { return m_limiterSettings.failThreshold; }

    int ResetTimeoutInSeconds() const { return m_limiterSettings.resetTimeInSeconds; }

    // The threshold is clamped to 1 to 50, and the reset time to at least a second.
    void ApplySettings(const parameters::LimiterSettings& settings) override;

    void SetState(const LimiterState& state) { m_state = state; }

    LimiterState GetState() const { return m_state; }

    // A limit that has run out is lifted, but the failures stay counted: one more failure limits again.
    bool CanExecute();
    void ReportExecute(bool isSuccess);  // One success undoes one failure.

private:
    std::string m_name;
    LimiterState m_state;
    parameters::LimiterSettings m_limiterSettings;
    Ref<data::IDateTimeProvider> m_dateTimeProvider;
};

}  // namespace game::server

#include "framework/signals/TaskUtils.h"

namespace game::signals {

Task<> TaskUtils::WaitUntilAsync(Func<bool> predicate, CancelToken ct, int sleep) {
    while (!predicate() && !ct.IsCancelled()) co_await DelayReal(static_cast<float>(sleep) / 1000, ct);
}

void IWaitUntilTime::Setup(Action<float> action, float initialElapsed, float period, std::optional<Curve> curve) {
    if (!action) throw ArgumentError("Missing action for WaitUntilTime1_0");
    m_action = std::move(action);
    // The first frame alone must not reach the end.
    m_period = Time::Delta() > period ? Time::Delta() + 0.01f : period;
    m_timeElapsed = initialElapsed;
    m_curve = std::move(curve);
}

float IWaitUntilTime::Advance(float direction) {
    m_timeElapsed += direction * Time::Delta() / m_period;
    m_action(m_curve ? m_curve->Evaluate(m_timeElapsed) : m_timeElapsed);
    return m_timeElapsed;
}

void WaitUntilTime0_1::ResetElapsed() { SetElapsed(0); }

void WaitUntilTime1_0::ResetElapsed() { SetElapsed(1); }

WaitUntilTime1_0::WaitUntilTime1_0(const Ref<SequenceData>& data) {
    Setup(
        [data](float t) {
            if (data) data->action(t);
        },
        1, data ? data->period : 1, data && !data->curve.Empty() ? std::optional(data->curve) : std::nullopt);
}

}  // namespace game::signals

/*
 * Builds delayed and repeated callbacks as routines and hands them to the RoutineRunner, each with
 * a clock. The waits find their clock through the routine that is taking a step, so they need no
 * reference to it. When there is no runner, starting yields null and stopping yields false.
 */
#include "framework/runtime/RoutineExtensions.h"

#include "engine/core/Game.h"

namespace game::runtime {
namespace {

constexpr double ROUNDING = 1e-6;  // Fifty frames of 0.02 s must make a second.

// Outside a step of a clock routine there is no current one, and the default clock counts.
const TimeManager::Clock& CurrentClock() {
    auto runner = RoutineRunner::Instance();
    return runner && runner->Current() ? *runner->Current()->Clock() : *TimeManager::Instance()->DefaultClock();
}

// W decides which time the delays go by. Without repeatDelay the callback comes once; with it the
// loop has no end of its own and lasts until the routine is stopped or its host is gone.
template <class W> Routine CoInvoke(Action<> callback, float delay, std::optional<float> repeatDelay) {
    co_await W(delay);
    callback();
    while (repeatDelay) {
        co_await W(*repeatDelay);
        callback();
    }
}
}  // namespace

void YieldWaitSeconds::Begin(WaitState& s) { s.until = CurrentClock().Time() + delay; }

// Summed frame times can fall just short of the target, which would cost one more frame.
bool YieldWaitSeconds::Done(WaitState& s) { return CurrentClock().Time() + ROUNDING >= s.until; }

void YieldWaitUntil::Begin(WaitState& s) { s.until = Time::Real() + timeout.value_or(0); }

// Readiness is tested first, so an operation that completes in the very step in which its time
// runs out does not cause onTimeout. Without waitOn, onTimeout comes once and the wait ends.
bool YieldWaitUntil::Done(WaitState& s) {
    if (ready()) return true;
    if (!timeout || Time::Real() < s.until) return false;
    if (onTimeout) onTimeout();
    return !waitOn;
}

Ref<ClockRoutine> RoutineExtensions::RunRoutine(Host host, Routine body, const Clock& clock, const std::string& id) {
    auto runner = RoutineRunner::Instance();
    auto times = TimeManager::Instance();
    if (!runner || !times) return nullptr;
    auto routine = New<ClockRoutine>(host, std::move(body), clock ? clock : times->DefaultClock(), id);
    // The first step is taken in this call, so the routine returned may already be finished.
    runner->Run(routine);
    return routine;
}

bool RoutineExtensions::StopRoutine(Host, const Ref<ClockRoutine>& routine) {
    auto runner = RoutineRunner::Instance();
    return runner && runner->Stop(routine);
}

bool RoutineExtensions::StopRoutine(Host host, const std::string& id) {
    auto runner = RoutineRunner::Instance();
    return runner && runner->Stop(host, id);
}

void RoutineExtensions::StopAllRoutines(Host host, const std::string& id) {
    if (auto runner = RoutineRunner::Instance()) runner->StopAll(host, id);
}

Ref<ClockRoutine> RoutineExtensions::Invoke(Host host, Action<> callback, float delaySeconds, const Clock& clock) {
    return RunRoutine(host, CoInvoke<YieldWaitSeconds>(std::move(callback), delaySeconds, {}), clock);
}

Ref<ClockRoutine> RoutineExtensions::InvokeRepeating(Host host, Action<> callback, float delaySeconds,
                                                     float repeatDelaySeconds, const Clock& clock) {
    return RunRoutine(host, CoInvoke<YieldWaitSeconds>(std::move(callback), delaySeconds, repeatDelaySeconds), clock);
}

Ref<ClockRoutine> RoutineExtensions::InvokeRealtime(Host host, Action<> callback, float delaySeconds) {
    // The wait counts real seconds, but the routine has the default clock: while that is paused no
    // step is taken, and the callback comes later.
    return RunRoutine(host, CoInvoke<RealSeconds>(std::move(callback), delaySeconds, {}));
}

Ref<ClockRoutine> RoutineExtensions::InvokeRepeatingRealtime(Host host, Action<> callback, float delaySeconds,
                                                             float repeatDelaySeconds) {
    return RunRoutine(host, CoInvoke<RealSeconds>(std::move(callback), delaySeconds, repeatDelaySeconds));
}

}  // namespace game::runtime

/*
 * Runs a countdown as a coroutine that takes one fixed step off m_totalTime after each wait. While
 * Run is active, OnPause takes the time spent in the background off the same total, so the loop
 * may end sooner than its steps alone would bring it.
 */
#include "shared/services/BasicAsyncTimer.h"

#include "engine/core/Game.h"
#include "framework/signals/Reactive.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IHardwareEventsObservable.h"

namespace game::services {

BasicAsyncTimer::BasicAsyncTimer(double totalTime, Ref<contracts::IHardwareEventsObservable> hardwareEvents,
                                 double updateTimeStep, Action<> onExpired)
    : m_totalTime(totalTime),
      m_updateTimeStep(updateTimeStep > 0 ? updateTimeStep : 1),
      m_hardwareEvents(std::move(hardwareEvents)),
      m_onExpired(std::move(onExpired)) {}

Task<> BasicAsyncTimer::Run(Action<const TimerData&> onTick, CancelToken ct) {
    struct Subscription {
        // Its destructor ends the subscription however Run is left, be it by the normal end,
        // cancellation or an exception from a callback.
        Ref<IDisposable> pauses;

        ~Subscription() { pauses->Dispose(); }
    } subscription{m_hardwareEvents->OnAppPause()->Subscribe({this, &BasicAsyncTimer::OnPause})};

    ct.ThrowIfCancelled();
    double due = Time::Now();  // Each wait ends a little late. Counting from the start keeps this from adding up.
    // With 2.5 seconds and a step of 1, the ticks show 2.5, 1.5 and 0.5, and the final one shows
    // -0.5. A total of 0 or less goes straight to the end.
    while (m_totalTime > 0) {
        onTick({false, m_totalTime});
        due += m_updateTimeStep;
        co_await Delay(static_cast<float>(due - Time::Now()), ct);
        m_totalTime -= m_updateTimeStep;
    }
    if (m_onExpired) m_onExpired();
    onTick({true, m_totalTime});
}

void BasicAsyncTimer::OnPause(bool isPaused) {
    auto now = bases::ClientOperationManagerBase::ServerUtcTime();
    if (isPaused)
        m_timeBeforePause = now;
    else if (m_timeBeforePause)
        m_totalTime -= static_cast<double>(now - m_timeBeforePause) / 1000;
}

}  // namespace game::services

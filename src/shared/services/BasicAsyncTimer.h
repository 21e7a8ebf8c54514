// A countdown that goes on while the application sleeps in the background.
//   m_timer = New<BasicAsyncTimer>(secondsLeft, m_device);
//   m_timer->Run([this](const BasicAsyncTimer::TimerData& tick) { Show(tick.TimeLeft); }, ct).Forget();
#pragma once
#include "engine/core/Task.h"
#include "shared/Forward.h"

namespace game::services {

class BasicAsyncTimer : public Object {
public:
    struct TimerData {
        bool Completed = false;
        double TimeLeft = 0;  // In seconds. At the end, it is 0 or less.
    };

    BasicAsyncTimer(double totalTime, Ref<contracts::IHardwareEventsObservable> hardwareEvents,
                    double updateTimeStep = 1, Action<> onExpired = {});

    // Tells the time left at once, after each step and at the end. One timer serves one countdown.
    Task<> Run(Action<const TimerData&> onTick, CancelToken ct = {});

    double TotalTime() const { return m_totalTime; }  // The seconds that remain.

private:
    void OnPause(bool isPaused);
    double m_totalTime, m_updateTimeStep;
    int64_t m_timeBeforePause = 0;  // In milliseconds by the server's clock. It is 0 before the first pause.
    Ref<contracts::IHardwareEventsObservable> m_hardwareEvents;
    Action<> m_onExpired;
};

}  // namespace game::services

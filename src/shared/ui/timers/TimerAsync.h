// A countdown in one label that follows pauses of the application. Its template is ui/kit/AsyncTimer.
//   OnModelDisposables.Add(m_timer->UpdateTimerSubscription(secondsLeft, /*showFinished=*/true));
#pragma once
#include "engine/scene/Component.h"
#include "shared/Forward.h"

namespace game::services {
class BasicAsyncTimer;
}

namespace game::ui {

class TimerAnimatorBase;

class TimerAsync : public Component {
public:
    static constexpr const char* TimeDayHourKey = "TIME/dayHourFormatted";
    static constexpr const char* HourMinKey = "TIME/hourMinFormatted";
    static constexpr const char* MinSecKey = "TIME/minSecFormatted";
    static constexpr const char* FinishedKey = "NIMBRAPEAK/finished";

    void Describe(Fields& f) override;

    virtual void SingleUpdate(double timeLeft, bool showFinished);

    // Disposing the result stops the countdown. Times are in seconds, and a step of 0 means 1.
    virtual Ref<IDisposable> UpdateTimerSubscription(double timeLeft, bool showFinished, Action<> onExpired = {},
                                                     double updateTimeStep = 0);
    double TotalTimeInMs() const;

protected:
    void SetText(const std::string& text);

    Ref<TimerAnimatorBase> m_timerAnimator;
    Ref<RichText> m_timerText;

private:
    std::string m_localizedArgumentName;  // If set, the time fills this argument of a localised label.
    Ref<services::BasicAsyncTimer> m_timerCore;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEventsObservable;
};

}  // namespace game::ui

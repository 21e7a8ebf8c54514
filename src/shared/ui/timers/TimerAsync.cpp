#include "shared/ui/timers/TimerAsync.h"

#include "engine/core/Game.h"
#include "framework/signals/Disposables.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/services/BasicAsyncTimer.h"
#include "shared/ui/timers/TimeParts.h"
#include "shared/ui/timers/TimerAnimator.h"

namespace game::ui {

using services::BasicAsyncTimer;

static std::string Format(const char* key, int first, int second) {
    return Localizer::Localize(key, {{"0", first}, {"1", second}});
}

void TimerAsync::Describe(Fields& f) {
    f("m_timerAnimator", m_timerAnimator)("m_timerText", m_timerText);
    f("m_localizedArgumentName", m_localizedArgumentName);
}

void TimerAsync::SingleUpdate(double timeLeft, bool showFinished) {
    TimeParts time(timeLeft);
    if (time.days >= 1)
        SetText(Format(TimeDayHourKey, time.days, time.hours));
    else if (time.hours >= 1)
        SetText(Format(HourMinKey, time.hours, time.minutes));
    else if (timeLeft > 0)
        SetText(Format(MinSecKey, time.minutes, time.seconds));
    else if (showFinished)
        SetText(Localizer::Localize(FinishedKey));
    if (m_timerAnimator) m_timerAnimator->OnUpdate();
}

void TimerAsync::SetText(const std::string& text) {
    if (!m_timerText) return;
    if (m_localizedArgumentName.empty())
        m_timerText->SetText(text);
    else if (auto label = m_timerText->Owner()->FindInChildren<LocalizedRichText>(Include::Inactive))
        label->SetArgument(m_localizedArgumentName, text);
}

Ref<IDisposable> TimerAsync::UpdateTimerSubscription(double timeLeft, bool showFinished, Action<> onExpired,
                                                     double updateTimeStep) {
    SingleUpdate(timeLeft, showFinished || timeLeft <= 0);  // The label may still show its template's sample time.
    m_timerCore = New<BasicAsyncTimer>(timeLeft, m_hardwareEventsObservable, updateTimeStep, std::move(onExpired));

    auto running = CancelSource::Linked({DestroyToken()});
    auto draw = [this, showFinished, ct = running.Token()](const BasicAsyncTimer::TimerData& tick) {
        // The expiry callback comes before the last tick, and it may have stopped this countdown or started another.
        if (!ct.IsCancelled()) SingleUpdate(tick.TimeLeft, showFinished);
    };
    m_timerCore->Run(draw, running.Token()).Forget();

    auto subscription = New<signals::CompositeDisposable>();
    subscription->Add(Token([running] { running.Cancel(); }));
    return subscription;
}

double TimerAsync::TotalTimeInMs() const { return m_timerCore ? m_timerCore->TotalTime() * 1000 : 0; }

COMPONENT(TimerAsync);

}  // namespace game::ui

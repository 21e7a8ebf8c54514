// The clock of a live event, with a ticking hand. Its template is ui/kit/EventTimer. All times are in seconds.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::ui {

class EventTimer : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    // At exactly zero, and without showFinished, this runs the end callback and hides the timer.
    void UpdateTimer(double timeLeft, bool animateClock, bool showFinished);
    void StartSelfUpdate(double timeLeft, Action<> endCallback = {});
    void Reset();
    void AnimateClockHand();

private:
    Routine SelfUpdate(double timeLeft);
    void ShowOnly(const Ref<LocalizedRichText>& shown);

    Ref<Image> m_clock, m_clockHand;
    Ref<LocalizedRichText> m_daysHoursTimer, m_hoursMinutesTimer, m_minutesSecondsTimer, m_finishedTimer;
    Action<> m_endCallback;
};

}  // namespace game::ui

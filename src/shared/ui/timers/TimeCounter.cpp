#include "shared/ui/timers/TimeCounter.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/ui/timers/TimeParts.h"

namespace game::ui {

static std::string TwoDigits(int value) { return (value < 10 ? "0" : "") + std::to_string(value); }

void TimeCounter::Describe(Fields& f) {
    f("m_timeLeftSingle", m_timeLeftSingle)("m_timeLeftDaysHours", m_timeLeftDaysHours);
    f("m_timeLeftHoursMinutes", m_timeLeftHoursMinutes)("m_timeLeftMinutesSeconds", m_timeLeftMinutesSeconds);
}

void TimeCounter::ShowEndTimeCountdown(double secondsLeft, bool automaticUpdate) {
    if (!Owner()) return;
    m_autoUpdate = automaticUpdate;
    m_endTime = Time::Real() + std::trunc(secondsLeft);
    Redraw(std::trunc(secondsLeft));
}

void TimeCounter::OnFrame() {
    if (!m_autoUpdate) return;
    double secondsLeft = std::max(0.0, std::trunc(m_endTime - Time::Real()));
    if (secondsLeft != m_lastUpdate) Redraw(secondsLeft);
}

void TimeCounter::Hide() {
    m_autoUpdate = false;
    ShowOnly(nullptr);
}

void TimeCounter::Redraw(double secondsLeft) {
    m_lastUpdate = std::max(0.0, secondsLeft);
    if (m_timeLeftSingle) {
        m_timeLeftSingle->SetText(Localizer::GetLocalizedTimeSpan(m_lastUpdate));
        return ShowOnly(m_timeLeftSingle);
    }
    TimeParts time(m_lastUpdate);
    auto& label = time.days >= 1    ? m_timeLeftDaysHours
                  : time.hours >= 1 ? m_timeLeftHoursMinutes
                                    : m_timeLeftMinutesSeconds;
    label->SetArguments({{"d", TwoDigits(time.days)},
                         {"h", TwoDigits(time.hours)},
                         {"m", TwoDigits(time.minutes)},
                         {"s", TwoDigits(time.seconds)}});
    ShowOnly(label);
}

void TimeCounter::ShowOnly(const Ref<RichText>& shown) {
    const Ref<RichText> labels[] = {m_timeLeftSingle, m_timeLeftDaysHours, m_timeLeftHoursMinutes,
                                    m_timeLeftMinutesSeconds};
    for (auto& label : labels)
        if (label) label->Owner()->SetActive(label == shown);
}

COMPONENT(TimeCounter);

}  // namespace game::ui

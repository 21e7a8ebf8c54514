// A compact countdown that stays at zero when it has run out. Its template is ui/kit/TimeCounter.
#pragma once
#include "engine/scene/Component.h"
#include "shared/Forward.h"

namespace game::ui {

class TimeCounter : public Component {
public:
    void Describe(Fields& f) override;
    void OnFrame() override;

    void ShowEndTimeCountdown(double secondsLeft, bool automaticUpdate = true);
    void Hide();

private:
    void Redraw(double secondsLeft);
    void ShowOnly(const Ref<RichText>& shown);

    Ref<RichText> m_timeLeftSingle;  // If it is set, the other three labels are not used.
    Ref<LocalizedRichText> m_timeLeftDaysHours, m_timeLeftHoursMinutes, m_timeLeftMinutesSeconds;
    double m_endTime = 0;     // This is a value of Time::Real, which goes on while the application is paused.
    double m_lastUpdate = 0;  // These are the whole seconds that are shown.
    bool m_autoUpdate = false;
};

}  // namespace game::ui

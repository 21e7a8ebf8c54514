/*
 * Starts two kinds of floater at their owner's position, and moves the second kind along its curve
 * by its own duration. CalculatePath stamps the start time that UpdateFunction measures from, so
 * it has to run before the first update.
 */
#include "shared/ui/floaters/TokenFloaters.h"

#include "engine/core/Game.h"

namespace game::ui {

COMPONENT(OrbTokenFloater);

void LeaguesTokenFloater::CalculatePath() {
    m_path.start = Owner()->Position();
    m_path.middle = m_midPoint ? m_midPoint->Position() : Vec2();
    m_speed = DrawnSpeed(0, 1);
    m_startTime = Now();
}

COMPONENT(LeaguesTokenFloater);

void UI3DCoinFloater::Describe(Fields& f) {
    RewardObjectFloater::Describe(f);
    f("m_duration", m_duration);
}

void UI3DCoinFloater::CalculatePath() {
    m_path.start = Owner()->Position();
    m_startTime = Now();
}

void UI3DCoinFloater::UpdateFunction() {
    // With a duration of 3, 1.5 seconds give 0.5. Zero or less skips the division and yields
    // infinity.
    auto time = m_duration > 0 ? static_cast<float>(Now() - m_startTime) / m_duration : INFINITY;
    if (HasArrived(time)) {
        TellArrival();
        if (ShowArrival()) PlayCollectAudio();
        if (m_destroyOnTarget) Destroy(Owner());
        UnregisterUpdate();
        return;
    }
    Vec2 next = m_path.At(CurveOf(&runtime::FlierCurveConfig::Position).Evaluate(time));
    if (m_turnTowardsTarget) TurnTowards(next);
    Owner()->SetPosition(next);
}

COMPONENT(UI3DCoinFloater);

}  // namespace game::ui

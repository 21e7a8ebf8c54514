#include "shared/ui/floaters/EggRescueFloater.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"

namespace game::ui {

void EggRescueFloater::Describe(Fields& f) {
    RewardObjectFloater::Describe(f);
    f("m_animator", m_animator)("collectBig", m_collectBig)("collect", m_collect);
}

void EggRescueFloater::ResetState() {
    RewardObjectFloater::ResetState();
    m_firstOrLast = m_hasPlayedPointAudioEvent = false;
    m_duration = 1;
}

void EggRescueFloater::Setup(bool firstOrLast, Vec2 midPoint) {
    m_firstOrLast = firstOrLast;
    m_path.middle = midPoint;
}

void EggRescueFloater::CalculatePath() {
    m_path.start = Owner()->Position();
    m_startTime = Now();
    auto hatching = m_animator ? m_animator->Set(m_firstOrLast ? m_collectBig : m_collect) : nullptr;
    if (hatching && hatching->Length() > 0) m_duration = hatching->Length();
}

void EggRescueFloater::UpdateFunction() {
    auto time = static_cast<float>(Now() - m_startTime) / m_duration;
    if (HasArrived(time)) {
        TellArrival();
        ShowArrival();
        if (m_destroyOnTarget) DisposeOrDestroy();
        UnregisterUpdate();
        return;
    }
    auto& position = CurveOf(&runtime::FlierCurveConfig::Position);
    auto& keys = position.Keys();
    if (keys.size() > 1 && time > keys[keys.size() - 2].time && !std::exchange(m_hasPlayedPointAudioEvent, true) &&
        !m_reachMidPointAudioEvent.empty())
        audio::Core::PostEvent(m_reachMidPointAudioEvent, Owner());
    Vec2 next = m_path.At(position.Evaluate(time));
    if (m_turnTowardsTarget) TurnTowards(next);
    Owner()->SetPosition(next);
}

COMPONENT(EggRescueFloater);

}  // namespace game::ui

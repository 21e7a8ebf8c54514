#include "shared/ui/timers/TimerAnimator.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"

namespace game::ui {

Ref<Tween> TickClockHand(const Ref<Entity>& hand) {
    Tween::KillAll(hand);
    hand->SetLocalAngle(std::fmod(hand->LocalAngle(), 360.0f));
    auto turn = TurnTo(hand, hand->LocalAngle() - 90, 1);
    turn->SetEase(Ease::OutElastic);
    return turn;
}

void EventTimerAnimator::Describe(Fields& f) { f("m_clock", m_clock)("m_clockHand", m_clockHand); }

void EventTimerAnimator::OnUpdate() {
    auto sequence = GetSequence();
    sequence->Append(TickClockHand(m_clockHand->Owner()));
}

void EventTimerAnimator::OnFinished() {
    KillAllSequences();
    m_clock->Owner()->SetActive(false);
}

COMPONENT(EventTimerAnimator);

}  // namespace game::ui

// Animators that a TimerAsync calls at each tick.
#pragma once
#include "engine/Forward.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::ui {

// Turns the hand of a clock by a quarter, clockwise, within a second.
Ref<Tween> TickClockHand(const Ref<Entity>& hand);

class TimerAnimatorBase : public BaseAnimator {
public:
    virtual void OnUpdate() = 0;
    virtual void OnFinished() = 0;
};

class EventTimerAnimator : public TimerAnimatorBase {
public:
    void Describe(Fields& f) override;
    void OnUpdate() override;
    void OnFinished() override;

private:
    Ref<Image> m_clock, m_clockHand;
};

}  // namespace game::ui

// GameSpeedManager: slows the whole game down to a stand and speeds it up again, along curves of the time scale.
//   Assets::Get<GameSpeedManager>("config/GameSpeed")->PauseGame();
#pragma once
#include "framework/runtime/Config.h"

namespace game::runtime {

class GameSpeedManager : public ConfigAsset {
public:
    ENUM_MEMBER(SpeedState, Running, Pausing, Paused, Resuming)

    void Describe(Fields& f) override { f("SlowDown", SlowDown)("SpeedUp", SpeedUp); }

    void OnEnabled() override;

    // Asked for during a change, it follows when that is complete; of several wishes the last one counts.
    void PauseGame() { Wish(true); }

    void ResumeGame() { Wish(false); }

    SpeedState State() const { return m_state; }

    void SetState(SpeedState state) { m_state = state; }

    Ref<AnimationCurveVariable> SlowDown, SpeedUp;  // The time scale over real seconds. Without one, it jumps.

private:
    void Wish(bool paused);
    Routine FollowWish();
    Routine LerpTime(Ref<AnimationCurveVariable> curve);
    SpeedState m_state = SpeedState::Running;
    float m_fixedDeltaTime = 0;  // The seconds of a physics step at full speed.
    bool m_wantsPause = false;
    RoutineHandle m_change;
};

}  // namespace game::runtime

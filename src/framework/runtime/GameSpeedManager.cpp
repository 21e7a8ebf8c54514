/*
 * Follows wishes to pause or resume with a single routine, which moves the time scale and the
 * physics step until the state matches the latest wish.
 */
#include "framework/runtime/GameSpeedManager.h"

#include "engine/core/Game.h"
#include "framework/runtime/Routines.h"

namespace game::runtime {

constexpr float SLOWEST_STEP = 0.002f;  // In seconds. Short steps keep slow movement smooth.

void GameSpeedManager::OnEnabled() {
    m_state = SpeedState::Running;
    m_fixedDeltaTime = Time::FixedStep();
}

void GameSpeedManager::Wish(bool paused) {
    m_wantsPause = paused;
    // The running routine reads the wish again in its loop; a second one would compete for the
    // time scale.
    if (!m_change) m_change = Routines::Run(FollowWish());
}

Routine GameSpeedManager::FollowWish() {
    while (m_wantsPause != (m_state == SpeedState::Paused)) {
        // The wish may change during the wait, but a change once begun must end in its own
        // direction.
        bool pausing = m_wantsPause;
        m_state = pausing ? SpeedState::Pausing : SpeedState::Resuming;
        co_await LerpTime(pausing ? SlowDown : SpeedUp);
        // Frames rarely hit the curve's end, so the exact final scale is set here.
        Time::SetScale(pausing ? 0 : 1);
        if (!pausing) Time::SetFixedStep(m_fixedDeltaTime);
        m_state = pausing ? SpeedState::Paused : SpeedState::Running;
    }
}

Routine GameSpeedManager::LerpTime(Ref<AnimationCurveVariable> curve) {
    if (!curve) co_return;
    double start = Time::Real();
    while (Time::Real() < start + curve->CurrentValue().Length()) {
        float scale = std::max(0.0f, curve->CurrentValue().Evaluate(static_cast<float>(Time::Real() - start)));
        Time::SetScale(scale);
        // With a full step of 0.02 s, a scale of 0.5 gives 0.011 s; scales above 1 keep 0.02 s.
        Time::SetFixedStep(Lerp(SLOWEST_STEP, m_fixedDeltaTime, std::min(scale, 1.0f)));
        co_await EndOfFrame();
    }
}

CONFIG_ASSET(GameSpeedManager);

}  // namespace game::runtime

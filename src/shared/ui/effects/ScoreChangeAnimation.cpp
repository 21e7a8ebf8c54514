#include "shared/ui/effects/ScoreChangeAnimation.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"

namespace game::ui {

void ScoreChangeAnimation::Describe(Fields& f) { f("m_scoreText", m_scoreText); }

Task<> ScoreChangeAnimation::StartScoreChangeAnimation(int currentScore, int newScore) {
    m_scoreText->SetText(std::to_string(currentScore));
    co_await Delay(0.3f, DestroyToken());
    m_scoreText->SetText(std::to_string(newScore));
}

COMPONENT(ScoreChangeAnimation);

}  // namespace game::ui

// Shows an old score for a moment, and then the new one.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::ui {

class ScoreChangeAnimation : public Component {
public:
    void Describe(Fields& f) override;
    Task<> StartScoreChangeAnimation(int currentScore, int newScore);

private:
    Ref<RichText> m_scoreText;
};

}  // namespace game::ui

// Shows an old score for a moment, and then the new one.
#pragma once
#include "engine/scene/Component.h"

namespace game {
class RichText;
}

namespace game::ui {

class ScoreChangeAnimation : public Component {
public:
    void Describe(Fields& f) override;
    Task<> StartScoreChangeAnimation(int currentScore, int newScore);

private:
    Ref<RichText> m_scoreText;
};

}  // namespace game::ui

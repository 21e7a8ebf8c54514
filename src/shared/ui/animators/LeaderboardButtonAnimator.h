// Shows a change of rank on a button: the number swells and changes, and an arrow flies up or down.
#pragma once
#include "engine/Forward.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::ui {

class LeaderboardButtonAnimator : public BaseAnimator {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void AnimatePositionChange(bool moveUp, int newNumber);
    void AnimateNumber(int newNumber, bool moveUp);
    void AnimateArrow(bool moveUp);

    // These two are aids for developers.
    void MoveUp() { AnimatePositionChange(/*moveUp=*/true, 3); }

    void MoveDown() { AnimatePositionChange(/*moveUp=*/false, 2); }

private:
    Ref<TweenSequence> AddSequence();
    void PulseButton();

    Ref<Entity> m_arrowUp, m_arrowDown, m_button;
    Ref<RichText> m_text;
    Ref<Image> m_upArrowGlow, m_downArrowGlow;
    float m_moveDistance = 40;
    Vec2 m_arrowUpInitPos, m_arrowDownInitPos;
};

}  // namespace game::ui

// Scales its object down to the room that its parent has, and hides what would become too small.
#pragma once
#include "engine/scene/Component.h"

namespace game::ui {

class FitIntoParent : public Component {
public:
    void Describe(Fields& f) override;
    void OnFrame() override;

private:
    float m_leastScale = 0.5f;
    Vec2 m_room;  // For which the scale was last chosen.
};

}  // namespace game::ui

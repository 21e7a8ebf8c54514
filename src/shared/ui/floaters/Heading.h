// Heading: how a picture that looks to the left is turned to look where it flies, and never stands on its head.
#pragma once
#include "engine/core/Math.h"

namespace game::ui {

struct Heading {
    float angle = 0;        // In degrees from -90 to 90.
    bool mirrored = false;  // It then flies to the right.

    static Heading Of(Vec2 way) {
        float angle = (-way).Angle();
        if (way.x <= 0) return {angle, false};
        return {angle > 0 ? angle - 180 : angle + 180, true};
    }
};

}  // namespace game::ui

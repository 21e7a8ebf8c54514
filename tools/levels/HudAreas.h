// What the HUD covers of a level on a screen of 9:16, which has no room to spare.
#pragma once
#include <cmath>

#include "engine/core/Math.h"

// The place is relative to the middle of the screen. The goals are above it, and two round buttons below their ends.
// The power-ups lie at the bottom. What is beyond the edges is not covered.
inline bool IsUnderHud(game::Vec2 place) {
    constexpr float HALF_WIDTH = 3.375f / 2, HALF_HEIGHT = 3;
    constexpr float GOALS = 2.2f, POWER_UPS = -2.25f, BUTTONS = 1.75f, BUTTONS_FROM_MIDDLE = 1.1f;
    float side = std::abs(place.x);
    if (side > HALF_WIDTH || std::abs(place.y) > HALF_HEIGHT) return false;
    return place.y > GOALS || place.y < POWER_UPS || (place.y > BUTTONS && side > BUTTONS_FROM_MIDDLE);
}

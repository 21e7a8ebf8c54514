// What the HUD covers of a level on a screen of 9:16, which has no room to spare.
#pragma once
#include <cmath>

#include "engine/core/Math.h"

// The place is relative to the middle of the screen. The goals are above it, and two round buttons below their ends.
// The power-ups lie at the bottom.
inline bool IsUnderHud(game::Vec2 place) {
    constexpr float GOALS = 2.2f, POWER_UPS = -2.25f, BUTTONS = 1.7f, BUTTONS_FROM_MIDDLE = 1.1f;
    return place.y > GOALS || place.y < POWER_UPS || (place.y > BUTTONS && std::abs(place.x) > BUTTONS_FROM_MIDDLE);
}

// The screen check finds what a player would see as a fault of a popup or a scene.
#pragma once
#include <string>
#include <vector>

namespace game::driver {

struct ScreenProblem {
    std::string message;
    std::string place;  // Differs from one look to the next while the object is moving.
    friend bool operator==(const ScreenProblem&, const ScreenProblem&) = default;
};

// Examines the topmost popup, or the scene if no popup is open. It reports a text key or a {placeholder} that shows, a
// text that is cut, too small to read or on another text, a missing sprite, and a control that is covered, partly off
// the screen or too small for a finger.
std::vector<ScreenProblem> CheckScreen();

}  // namespace game::driver

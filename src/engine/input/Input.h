// Input holds the touches, mouse and keys of this frame. The window, tests and bots all feed it the same way.
#pragma once
#include "engine/core/Game.h"

namespace game {

struct Touch {
    ENUM_MEMBER(Phase, Down, Held, Up, Cancelled)
    int id = 0;
    Vec2 position, lastPosition;  // In screen pixels from the lower left corner.
    Phase phase = Phase::Down;
    double since = 0;  // The value of Time::Real at the press.
};

class Input {
public:
    // The window and tests call these. The next frame applies them, at most one change per touch and frame.
    static void Press(int id, Vec2 position);
    static void Move(int id, Vec2 position);
    static void Release(int id);
    static void Cancel(int id);
    static void PressKey(const std::string& name);  // Names are "Back", "Return", "A" and so on.
    static void ReleaseKey(const std::string& name);
    static void TypeText(const std::string& text);
    static void Scroll(Vec2 delta);

    // The game reads these. They do not change during a frame.
    static const std::vector<Touch>& Touches();
    static Vec2 PointerPosition();  // The position of the mouse or of the last touch.
    static bool AnyHeld();          // True while any key or touch is down.
    static bool IsKeyHeld(const std::string& name);
    static bool WasKeyPressed(const std::string& name);
    static bool WasKeyReleased(const std::string& name);

    static bool WasBackReleased() { return WasKeyReleased("Back"); }

    static const std::string& TypedText();
    static Vec2 Scrolled();
};

}  // namespace game

// What fingers, the mouse and keys do in this frame. The window feeds it; tests and bots use the same door.
#pragma once
#include "engine/core/Game.h"

namespace game {

struct Touch {
    ENUM_MEMBER(Phase, Down, Held, Up, Cancelled)
    int id = 0;
    Vec2 position, lastPosition;  // screen pixels, from the lower left corner
    Phase phase = Phase::Down;
    double since = 0;  // Time::Real at the press
};

class Input {
public:
    // For the window and for tests; taken up by the next frame, at most one change of a touch in each.
    static void Press(int id, Vec2 position);
    static void Move(int id, Vec2 position);
    static void Release(int id);
    static void Cancel(int id);
    static void PressKey(const std::string& name);  // "Back", "Return", "A", ...
    static void ReleaseKey(const std::string& name);
    static void TypeText(const std::string& text);
    static void Scroll(Vec2 delta);

    // For the game, the same all through a frame.
    static const std::vector<Touch>& Touches();
    static Vec2 PointerPosition();  // of the mouse or the last touch
    static bool AnyHeld();          // a key or a touch
    static bool IsKeyHeld(const std::string& name);
    static bool WasKeyPressed(const std::string& name);
    static bool WasKeyReleased(const std::string& name);

    static bool WasBackReleased() { return WasKeyReleased("Back"); }

    static const std::string& TypedText();
    static Vec2 Scrolled();
};

}  // namespace game

// Window: the one window and graphics context of the program, and what the system tells it.
#pragma once
#include "engine/core/Math.h"

namespace game {

class Window {
public:
    static void Show(Vec2 size, const std::string& title, bool fullscreen = false);  // throws where there is no screen
    static void Hide();

    static bool IsShown() { return s_shown; }

    static bool IsOpen();        // shown, or hidden for pictures
    static void HandleEvents();  // touches, keys, pause, focus, size, quit: into Input, Frame and Screen
    static void Present();       // Draws the frame, and waits for the screen where it can.

    // A context without a window to be seen, for pictures of a game that runs headless.
    static void MakeCurrent();

private:
    static void Open(Vec2 size, bool hidden);
    static void Measure();
    static inline bool s_shown = false;
};

}  // namespace game

// The state of the connected gamepads, which all act as one. The window writes it, and so do tests.
#pragma once
#include "engine/core/Game.h"

namespace game {

class Gamepad {
public:
    struct State {
        Vec2 stick, dpad;     // Each axis runs from -1 to 1, and y points up.
        bool button = false;  // This is the lower face button, which confirms.
    };

    static State& Controls();
    static int Count();
    static void SetCount(int count);  // It releases all controls and raises OnDeviceChange.
    static Actions<>& OnDeviceChange();
};

}  // namespace game

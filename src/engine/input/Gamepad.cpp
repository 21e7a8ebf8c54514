#include "engine/input/Gamepad.h"

#include "engine/core/Game.h"

namespace game {

static Gamepad::State s_controls;
static int s_count = 0;  // A restart of the game does not unplug anything, so it keeps the count.
static Actions<> s_onDeviceChange;

STATIC_RESET(ForgetGamepadListeners) {
    s_controls = {};
    s_onDeviceChange = {};
}

Gamepad::State& Gamepad::Controls() { return s_controls; }

int Gamepad::Count() { return s_count; }

void Gamepad::SetCount(int count) {
    s_count = count;
    s_controls = {};
    s_onDeviceChange();
}

Actions<>& Gamepad::OnDeviceChange() { return s_onDeviceChange; }

}  // namespace game

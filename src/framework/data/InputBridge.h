// The few questions that game code asks of touches and keys; all answers hold for the whole frame.
#pragma once
#include "engine/input/Input.h"

namespace game::data {

class InputBridge {
public:
    static bool PointerHeld() { return Has(Touch::Phase::Down) || Has(Touch::Phase::Held); }

    static bool PointerPressedThisFrame() { return Has(Touch::Phase::Down); }

    static bool PointerReleasedThisFrame() { return Has(Touch::Phase::Up) || Has(Touch::Phase::Cancelled); }

    static Vec2 PointerScreenPosition() { return Input::PointerPosition(); }

    static bool AnyKeyOrTouchHeld() { return Input::AnyHeld(); }

    static bool EscapeKeyUp() { return Input::WasBackReleased(); }  // This includes phones and gamepads.

    static bool KeyPressedThisFrame(const std::string& key) { return Input::WasKeyPressed(key); }  // "Space", "T"

    static bool KeyHeld(const std::string& key) { return Input::IsKeyHeld(key); }

    // Keys by the numbers of older settings: 32 the space bar, 49 to 51 the digits 1 to 3.
    static std::string ToKey(int legacyKey);  // "" for all others

    static bool LegacyKeyPressedThisFrame(int legacyKey) { return KeyPressedThisFrame(ToKey(legacyKey)); }

private:
    static bool Has(Touch::Phase phase);
};

}  // namespace game::data

// Keyboard shortcuts for the power-up buttons of a level.
#pragma once
#include "engine/scene/Component.h"

namespace game::boosters {

class PowerUpButton;

class KeyPowerUpWrapper {
public:
    void Describe(Fields& f);

    const std::string& KeyUsed() const { return m_key; }

    bool UsePowerUp();         // Clicks the button, unless a popup is visible.
    bool IsBeingUsed() const;  // True while the power-up waits for a tap on the board.

    void Reset() { Click(); }  // A second click disarms the power-up.

private:
    void Click();

    Ref<PowerUpButton> m_powerUp;
    std::string m_key;
};

// Holds the shortcuts. It reads no keys itself.
class PowerUpKeyboardManager : public Component {
public:
    void Describe(Fields& f) override;

    std::string OpenBoosterCheat;
    std::vector<KeyPowerUpWrapper> Wrappers;
    std::optional<KeyPowerUpWrapper> LastUsed;
};

}  // namespace game::boosters

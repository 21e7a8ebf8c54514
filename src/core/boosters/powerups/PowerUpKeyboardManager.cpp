#include "core/boosters/powerups/PowerUpKeyboardManager.h"

#include "core/boosters/powerups/PowerUpButton.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::boosters {

void KeyPowerUpWrapper::Describe(Fields& f) { f("m_powerUp", m_powerUp)("m_key", m_key); }

bool KeyPowerUpWrapper::UsePowerUp() {
    if (!m_powerUp || ui::PopupHost::AnyPopupVisible()) return false;
    Click();
    return true;
}

bool KeyPowerUpWrapper::IsBeingUsed() const {
    return m_powerUp && m_powerUp->CurrentState() == PowerUpButton::State::TappingMode;
}

void KeyPowerUpWrapper::Click() {
    Pointer pointer;
    if (m_powerUp) m_powerUp->OnPointerClick(pointer);
}

void PowerUpKeyboardManager::Describe(Fields& f) { f("m_openBoosterCheat", OpenBoosterCheat)("m_wrappers", Wrappers); }

COMPONENT(PowerUpKeyboardManager);

}  // namespace game::boosters

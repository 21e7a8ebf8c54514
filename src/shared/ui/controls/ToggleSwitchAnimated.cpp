#include "shared/ui/controls/ToggleSwitchAnimated.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/ui/widgets/StateSwitcher.h"

namespace game::ui {

void ToggleSwitchAnimated::Describe(Fields& f) {
    f("m_switchButton", m_switchButton)("m_switchStateSwitcher", m_switchStateSwitcher);
}

void ToggleSwitchAnimated::OnAwake() { m_switchButton->OnClick().Add(this, &ToggleSwitchAnimated::OnClick); }

void ToggleSwitchAnimated::SetSwitchState(bool isOn) {
    m_isOn = isOn;
    m_switchStateSwitcher->ChangeState(isOn ? "Enabled" : "Disabled");
}

void ToggleSwitchAnimated::OnClick() {
    SetSwitchState(!m_isOn);
    m_onSwitch.Invoke(m_isOn);
}

COMPONENT(ToggleSwitchAnimated);

}  // namespace game::ui

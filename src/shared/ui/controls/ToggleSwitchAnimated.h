// An on/off switch whose looks are the states "Enabled" and "Disabled". The kit has it as ui/kit/Switch.
#pragma once
#include "engine/scene/Component.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"

namespace game::ui {

class ToggleSwitchAnimated : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    // This does not raise OnSwitch. Only a tap does.
    void SetSwitchState(bool isOn);

    Ref<signals::IObservableFromEvent<bool>> OnSwitch() const { return m_onSwitch.AsObservable(); }

private:
    void OnClick();

    Ref<Button> m_switchButton;
    Ref<CompositeStateSwitcher> m_switchStateSwitcher;
    bool m_isOn = false;
    signals::ReactiveActionEvent<bool> m_onSwitch;
};

}  // namespace game::ui

#include "framework/ui/widgets/ConfirmSlider.h"

#include "engine/core/Game.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Slider.h"

namespace game::ui {

void ConfirmSlider::Describe(Fields& f) { f("ConfirmValue", ConfirmValue)("ConfirmedAnimation", ConfirmedAnimation); }

void ConfirmSlider::OnAwake() {
    m_slider = Find<Slider>();
    m_slider->OnChanged().Add(this, &ConfirmSlider::OnValueChanged);
    RegisterUpdate();
    RegisterLateUpdate();
}

void ConfirmSlider::OnUpdate() {
    constexpr float TARGET = 1.02f;  // It is beyond the end, so that the handle really arrives.
    if (m_pointerDown || m_onConfirmedCalled) return;
    m_valueChangedThisFrame = true;
    m_slider->SetValue(Lerp(m_slider->Value(), TARGET, 2 * Time::Delta()));
}

void ConfirmSlider::OnValueChanged(float value) {
    if (std::exchange(m_valueChangedThisFrame, true)) return;
    bool isLocked = m_onConfirmedCalled || IsBeingConfirmed;
    if (!isLocked && value > ConfirmValue) return;
    m_slider->SetValue(ConfirmValue);
    if (!isLocked && m_pointerDown) StartRoutine(ConfirmedSequence());
}

Routine ConfirmSlider::ConfirmedSequence() {
    if (std::exchange(IsBeingConfirmed, true)) co_return;
    UnregisterUpdate();
    if (ConfirmedAnimation) {
        ConfirmedAnimation->Play();
        while (ConfirmedAnimation->IsPlaying()) co_await Frames();
    } else {
        co_await RealSeconds(0.5f);
    }
    IsBeingConfirmed = false;
    m_onConfirmedCalled = true;
    if (auto callback = onConfirmed) callback();
}

COMPONENT(ConfirmSlider);

}  // namespace game::ui

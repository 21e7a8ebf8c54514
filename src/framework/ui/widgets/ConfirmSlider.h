// Slide to confirm: the handle of the slider on its object springs back unless it is dragged far enough.
// The kit has it as ui/kit/ConfirmSlider.
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Pointer.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class ConfirmSlider : public runtime::SceneBehaviour, public IPointerDown, public IPointerUp {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnUpdate() override;

    void OnLateUpdate() override { m_valueChangedThisFrame = false; }

    void OnPointerDown(Pointer&) override { m_pointerDown = true; }

    void OnPointerUp(Pointer&) override { m_pointerDown = false; }

    Routine ConfirmedSequence();

    Action<> onConfirmed;  // It runs once, and the slider stays locked afterwards.
    float ConfirmValue = 0.333f;
    Ref<ClipPlayer> ConfirmedAnimation;
    bool IsBeingConfirmed = false;

private:
    void OnValueChanged(float value);

    Ref<Slider> m_slider;
    bool m_onConfirmedCalled = false, m_valueChangedThisFrame = false, m_pointerDown = false;
};

}  // namespace game::ui

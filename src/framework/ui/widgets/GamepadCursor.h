// The cursor with which a gamepad plays the game. It is made from ui/GamepadCursor when the first gamepad is connected.
#pragma once
#include "engine/core/Math.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class VirtualMouse;
}

namespace game::ui {

class GamepadCursor final : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate() override;

    void SetVisible(bool isVisible);

    float ScreenHeightsPerSecond() const { return m_screenHeightsPerSecond; }

private:
    void OnDeviceChange() { RegisterUpdate(); }

    void SetVirtualMouseEnabled(bool enabled);
    void ApplyScale();
    void ApplySpeed();
    bool IsOtherPointerInUse();

    float m_screenHeightsPerSecond = 1, m_referenceScreenHeight = 1920;
    float m_dpadStartScreenHeightsPerSecond = 0.05f, m_dpadAccelerationScreenHeightsPerSecondSquared = 3;
    Ref<VirtualMouse> m_virtualMouseInput;
    bool m_isVisible = false;
    float m_dpadScreenHeightsPerSecond = 0;
    Vec2 m_lastPointer;
};

// Hides the gamepad's cursor and keeps it from moving while this component is enabled.
class GamepadCursorBlocker final : public Component {
public:
    void OnEnabled() override { ++s_activeCount; }

    void OnDisabled() override { s_activeCount = std::max(0, s_activeCount - 1); }

    static bool IsAnyActive() { return s_activeCount > 0; }

    static void ResetActiveCount() { s_activeCount = 0; }

private:
    static inline int s_activeCount = 0;
};

}  // namespace game::ui

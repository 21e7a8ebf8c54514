// The base of buttons that tell a tap from a long press.
#pragma once
#include "engine/ui/Pointer.h"

namespace game::ui {

class HoldableButtonBase : public Component, public IPointerDown, public IPointerUp, public IPointerExit {
public:
    void Describe(Fields& f) override { f("m_holdDuration", m_holdDuration); }

    void OnPointerDown(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;
    void OnPointerExit(Pointer& pointer) override;
    void OnDestroyed() override;

protected:
    virtual void OnHoldAction() = 0;
    virtual void OnClickAction() = 0;
    virtual Task<> HoldCheckAsync(CancelToken token);

    virtual bool CanPlayerClick() { return true; }

    virtual void ResetState() { m_isPressed = m_isHeld = false; }

    void CancelHoldCheck() { std::exchange(m_holdCts, {}).Cancel(); }

    float m_holdDuration = 1;
    bool m_isPressed = false, m_isHeld = false, m_hasExited = false;
    CancelSource m_holdCts;
};

}  // namespace game::ui

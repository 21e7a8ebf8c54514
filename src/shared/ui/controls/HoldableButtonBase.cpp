#include "shared/ui/controls/HoldableButtonBase.h"

#include "engine/core/Game.h"

namespace game::ui {

void HoldableButtonBase::OnPointerDown(Pointer&) {
    m_hasExited = false;
    m_isPressed = true;
    CancelHoldCheck();
    HoldCheckAsync(m_holdCts.Token()).Forget();
}

Task<> HoldableButtonBase::HoldCheckAsync(CancelToken token) {
    try {
        if (!CanPlayerClick()) co_return;
        for (float elapsed = 0; elapsed < m_holdDuration;) {
            elapsed += Time::Delta();
            co_await NextFrame(token);
        }
        if (!m_isPressed) co_return;
        m_isHeld = true;
        OnHoldAction();
    } catch (const CancelledError&) {
        // The finger was lifted or has left the button.
    } catch (...) {
        LogError("[HoldableButtonBase] exception on HoldCheckAsync: " + game::Describe(std::current_exception()));
        throw;
    }
}

void HoldableButtonBase::OnPointerUp(Pointer&) {
    if (!m_hasExited) {
        CancelHoldCheck();
        if (!std::exchange(m_isHeld, false)) OnClickAction();
    }
    ResetState();
}

void HoldableButtonBase::OnPointerExit(Pointer&) {
    if (!m_isPressed) return;
    m_hasExited = true;
    CancelHoldCheck();
    ResetState();
}

void HoldableButtonBase::OnDestroyed() { m_holdCts.Cancel(); }

}  // namespace game::ui

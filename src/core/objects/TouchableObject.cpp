#include "core/objects/TouchableObject.h"

#include "engine/core/Game.h"

namespace game::objects {

static bool s_touchingEnabled = false;

STATIC_RESET(StopTouching) { s_touchingEnabled = false; }

bool TouchableObject::TouchingEnabled() { return s_touchingEnabled; }

void TouchableObject::SetTouchingEnabled(bool enabled) { s_touchingEnabled = enabled; }

void TouchableObject::OnAwake() { m_originalPosition = Owner()->Position(); }

void TouchableObject::OnPointerDown(Pointer&) {
    if (s_touchingEnabled) OnTouchStarted();
    m_isTouching = true;
}

void TouchableObject::OnPointerUp(Pointer&) {
    if (std::exchange(m_isTouching, false) && s_touchingEnabled) OnTouchEnded(true);
}

// A finger that rests has not slid off: the piece fell away below it, and is still meant.
static bool HasFallenAway(const Pointer& pointer) {
    constexpr float RESTS = 24;  // In pixels of a screen with a width of 1080.
    bool isCovered = pointer.hit && pointer.hit->HasRect();
    return !isCovered && Distance(pointer.position, pointer.pressPosition) < RESTS * Screen::Size().x / 1080;
}

void TouchableObject::OnPointerExit(Pointer& pointer) {  // It is also called after each release.
    if (m_isTouching && HasFallenAway(pointer)) return;
    if (s_touchingEnabled) OnTouchEnded(false);
    m_isTouching = false;
}

void TouchableObject::OnTouch() {
    OnTouchStarted();
    OnTouchEnded(true);
}

void TouchableObject::ResetPosition() { Owner()->SetPosition(m_originalPosition); }

COMPONENT(TouchableObject);

}  // namespace game::objects

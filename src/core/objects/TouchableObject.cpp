#include "core/objects/TouchableObject.h"

#include "engine/core/Game.h"

namespace game::objects {

static bool s_touchingEnabled = false;
STATIC_RESET(StopTouching)
{ s_touchingEnabled = false; }
bool TouchableObject::TouchingEnabled() { return s_touchingEnabled; }
void TouchableObject::SetTouchingEnabled(bool enabled) { s_touchingEnabled = enabled; }

void TouchableObject::OnAwake() { m_originalPosition = Owner()->Position(); }
void TouchableObject::OnPointerDown(Pointer&) {
    if (s_touchingEnabled) OnTouchStarted();
    m_isTouching = true;
}
void TouchableObject::OnPointerUp(Pointer&) {
    if (m_isTouching && s_touchingEnabled) OnTouchEnded(true);
}
void TouchableObject::OnPointerExit(Pointer&) {  // also after each release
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

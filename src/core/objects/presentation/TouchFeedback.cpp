/*
 * Shrinks the visuals on a press and lets them grow back on release, driven by the signals of the
 * TouchableObject found in OnAwake. m_isPressed pairs the two calls, while Refuse shakes the
 * visuals without touching that state.
 */
#include "core/objects/presentation/TouchFeedback.h"

#include "core/objects/TouchableObject.h"
#include "engine/core/Game.h"
#include "engine/tween/Tween.h"

namespace game::objects {

void TouchFeedback::Describe(Fields& f) { f("m_visuals", m_visuals); }

void TouchFeedback::OnAwake() {
    auto touchable = Find<TouchableObject>();
    if (!touchable) return;
    touchable->OnTouchStarted.Add(this, &TouchFeedback::Press);
    touchable->OnTouchEnded.Add(this, &TouchFeedback::Release);
}

void TouchFeedback::OnEnabled() {  // Its last life may have ended under the finger.
    m_isPressed = false;
    m_visuals->SetLocalPosition({});
    m_visuals->SetLocalScale(1);
}

void TouchFeedback::Press() {
    m_isPressed = true;
    // Running tweens would overwrite the values set here, and a shake cut off halfway would leave
    // the visuals shifted, hence the reset of the place.
    Tween::KillAll(m_visuals);
    m_visuals->SetLocalPosition({});
    m_visuals->SetLocalScale(0.93f);  // It shows in this frame.
    ScaleTo(m_visuals, 0.84f, 0.07f);
}

void TouchFeedback::Release(bool) {
    if (!std::exchange(m_isPressed, false)) return;  // Some touches end with two calls.
    Tween::KillAll(m_visuals);
    ScaleTo(m_visuals, 1, 0.3f)->SetEase(Ease::OutBack);
}

void TouchFeedback::Refuse() { PunchPosition(m_visuals, {0.05f, 0}, 0.35f, 4); }

COMPONENT(TouchFeedback);

}  // namespace game::objects

/*
 * Moves a cursor with the gamepad and passes its moves and presses to Input under one touch id.
 * Each frame the stick gives a step in pixels and SetPosition keeps the result on the screen. Only
 * then is a change of the button reported, so a press lands at the new position.
 */
#include "engine/ui/VirtualMouse.h"

#include "engine/core/Game.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Canvas.h"

namespace game {

Vec2 VirtualMouse::StickValue() const {
    constexpr float DEAD_ZONE = 0.2f;
    if (!stickEnabled) return {};
    auto& pad = Gamepad::Controls();
    if (IsDpadActive()) return pad.dpad.Normalized();
    // Past the dead zone the speed starts from 0: a length of 0.6 gives (0.6 - 0.2) / 0.8 = 0.5.
    return pad.stick.Normalized() * Clamp01((pad.stick.Length() - DEAD_ZONE) / (1 - DEAD_ZONE));
}

bool VirtualMouse::IsDpadActive() const { return stickEnabled && Gamepad::Controls().dpad != Vec2(); }

void VirtualMouse::SetPosition(Vec2 position) {
    m_position = {Clamp(position.x, 0.0f, Screen::Size().x), Clamp(position.y, 0.0f, Screen::Size().y)};
    if (auto canvas = cursor ? Canvas::RootOf(*cursor->Owner()) : nullptr)
        cursor->Owner()->SetLocalPosition(canvas->FromScreen(m_position));
}

void VirtualMouse::OnFrame() {
    Vec2 moved = StickValue() * (cursorSpeed * Time::UnscaledDelta());
    SetPosition(m_position + moved);
    if (moved != Vec2()) Input::Move(TOUCH_ID, m_position);

    bool held = buttonEnabled && Gamepad::Controls().button;
    if (std::exchange(m_held, held) == held) return;
    if (held)
        Input::Press(TOUCH_ID, m_position);
    else
        Input::Release(TOUCH_ID);
}

void VirtualMouse::OnDisabled() {
    // A held touch is ended here, since OnFrame no longer runs to report its release.
    if (std::exchange(m_held, false)) Input::Cancel(TOUCH_ID);
}

COMPONENT(VirtualMouse);

}  // namespace game

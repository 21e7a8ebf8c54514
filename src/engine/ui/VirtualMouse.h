// A pointer that the gamepad moves and presses. The rest of the game sees it as one more finger.
#pragma once
#include "engine/ui/Graphic.h"

namespace game {

class VirtualMouse : public Component {
public:
    static constexpr int TOUCH_ID = 100;

    void Describe(Fields& f) override { f("cursor", cursor); }

    void OnFrame() override;
    void OnDisabled() override;

    // The result is zero while the stick is switched off. The d-pad wins over the stick.
    Vec2 StickValue() const;
    bool IsDpadActive() const;

    bool IsButtonHeld() const { return m_held; }

    // The unit is a screen pixel.
    Vec2 Position() const { return m_position; }

    void SetPosition(Vec2 position);

    Ref<Graphic> cursor;
    float cursorSpeed = 400;  // The unit is pixels per second.
    bool stickEnabled = true, buttonEnabled = false;

private:
    Vec2 m_position;
    bool m_held = false;
};

}  // namespace game

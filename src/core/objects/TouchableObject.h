// TouchableObject: tells of touches on its object. They can be switched off for all: while a level is prepared, and
// where a tutorial lets only one thing be tapped.
#pragma once
#include "engine/ui/Pointer.h"

namespace game::objects {

class TouchableObject : public Component, public IPointerDown, public IPointerUp, public IPointerExit {
public:
    void OnAwake() override;
    void OnPointerDown(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;
    void OnPointerExit(Pointer& pointer) override;
    void OnTouch();        // Acts like a tap, even if touching is off.
    void ResetPosition();  // It returns to where it was made.

    static bool TouchingEnabled();
    static void SetTouchingEnabled(bool enabled);

    Actions<> OnTouchStarted;
    Actions<bool> OnTouchEnded;  // The value is true if the finger was still on the object.

private:
    Vec2 m_originalPosition;
    bool m_isTouching = false;
};

}  // namespace game::objects

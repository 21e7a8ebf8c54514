// ButtonSound: makes a control click when it is tapped. The kit's buttons have one.
//   "ButtonSound": { "m_isBack": true }
// The click gives way to the sound of a popup that opens or closes in the same frame.
#pragma once
#include "engine/ui/Pointer.h"

namespace game::sound {

class ButtonSound : public Component, public IPointerDown, public IPointerClick {
public:
    void Describe(Fields& f) override;
    void OnPointerDown(Pointer&) override;
    void OnPointerClick(Pointer&) override;

private:
    bool m_isBack = false;
    bool m_wasInteractable = false;  // This is noted at the press, because the click itself often disables the control.
};

}  // namespace game::sound

#include "engine/ui/Button.h"

#include "engine/core/Game.h"

namespace game {

void Button::Describe(Fields& f) {
    Control::Describe(f);
    f("onClick", m_onClick);
}

void Button::OnPointerClick(Pointer&) { Click(); }

void Button::Click() {
    if (IsActiveAndEnabled() && IsInteractable()) m_onClick();
}

COMPONENT(Button);

}  // namespace game

#include "core/boosters/powerups/PowerUpTapArea.h"

#include "core/boosters/powerups/PowerUpButton.h"
#include "engine/core/Game.h"
#include "engine/ui/Graphic.h"

namespace game::boosters {

void PowerUpTapArea::Describe(Fields& f) { f("image", m_image); }

void PowerUpTapArea::SetImageEnabled(bool enabled) { m_image->SetEnabled(enabled); }

// A finger that was lifted outside the area never clicks, so only one that is still down keeps the others out.
void PowerUpTapArea::OnPointerDown(Pointer& pointer) {
    if (!ActivePowerUp || (pointer.id != m_pointerID && Pointers::Find(m_pointerID))) return;
    ActivePowerUp->SetDragging(true);
    ActivePowerUp->DragPosition = pointer.position;
    m_pointerID = pointer.id;
}

void PowerUpTapArea::OnDrag(Pointer& pointer) {
    if (Tracks(pointer)) ActivePowerUp->DragPosition = pointer.position;
}

void PowerUpTapArea::OnPointerUp(Pointer& pointer) {
    if (Tracks(pointer)) ActivePowerUp->OnPointerUp(pointer);
}

void PowerUpTapArea::OnPointerClick(Pointer& pointer) {
    auto button = ActivePowerUp;  // The click ends the aiming, which clears the field.
    if (!button || (pointer.id != SYNTHETIC_POINTER && !Tracks(pointer))) return;
    button->ForwardedEvent = true;
    button->OnPointerClick(pointer);
    ResetPointerState();
}

COMPONENT(PowerUpTapArea);

}  // namespace game::boosters

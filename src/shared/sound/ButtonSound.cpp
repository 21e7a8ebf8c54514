/*
 * A press notes whether the control could be used, and the click that follows sends the back or
 * the select signal only if it could.
 */
#include "shared/sound/ButtonSound.h"

#include "audio/radio/UIRadioSession.h"
#include "engine/core/Game.h"
#include "engine/ui/Control.h"

namespace game::sound {

using audio::RadioChannel, audio::UIRadioSession;

void ButtonSound::Describe(Fields& f) { f("m_isBack", m_isBack); }

void ButtonSound::OnPointerDown(Pointer&) {
    auto control = Find<Control>();
    // Without a Control on hand this is false, and the click stays silent.
    m_wasInteractable = control && control->IsActiveAndEnabled() && control->IsInteractable();
}

void ButtonSound::OnPointerClick(Pointer&) {
    if (!m_wasInteractable) return;
    if (m_isBack)
        RadioChannel<UIRadioSession::OnDefaultButtonBack>::Send();
    else
        RadioChannel<UIRadioSession::OnDefaultButtonSelect>::Send();
}

COMPONENT(ButtonSound);

}  // namespace game::sound

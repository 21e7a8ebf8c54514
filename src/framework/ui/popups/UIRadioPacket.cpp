/*
 * Posts UI sounds by event name: a packet sends the name from its data, or nothing if that is
 * empty, and two fixed sounds serve ordinary popups.
 */
#include "framework/ui/popups/UIRadioPacket.h"

#include "engine/core/Game.h"
#include "engine/sound/Audio.h"

namespace game::ui {

void UIRadioPacket::Send() const {
    if (!EventName.empty()) Audio::PostEvent(EventName);
}

void UIRadioPacket::SendDefaultPopupOpen() { Audio::PostEvent("ui/ui_popup_open"); }

void UIRadioPacket::SendDefaultPopupClose() { Audio::PostEvent("ui/ui_popup_close"); }

CONFIG_ASSET(UIRadioPacket);

}  // namespace game::ui

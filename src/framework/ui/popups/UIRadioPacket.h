// UIRadioPacket: a sound of the UI that designers choose for a popup or a control.
//   content/ui/sounds/ShopOpen.json:   { "asset": "UIRadioPacket", "EventName": "ui/ui_shop_open" }
#pragma once
#include "engine/scene/Assets.h"

namespace game::ui {

class UIRadioPacket : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("EventName", EventName); }

    void Send() const;
    static void SendDefaultPopupOpen();  // for popups without sounds of their own
    static void SendDefaultPopupClose();

    std::string EventName;
};

}  // namespace game::ui

// Opens a popup that a test describes: the kit's frame with further children on its panel.
#pragma once
#include "engine/scene/Assets.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::driver {

inline Ref<ui::Popup> ShowTestPopup(const std::string& children) {
    auto json = Json::Parse(R"({ "name": "TestPopup", "use": "ui/kit/PopupFrame", "Popup": {},
                                 "children": [ { "name": "Panel", "children": [ )" +
                            children + " ] } ] }");
    return ui::PopupHost::Show(Assets::Template("TestPopup", json)->Find<ui::Popup>());
}

inline const std::string COVER_OVER_CLOSE =
    R"({ "name": "Cover", "rect": { "to": "topRight", "at": [ 90, 90 ], "size": [ 300, 300 ] },
         "Image": { "color": "#00000000" } })";

}  // namespace game::driver

// ChargedBoosterTutorialPopup: explains the charged boosters to a player who has none.
#pragma once
#include "framework/ui/popups/Popup.h"

namespace game::hud {

class ChargedBoosterTutorialPopup : public ui::Popup {};

}  // namespace game::hud

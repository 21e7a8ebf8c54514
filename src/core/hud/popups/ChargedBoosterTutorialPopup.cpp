#include "core/hud/popups/ChargedBoosterTutorialPopup.h"

#include "engine/core/Game.h"

namespace game::hud {

COMPONENT(ChargedBoosterTutorialPopup);

}  // namespace game::hud

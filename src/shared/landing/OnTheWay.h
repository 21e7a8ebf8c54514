// Tells whether the player is on the way from one level to the next: a level was won and is not left yet, or the home
// screen is showing what there is. Whatever can wait then does so.
#pragma once
#include "engine/core/Container.h"

namespace game::landing {

bool IsOnTheWay(Container& services);

}  // namespace game::landing

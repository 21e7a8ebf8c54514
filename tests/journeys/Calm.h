// Without this, lessons, questions and offers wait until the player has won some levels without meeting a popup.
#pragma once
#include "driver/Driver.h"
#include "meta/landing/LandingScreenManagementConfig.h"

namespace game {

// A new login forgets it.
inline void ShowPopupsWithoutPause(driver::Driver& game) {
    game.Service<landing::LandingScreenManagementConfig>()->Data().CalmLevels = 0;
}

}  // namespace game

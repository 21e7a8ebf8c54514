// Gives up a running level through the pause, which opens the warnings of what that costs.
#pragma once
#include "driver/Driver.h"

namespace game {

inline void LeaveLevel(driver::Driver& game) {
    for (int i = 0; i < 3; ++i) game.MakeMove(driver::Bot::Aim::Lose);  // A shorter attempt does not count.
    game.Tap("Pause");
    game.Tap("PausePopup/Leave");
    game.WaitForPopup("ExitLevelPopup");
    game.Wait(1);
}

}  // namespace game

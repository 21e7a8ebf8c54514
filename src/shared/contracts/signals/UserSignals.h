// The signal about a change of the player on this device.
#pragma once

namespace game::contracts {

// A login has put another player's preferences in place, without a reset of the services. A service that keeps the
// player's data in memory must read it again. It is not sent when a player without an account gets one.
struct UserSwitchedEvent {
    static constexpr bool GUARDED = true;
};

}  // namespace game::contracts

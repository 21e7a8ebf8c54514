// What tests and recorded runs can ask of the simulated clock that Time::UseGivenClock starts.
#pragma once

namespace game {

class GivenClock {
public:
    static bool IsOn();
    // Sets the device's clock forward or back, as a user would. To let time pass instead, run one long frame.
    static void Jump(double seconds);
};

}  // namespace game

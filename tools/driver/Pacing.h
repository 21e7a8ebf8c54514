// Frames on the given clock run much faster than real time, so a frame that waits for another process must sleep.
#pragma once
#include <algorithm>
#include <cmath>
#include <thread>

namespace game::driver {

// The first frame takes its real time and later ones take longer, so that a time-out of three seconds in the game
// leaves a busy machine almost twenty.
inline void SleepForOtherProcess(int framesWaited) {
    constexpr double FIRST_SLEEP = 0.02, GROWTH = 1.02, LONGEST_SLEEP = 0.3;  // The sleeps are in seconds.
    double seconds = std::min(FIRST_SLEEP * std::pow(GROWTH, framesWaited), LONGEST_SLEEP);
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

}  // namespace game::driver

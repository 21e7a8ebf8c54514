/*
 * Blocks the thread that runs OnFrame, for a time drawn anew at each call.
 */
#include "framework/data/ThreadSleeper.h"

#include <chrono>
#include <thread>

#include "engine/core/Game.h"

namespace game::data {

void ThreadSleeper::SetSleepTimeout(int sleepMs, float variation) {
    sleepTimeMs = sleepMs;
    variationPercentage = variation;
}

void ThreadSleeper::Sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

void ThreadSleeper::OnFrame() {
    float variation = Random::Shared().Range(-variationPercentage, variationPercentage);
    // With 200 ms and a variation of 0.1, the pause lies between about 180 and 220 ms.
    Sleep(ToInt(static_cast<float>(sleepTimeMs) * (1 + variation)));
}

COMPONENT(ThreadSleeper);

}  // namespace game::data

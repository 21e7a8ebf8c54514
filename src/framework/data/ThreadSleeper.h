// ThreadSleeper: makes every frame late, to try the game as a slow device shows it.
#pragma once
#include "engine/scene/Component.h"

namespace game::data {

class ThreadSleeper : public Component {
public:
    void Describe(Fields& f) override { f("sleepTimeMs", sleepTimeMs)("variationPercentage", variationPercentage); }

    void OnFrame() override;
    void SetSleepTimeout(int sleepMs, float variation);
    static void Sleep(int milliseconds);  // Stops the calling thread.

private:
    int sleepTimeMs = 200;
    float variationPercentage = 0;  // 0.1: up to a tenth more or less
};

}  // namespace game::data

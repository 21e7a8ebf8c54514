// Random numbers. Integers exclude their upper end, floats include both.
#pragma once
#include "engine/core/Math.h"

namespace game {

class Random {
public:
    explicit Random(uint64_t seed) { Seed(seed); }

    static Random& Shared();  // The game's generator. It is seeded anew at each start unless a run is replayed.

    void Seed(uint64_t seed);
    uint64_t Next();
    int Range(int from, int to);  // Returns from if the range is empty.
    float Range(float from, float to);

    float Unit() { return Range(0.0f, 1.0f); }

    bool Chance(float probability) { return Unit() < probability; }

    Vec2 InUnitCircle();

    template <class T> void Shuffle(std::vector<T>& items) {
        for (std::size_t i = items.size(); i > 1; --i)
            std::swap(items[i - 1], items[static_cast<std::size_t>(Range(0, static_cast<int>(i)))]);
    }

private:
    uint64_t m_state[2];
};

}  // namespace game

/*
 * Implements a generator whose whole state is two 64-bit words. Seed fills them, Next advances
 * them and the other draws build on Next, so equal seeds and equal calls repeat a sequence.
 */
#include "engine/core/Random.h"

#include <bit>
#include <random>

namespace game {

Random& Random::Shared() {
    static Random shared(std::random_device{}() | static_cast<uint64_t>(std::random_device{}()) << 32);
    return shared;
}

void Random::Seed(uint64_t seed) {
    for (auto& s : m_state) {  // The splitmix64 algorithm spreads small seeds.
        seed += 0x9E3779B97F4A7C15;
        uint64_t z = (seed ^ seed >> 30) * 0xBF58476D1CE4E5B9;
        z = (z ^ z >> 27) * 0x94D049BB133111EB;
        s = z ^ z >> 31;
    }
}

uint64_t Random::Next() {  // This is the xoroshiro128+ algorithm.
    uint64_t a = m_state[0], b = m_state[1], result = a + b;
    b ^= a;
    m_state[0] = std::rotl(a, 24) ^ b ^ b << 16;
    m_state[1] = std::rotl(b, 37);
    return result;
}

int Random::Range(int from, int to) {
    if (to <= from) return from;
    auto span = static_cast<uint64_t>(static_cast<int64_t>(to) - from);
    // Scales 32 random bits to 0..span-1 without a division: for 10 to 14, a draw of 0x80000000
    // gives 2, hence 12.
    return static_cast<int>(from + static_cast<int64_t>((Next() >> 32) * span >> 32));
}

float Random::Range(float from, float to) {
    // 24 bits fit a float exactly, and dividing by the largest draw makes 1 reachable.
    constexpr float MOST = (1 << 24) - 1;
    return from + (to - from) * (static_cast<float>(Next() >> 40) / MOST);
}

Vec2 Random::InUnitCircle() {
    // Without the root, points would crowd towards the centre.
    float angle = Range(0.0f, 360.0f), radius = std::sqrt(Unit());
    return Vec2(radius, 0).Turned(angle);
}

}  // namespace game

/*
 * Steps a 64-bit state by three shifts and derives each number from the state after the step. The
 * limited forms take a remainder of the plain ones, so each draw depends on how many steps came
 * before it.
 */
#include "framework/data/GameRandom.h"

#include "engine/core/Log.h"

namespace game::data {

GameRandom::GameRandom(int64_t seed) : m_state(seed) {
    if (seed == 0) throw ArgumentError("Seed cannot be zero.");
}

void GameRandom::Advance() {
    m_state ^= m_state >> 12;  // This copies the sign of a negative number, as the known sequences do.
    m_state ^= static_cast<int64_t>(static_cast<uint64_t>(m_state) << 25);
    m_state ^= m_state >> 27;
}

int64_t GameRandom::NextLong() {
    Advance();
    // Negating as unsigned can't overflow, and the mask clears the sign: a state of 1 gives
    // INT64_MAX.
    return static_cast<int64_t>((0 - static_cast<uint64_t>(m_state)) & INT64_MAX);
}

int GameRandom::NextInt() { return static_cast<int>(NextLong() & INT32_MAX); }

int64_t GameRandom::NextLong(int64_t max) {
    if (max < 0) throw ArgumentError("Limit cannot be negative.");
    return max == 0 ? 0 : NextLong() % max;
}

int GameRandom::NextInt(int max) {
    if (max < 0) throw ArgumentError("Limit cannot be negative.");
    return max == 0 ? 0 : NextInt() % max;
}

}  // namespace game::data

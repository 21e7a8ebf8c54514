// A random sequence that is the same on every device for the same seed: what players of one event must share.
//   GameRandom random(seed);   int card = random.NextInt(cards);
// Everything else draws from Random.
#pragma once
#include <cstdint>

namespace game::data {

class GameRandom final {
public:
    explicit GameRandom(int64_t seed);  // With 0, the sequence would never change.
    void Advance();
    int NextInt();         // 0 to 2147483647
    int NextInt(int max);  // The result is below max. For 0, it is 0 and takes no step.
    int64_t NextLong();    // 0 to 9223372036854775807
    int64_t NextLong(int64_t max);

private:
    int64_t m_state;
};

}  // namespace game::data

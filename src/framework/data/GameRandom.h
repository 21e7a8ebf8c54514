// A random sequence that is the same on every device for the same seed: what players of one event must share.
//   GameRandom random(seed);   int card = random.NextInt(cards);
// Everything else draws from Random.
#pragma once
#include <cstdint>

namespace game::data {

class GameRandom final {
public:
    explicit GameRandom(int64_t seed);  // not 0, from where the sequence never gets away
    void Advance();
    int NextInt();         // 0 to 2147483647
    int NextInt(int max);  // below max; 0 for 0, which takes no step
    int64_t NextLong();    // 0 to 9223372036854775807
    int64_t NextLong(int64_t max);

private:
    int64_t m_state;
};

}  // namespace game::data

// A seeded sequence whose numbers are the same on every device and must never change: levels and grids of running
// events are made of them. The seed is usually a text, such as the event's id with the round.
//   SeededRandom random(event.id + round);   int column = random.Next(0, columns);
#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace game::data {

class SeededRandom final {
public:
    explicit SeededRandom(int32_t seed);

    explicit SeededRandom(std::string_view text) : SeededRandom(HashOf(text)) {}

    double NextFraction();             // From 0 to below 1.
    int Next(int count);               // Below count. It is 0 for a count of 0 or 1.
    int Next(int first, int pastEnd);  // Below pastEnd. Each call takes one number of the sequence.

    static int32_t HashOf(std::string_view text);  // Of the UTF-16 form, up to its first zero.

private:
    std::array<int32_t, 55> m_table;
    std::size_t m_next = 0, m_lagging = 21;
};

}  // namespace game::data

/*
 * Expands a seed into a table of 55 numbers and draws from it by subtracting one entry from
 * another. Each draw overwrites an entry and moves both positions on. The constants and the order
 * of steps determine the sequence, so a change to them alters the results of existing seeds.
 */
#include "framework/data/SeededRandom.h"

#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace game::data {

constexpr int32_t LARGEST = INT32_MAX;

static int32_t Difference(int32_t a, int32_t b) {
    // Unsigned subtraction wraps, where signed overflow would be undefined. A negative result is
    // lifted by LARGEST: 3 - 5 gives 2147483645.
    auto difference = static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
    return difference < 0 ? difference + LARGEST : difference;
}

// Knuth's subtractive method.
SeededRandom::SeededRandom(int32_t seed) {
    constexpr int32_t START = 161803398;
    constexpr std::size_t SIZE = 55;
    // INT32_MIN has no positive counterpart in 32 bits, so std::abs cannot take it.
    int32_t previous = START - (seed == INT32_MIN ? LARGEST : std::abs(seed)), current = 1;
    m_table[SIZE - 1] = previous;
    for (std::size_t i = 1; i < SIZE; ++i) {
        // The slots run 20, 41, 7 and so on. As 21 and 55 share no factor, each slot but the last
        // is filled once.
        auto& entry = m_table[21 * i % SIZE - 1];
        entry = current;
        current = Difference(previous, current);
        previous = entry;
    }
    for (int pass = 0; pass < 4; ++pass)
        for (std::size_t i = 0; i < SIZE; ++i) m_table[i] = Difference(m_table[i], m_table[(i + 31) % SIZE]);
}

double SeededRandom::NextFraction() {
    auto& entry = m_table[m_next];
    entry = Difference(entry, m_table[m_lagging]);
    // LARGEST would yield 1, which must stay out of the range.
    if (entry == LARGEST) --entry;
    m_next = (m_next + 1) % m_table.size();
    m_lagging = (m_lagging + 1) % m_table.size();
    return entry * (1.0 / LARGEST);
}

int SeededRandom::Next(int count) { return Next(0, count); }

int SeededRandom::Next(int first, int pastEnd) {
    if (pastEnd < first) throw ArgumentError("The end of the range lies before its start.");
    return static_cast<int>(first + NextFraction() * (static_cast<double>(pastEnd) - first));
}

int32_t SeededRandom::HashOf(std::string_view text) {
    uint32_t halves[] = {5381, 5381};
    std::size_t unit = 0;
    auto add = [&](char32_t value) {
        auto& half = halves[unit++ % 2];
        half = half * 33 ^ value;
    };
    for (std::size_t at = 0; at < text.size() && text[at] != '\0';) {
        char32_t c = NextCodePoint(text, at);
        // Splits it into a surrogate pair: U+1F388 adds 0xD83C, then 0xDF88.
        if (c > 0xFFFF) add(0xD7C0 + (c >> 10));
        add(c > 0xFFFF ? 0xDC00 | (c & 0x3FF) : c);
    }
    return static_cast<int32_t>(halves[0] + halves[1] * 1566083941);
}

}  // namespace game::data

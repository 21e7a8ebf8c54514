// BooleanPacker keeps up to 32 flags in one word, such as the extra data of a level record.
#pragma once
#include <cstdint>

namespace game::mechanics {

class BooleanPacker {
public:
    static constexpr uint32_t Bits = 8, MaxBits = sizeof(uint32_t) * Bits;

    // These two throw an ArgumentError for a position beyond the word.
    static void AddBoolean(uint32_t& data, bool value, uint32_t position);
    static bool GetBoolean(uint32_t data, uint32_t position);
    // The position is taken modulo MaxBits.
    static void SetBoolean(uint32_t& data, bool value, int position);
};

}  // namespace game::mechanics

#include "core/mechanics/BooleanPacker.h"

#include "engine/core/Game.h"

namespace game::mechanics {

static uint32_t MaskOf(uint32_t position) {
    if (position >= BooleanPacker::MaxBits) throw ArgumentError("Position is not in range!");
    return uint32_t{1} << position;
}

void BooleanPacker::AddBoolean(uint32_t& data, bool value, uint32_t position) {
    data = value ? data | MaskOf(position) : data & ~MaskOf(position);
}

bool BooleanPacker::GetBoolean(uint32_t data, uint32_t position) { return (data & MaskOf(position)) != 0; }

void BooleanPacker::SetBoolean(uint32_t& data, bool value, int position) {
    AddBoolean(data, value, static_cast<uint32_t>(position) % MaxBits);
}

}  // namespace game::mechanics

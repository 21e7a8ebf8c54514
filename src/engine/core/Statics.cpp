#include "engine/core/Statics.h"

#include <vector>

namespace game {
static std::vector<void (*)()>& Resets() {
    static std::vector<void (*)()> all;
    return all;
}

StaticReset::StaticReset(void (*reset)()) { Resets().push_back(reset); }

void StaticReset::RunAll() {
    for (auto reset : Resets()) reset();
}
}  // namespace game

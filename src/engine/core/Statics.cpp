#include "engine/core/Statics.h"

#include <map>

#include "engine/core/Ref.h"

namespace game {

static std::multimap<int, void (*)()>& Resets() {
    static std::multimap<int, void (*)()> all;
    return all;
}

StaticReset::StaticReset(void (*reset)(), int order) { Resets().insert({order, reset}); }

void StaticReset::RunAll() {
    for (auto& [order, reset] : Resets()) reset();
    while (SweepDestroyed()) {}  // No destructor of the old game may run during the next one.
}

}  // namespace game

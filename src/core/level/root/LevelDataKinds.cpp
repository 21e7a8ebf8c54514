#include "core/level/root/LevelDataKinds.h"

#include "engine/core/Game.h"

namespace game::level {

static std::vector<LevelDataKind>& Kinds() {
    static std::vector<LevelDataKind> kinds;
    return kinds;
}

bool LevelDataKind::Register(const LevelDataKind& kind) {
    Kinds().push_back(kind);
    return true;
}

std::vector<const LevelDataKind*> LevelDataKind::In(Pass pass) {
    auto place = [pass](const LevelDataKind& kind) {
        return pass == Pass::Connect ? kind.connect : pass == Pass::Records ? kind.records : kind.loaded;
    };
    std::vector<const LevelDataKind*> kinds;
    for (auto& kind : Kinds())
        if (place(kind) != NOT_IN_PASS) kinds.push_back(&kind);
    std::sort(kinds.begin(), kinds.end(), [&](auto* a, auto* b) { return place(*a) < place(*b); });
    return kinds;
}

}  // namespace game::level

/*
 * Reads the player's tag and membership from OwnTeam, which may be null.
 */
#include "shared/bases/TeamManagerBase.h"

#include "engine/core/Game.h"

namespace game::bases {

std::string TeamManagerBase::OwnTag() {
    auto player = OwnTeam ? OwnTeam->LocalPlayer() : nullptr;
    return player ? player->playerTag : "";
}

bool TeamManagerBase::HasTeam() {
    // With 3 members, only the indexes 0 to 2 count.
    return OwnTeam && !OwnTeam->tag.empty() && OwnTeam->playerIndex >= 0 &&
           OwnTeam->playerIndex < static_cast<int>(OwnTeam->members.size());
}

}  // namespace game::bases

// The lives that wait for a player.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

struct LifeSender {
    std::string tag, name;
    int avatar = 0;
};

// The player sees the life from that time on, which may lie ahead, or as soon as the inbox has room for it.
void SendLife(Call& call, const Player& to, const LifeSender& from, int64_t arrivesAt);

}  // namespace game::backend

// The lives that wait for a player.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

struct LifeSender {
    std::string tag, name;
    int avatar = 0;
};

// The player sees the life from that time on, which may lie ahead. It is lost if the inbox is full then.
void SendLife(Call& call, const Player& to, const LifeSender& from, int64_t arrivesAt);

}  // namespace game::backend

// Registers players and renews their access tokens.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

// Signs a device in as this player: the answer holds a refresh token and an access token.
Json StartSession(Call& call, const Player& player);

// Writes the user id in each linked network, and whether the player has signed out of all of them.
void WriteNetworks(Call& call, const Player& player, Json& answer);

void UnlinkUser(Call& call, const std::string& network, const std::string& userId);  // The id must be verified.

}  // namespace game::backend

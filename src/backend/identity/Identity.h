// Registers players and renews their access tokens.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

// Signs a device in as this player: the answer holds a refresh token and an access token.
Json StartSession(Call& call, const Player& player);

// Maps each linked network to the user id there, and tells whether all that lead to the player were signed out.
void WriteNetworks(Call& call, const Player& player, Json& answer);

void UnlinkUser(Call& call, const std::string& network, const std::string& userId);  // The id must be verified.

}  // namespace game::backend

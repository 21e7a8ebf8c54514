// The store that sells the shop's products.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

// The player's game is getting the present shop. Purchases pay what that says, until the game gets another one.
void NoteShownShop(Call& call);

}  // namespace game::backend

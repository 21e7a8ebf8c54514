// The store that sells the shop's products.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

// The player's game is getting the present shop. Products pay what that says, until the game gets another one.
void NoteShownShop(Call& call);

// What is in a product, as the player's game shows it. Only a newer product is looked up in the present shop.
std::vector<Item> ShownItems(Call& call, const std::string& productId, bool isFree);

}  // namespace game::backend

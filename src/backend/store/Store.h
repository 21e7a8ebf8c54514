// The store that sells the shop's products.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

bool IsPurchase(const Bundle& bundle);  // And not a later share of one, such as a day of an offer.

// The player's game is getting the configuration of this signature, with the present shop. Products pay what that says,
// until the game gets another one.
void NoteShownShop(Call& call, const std::string& configuration);

// What is in a product, as the game shows it that has this configuration. Without one, it is the last that any of the
// player's devices got. Only a newer product is looked up in the present shop.
std::vector<Item> ShownItems(Call& call, const std::string& productId, bool isFree, const std::string& configuration);

}  // namespace game::backend

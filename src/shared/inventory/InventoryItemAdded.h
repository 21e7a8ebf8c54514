// The signal of an item that was added to the inventory. Unlike the list's own event, it outlives a reload of the list.
#pragma once
#include <string>

namespace game::inventory {

struct InventoryItemAdded {
    std::string ItemId;
};

}  // namespace game::inventory

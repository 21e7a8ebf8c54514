// Adds up items, for those who show or pay several rewards as one.
#pragma once
#include <algorithm>

#include "foundation/records/Items.h"

namespace game::records {

// An item that the sum holds already grows in its place.
inline void AddItems(std::vector<InventoryItemStacked>& sum, const std::vector<InventoryItemStacked>& added) {
    for (auto& item : added) {
        auto same = std::ranges::find_if(sum, [&](auto& known) { return known.Is(item.ItemType(), item.itemID); });
        if (same == sum.end())
            sum.push_back(item);
        else
            same->count += item.count;
    }
}

}  // namespace game::records

// What an item is, and what players and analytics call it.
#pragma once
#include "foundation/records/Items.h"

namespace game::inventory {

class InventoryHelper {
public:
    using Item = records::InventoryItemStacked;

    // The amount as a reward shows it. Of timed items and unlimited lives it is in minutes: "1h30m".
    static std::string GetItemCountText(records::ItemType itemType, const std::string& itemId, int amount);
    static std::string GetItemCountText(const Item& item);
    static std::string GetItemCountText(const records::IRewardItem& item);

    static std::string GetItemAnalyticName(records::ItemType type, const std::string& itemID);
    static std::string GetItemAnalyticName(const Item& claimedRewardItem);
    static std::string GetItemCategoryName(records::ItemType itemType, const std::string& itemID);
};

// Puts rewards into the order in which they are shown; those without a place in it come last:
//   std::stable_sort(items.begin(), items.end(), InventoryItemPriority());
class InventoryItemPriority {
public:
    bool operator()(const records::InventoryItemStacked& x, const records::InventoryItemStacked& y) const;
};

}  // namespace game::inventory

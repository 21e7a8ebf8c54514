/*
 * Turns the type and id of an item into a text for players, names for analytics and a rank for
 * sorting. The analytics names come from the item's ItemRow where it fills them in, and otherwise
 * from rules by type. Overloads that take a whole item unpack it and call those that take type and
 * id. Nothing here keeps state.
 */
#include "shared/inventory/InventoryHelper.h"

#include "engine/core/Game.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/inventory/ItemRow.h"

namespace game::inventory {

using records::InventoryStrings;
using records::ItemType;
using ui::Localizer;

// --- for players

static std::string TimeText(int minutes) {
    std::string text;
    int hours = minutes / 60, rest = minutes % 60;
    if (hours > 0) text += Localizer::Localize("GENERIC/hours", {{"hours", std::to_string(hours)}});
    // Minutes are dropped from ten hours on: 90 gives one hour and 30 minutes, 630 only ten hours.
    // An amount of 0 gives an empty text.
    if (hours <= 9 && rest > 0) text += Localizer::Localize("GENERIC/minutes", {{"minutes", std::to_string(rest)}});
    return text;
}

std::string InventoryHelper::GetItemCountText(ItemType itemType, const std::string& itemId, int amount) {
    if (itemType == ItemType::Timed) return TimeText(amount);
    if (itemType == ItemType::Progress && itemId == InventoryStrings::UnlimitedLives) return TimeText(amount);
    // For an avatar neither id nor amount is shown.
    if (itemType == ItemType::Avatar) return Localizer::Localize("QVMR_POPUPS/newAvatar");
    return (itemType == ItemType::Envelope ? "x" : "") + std::to_string(amount);
}

std::string InventoryHelper::GetItemCountText(const Item& item) {
    return GetItemCountText(GetItemType(item), item.itemID, item.count);
}

std::string InventoryHelper::GetItemCountText(const records::IRewardItem& item) {
    return GetItemCountText(item.ItemType(), item.ItemID(), item.Amount());
}

// --- for analytics, where an item may have another name than here

std::string InventoryHelper::GetItemAnalyticName(ItemType type, const std::string& itemID) {
    if (auto* row = ItemRow::Find(ToString(type), itemID); row && !row->analytics.empty()) return row->analytics;
    // Boosters and power-ups without a name in their row give an empty text rather than their raw
    // id.
    if (type == ItemType::PowerUp || type == ItemType::PreLevelBooster) return "";
    return type == ItemType::Currency ? ToLower(itemID) : itemID;
}

std::string InventoryHelper::GetItemAnalyticName(const Item& claimedRewardItem) {
    return GetItemAnalyticName(GetItemType(claimedRewardItem), claimedRewardItem.itemID);
}

std::string InventoryHelper::GetItemCategoryName(ItemType itemType, const std::string& itemID) {
    if (auto* row = ItemRow::Find(ToString(itemType), itemID); row && !row->category.empty()) return row->category;
    switch (itemType) {
        case ItemType::PowerUp: return "powerup";
        case ItemType::PreLevelBooster: return "pre_level_booster";
        case ItemType::Orb: return "orb";
        case ItemType::Progress:
        // These types have no category of their own, so only a row can supply one.
        case ItemType::Timed: return "";
        default: return ToString(itemType);
    }
}

// --- order

bool InventoryItemPriority::operator()(const records::InventoryItemStacked& x,
                                       const records::InventoryItemStacked& y) const {
    // Items of equal rank count as equivalent, so only a stable sort keeps their order.
    return ItemRow::RankOf(x.itemID) < ItemRow::RankOf(y.itemID);
}

}  // namespace game::inventory

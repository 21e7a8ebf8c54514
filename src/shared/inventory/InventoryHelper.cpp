#include "shared/inventory/InventoryHelper.h"

#include "engine/core/Game.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::inventory {

using records::InventoryStrings;
using records::ItemType;
using ui::Localizer;

ItemType InventoryHelper::GetItemType(const Item& item) {
    ItemType type;
    if (TryParseEnum(item.ItemType(), type)) return type;
    LogError("Failed to parse '" + item.ItemType() + "' to enum 'ItemType'");
    return ItemType::Currency;
}

// --- for players

static std::string TimeText(int minutes) {
    std::string text;
    int hours = minutes / 60, rest = minutes % 60;
    if (hours > 0) text += Localizer::Localize("GENERIC/hours", {{"hours", std::to_string(hours)}});
    if (hours <= 9 && rest > 0) text += Localizer::Localize("GENERIC/minutes", {{"minutes", std::to_string(rest)}});
    return text;
}

std::string InventoryHelper::GetItemCountText(ItemType itemType, const std::string& itemId, int amount) {
    if (itemType == ItemType::Timed) return TimeText(amount);
    if (itemType == ItemType::Progress && itemId == InventoryStrings::UnlimitedLives) return TimeText(amount);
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

namespace {
struct Names {
    ItemType type;
    std::string_view itemID, name, category;
};

constexpr Names NAMES[] = {
    {ItemType::PowerUp, "CherryBomb", "powerup_1", "powerup"},
    {ItemType::PowerUp, "Hammer", "powerup_2", "powerup"},
    {ItemType::PowerUp, "Shuffle", "powerup_3", "powerup"},
    {ItemType::PowerUp, "", "", "powerup"},  // any other
    {ItemType::PreLevelBooster, "Booster1", "pre_level_booster_1", "pre_level_booster"},
    {ItemType::PreLevelBooster, "Booster2", "pre_level_booster_2", "pre_level_booster"},
    {ItemType::PreLevelBooster, "Booster3", "pre_level_booster_3", "pre_level_booster"},
    {ItemType::PreLevelBooster, "", "", "pre_level_booster"},
    {ItemType::Progress, "LifeReward", "life", "life"},
    {ItemType::Progress, "UnlimitedLives", "UnlimitedLives", "unlimited_lives"},
    {ItemType::Progress, "SeasonPassToken", "SeasonPassToken", "season_pass_tokens"},
    {ItemType::Progress, "NimbraPassToken", "NimbraPassToken", "nimbra_pass_tokens"},
    {ItemType::Timed, "UnlimitedBooster1", "UnlimitedBooster1", "ul_pre_booster"},
    {ItemType::Timed, "UnlimitedBooster2", "UnlimitedBooster2", "ul_pre_booster"},
    {ItemType::Timed, "UnlimitedBooster3", "UnlimitedBooster3", "ul_pre_booster"},
    {ItemType::Timed, "UnlimitedLivesTimed", "UnlimitedLivesTimed", "unlimited_lives"},
    {ItemType::Timed, "SeasonPassMultiplier2x", "SeasonPassMultiplier2x", "season_pass_multiplier_2x"},
};

const Names* FindNames(ItemType type, const std::string& itemID) {
    for (auto& n : NAMES)
        if (n.type == type && (n.itemID == itemID || n.itemID.empty())) return &n;
    return nullptr;
}
}  // namespace

std::string InventoryHelper::GetItemAnalyticName(ItemType type, const std::string& itemID) {
    if (type == ItemType::Currency) return ToLower(itemID);
    auto* names = FindNames(type, itemID);
    return names ? std::string(names->name) : itemID;
}

std::string InventoryHelper::GetItemAnalyticName(const Item& claimedRewardItem) {
    return GetItemAnalyticName(GetItemType(claimedRewardItem), claimedRewardItem.itemID);
}

std::string InventoryHelper::GetItemCategoryName(ItemType itemType, const std::string& itemID) {
    if (auto* names = FindNames(itemType, itemID)) return std::string(names->category);
    if (itemType == ItemType::Progress || itemType == ItemType::Timed) return "";
    return itemType == ItemType::Orb ? "orb" : ToString(itemType);
}

// --- order

bool InventoryItemPriority::operator()(const records::InventoryItemStacked& x,
                                       const records::InventoryItemStacked& y) const {
    static constexpr std::string_view PRIORITIES[] = {"HardCoin",          "UnlimitedLives",   "Hammer",
                                                      "Shuffle",           "CherryBomb",       "Booster3",
                                                      "Booster2",          "Booster1",         "UnlimitedBooster3",
                                                      "UnlimitedBooster2", "UnlimitedBooster1"};
    auto place = [](auto& item) { return std::find(std::begin(PRIORITIES), std::end(PRIORITIES), item.itemID); };
    return place(x) < place(y);
}

}  // namespace game::inventory

/*
 * One constant table drives both directions of the conversion: forward by configuration type, and
 * backward by the pair of type and id strings. CreateItem builds on the forward lookup and takes
 * an empty id as the sign of a missing row. The directions are not exact inverses, because several
 * rows share Timed and the avatar row accepts other ids on the way back.
 */
#include "meta/economy/ItemTypeConverter.h"

#include "engine/core/Game.h"

namespace game::economy {
namespace {

using enum RewardConfigItemTypes;

struct ItemTypeConversion {
    RewardConfigItemTypes ConfigType;
    std::string_view ItemType, ItemId;
};

// The first row that matches wins.
constexpr ItemTypeConversion CONVERSIONS[] = {
    {CherryBomb, "PowerUp", "CherryBomb"},
    {HardCoin, "Currency", "HardCoin"},
    {Hammer, "PowerUp", "Hammer"},
    {UnlimitedLives, "Progress", "UnlimitedLives"},
    {Shuffle, "PowerUp", "Shuffle"},
    {PreLevelBooster1, "PreLevelBooster", "Booster1"},
    {PreLevelBooster2, "PreLevelBooster", "Booster2"},
    {PreLevelBooster3, "PreLevelBooster", "Booster3"},
    {Avatar, "Avatar", "1"},
    {Timed, "Timed", "UnlimitedBooster1"},
    {Timed, "Timed", "UnlimitedBooster2"},
    {Timed, "Timed", "UnlimitedBooster3"},
    {SeasonPassToken, "Progress", "SeasonPassToken"},
    {SeasonPassMultiplier2x, "Timed", "SeasonPassMultiplier2x"},
    {NimbraPassToken, "Progress", "NimbraPassToken"},
};

}  // namespace

void ItemTypeConverter::FromConfigType(RewardConfigItemTypes type, std::string& itemType, std::string& itemId) {
    // Timed has three rows and the first is taken, so UnlimitedBooster2 converted to Timed and
    // back becomes UnlimitedBooster1.
    auto row = std::ranges::find(CONVERSIONS, type, &ItemTypeConversion::ConfigType);
    bool found = row != std::end(CONVERSIONS);
    itemType = found ? row->ItemType : "Currency";
    itemId = found ? row->ItemId : "";
}

RewardConfigItemTypes ItemTypeConverter::ToConfigType(const std::string& itemType, const std::string& itemId) {
    if (itemId.empty()) return Remove;
    // An avatar matches by type alone: "Avatar" with id "7" gives Avatar, which FromConfigType
    // turns into id "1".
    for (auto& row : CONVERSIONS)
        if (row.ItemType == itemType && (row.ItemId == itemId || row.ConfigType == Avatar)) return row.ConfigType;
    return Remove;
}

records::InventoryItemStacked ItemTypeConverter::CreateItem(RewardConfigItemTypes type, int amount) {
    std::string itemType, itemId;
    FromConfigType(type, itemType, itemId);
    // Remove has no row, so it is logged here and still yields a "Currency" stack with an empty
    // id.
    if (itemId.empty()) LogError("ItemTypeConverter.CreateItem: no conversion found for " + ToString(type));
    return {itemType, itemId, amount};
}

}  // namespace game::economy

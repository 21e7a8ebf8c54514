// ItemTypeConverter translates between the item types of the reward configuration and the items of the inventory.
#pragma once
#include "foundation/records/Items.h"

namespace game::economy {

ENUM(RewardConfigItemTypes, Remove, HardCoin, CherryBomb, Hammer, UnlimitedLives, Timed, Shuffle, PreLevelBooster1,
     PreLevelBooster2, PreLevelBooster3, Avatar, SeasonPassToken, SeasonPassMultiplier2x, NimbraPassToken)

class ItemTypeConverter {
public:
    // A type without a conversion gives "Currency" and an empty id.
    static void FromConfigType(RewardConfigItemTypes type, std::string& itemType, std::string& itemId);
    // An item without a conversion gives Remove.
    static RewardConfigItemTypes ToConfigType(const std::string& itemType, const std::string& itemId);
    static records::InventoryItemStacked CreateItem(RewardConfigItemTypes type, int amount);
};

}  // namespace game::economy

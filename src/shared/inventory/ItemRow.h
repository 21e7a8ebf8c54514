// ItemRow: what the configuration says of an item beside its picture. The rows are those of
// config/ShopSpriteMapping.json, to which a kind of live event adds its own, so a new item is one row and a picture.
#pragma once
#include "foundation/records/Items.h"

namespace game::inventory {

struct ItemRow {
    std::string type, id;
    std::string analytics, category;  // Its name and category for analytics. Empty: those of its type.
    std::string sound;                // Played when the item reaches its place. Empty: that of its type.
    bool leavesLast = false;          // It flies out of a chest after the other items.
    std::string event;                // The type of event that it is for. Prizes show it only to those who take part.
    std::string name;                 // The key of its name, for screens that present it. Empty: it has none.
    int rank = 0;                     // Rewards are shown in this order, and those without a rank come last.

    void Describe(Fields& f);

    static const ItemRow* Find(std::string_view type, std::string_view id);  // Returns null for an unknown item.
    static int RankOf(std::string_view id);
};

}  // namespace game::inventory

/*
 * Loads the item rows from the shared configuration at the first lookup and keeps them in one
 * static list. Both lookups scan that list from the front, so the first matching row wins.
 */
#include "shared/inventory/ItemRow.h"

#include "engine/core/Game.h"
#include "engine/core/Statics.h"
#include "engine/scene/Content.h"

namespace game::inventory {

static std::vector<ItemRow> s_rows;

STATIC_RESET(ForgetItemRows) { s_rows.clear(); }

static const std::vector<ItemRow>& Rows() {
    // An empty list counts as not loaded, so while the file is missing, each lookup tries to read
    // it again.
    if (s_rows.empty())
        if (auto file = Content::ReadShared("config/ShopSpriteMapping"))
            for (auto& row : (*file)["m_itemSprites"].Items()) ReadJson(row, s_rows.emplace_back());
    return s_rows;
}

void ItemRow::Describe(Fields& f) {
    f("type", type)("id", id)("analytics", analytics)("category", category)("sound", sound);
    f("leavesLast", leavesLast)("event", event)("name", name)("rank", rank);
}

// The result points into the static list, so it must not be kept across ForgetItemRows.
const ItemRow* ItemRow::Find(std::string_view type, std::string_view id) {
    auto row = std::ranges::find_if(Rows(), [&](auto& each) { return each.type == type && each.id == id; });
    return row == Rows().end() ? nullptr : &*row;
}

int ItemRow::RankOf(std::string_view id) {
    // The type is not compared, so items of different types with the same id share the first
    // positive rank. The maximum sorts unranked items behind, say, ranks 1 and 50.
    auto row = std::ranges::find_if(Rows(), [&](auto& each) { return each.id == id && each.rank > 0; });
    return row == Rows().end() ? std::numeric_limits<int>::max() : row->rank;
}

}  // namespace game::inventory

// What the game sells and gives, in the shared configuration and in the folders of the kinds of live events.
#include "Support.h"
#include "engine/scene/Content.h"
#include "shared/inventory/ItemRow.h"

namespace game {
namespace {

class ItemsTest : public GameTest {};

// Reports each item below the node, such as { "type": "PowerUp", "id": "Hammer", "amount": 2 }, that has no row.
void ExpectKnownItems(const Json& node, const std::string& file) {
    for (auto& entry : node.Items()) ExpectKnownItems(entry, file);
    for (auto& member : node.Members()) ExpectKnownItems(member.value, file);
    auto type = node["type"].AsText(), id = (node["itemID"] ? node["itemID"] : node["id"]).AsText();
    if (type.empty() || id.empty() || !node["amount"]) return;
    EXPECT_GT(node["amount"].AsInt(), 0) << id << " in " << file;
    bool hasOwnCatalogue = type == "Avatar" || type == "Envelope" || type == "Orb";
    EXPECT_TRUE(hasOwnCatalogue || inventory::ItemRow::Find(type, id))
        << file << " gives " << type << " " << id << ", which has no row in ShopSpriteMapping";
}

TEST_F(ItemsTest, WhatIsSoldOrGivenHasARow) {
    std::vector<std::string> files;
    for (auto& file : Content::List(".schedule.json", "events")) files.push_back(file + ".schedule");
    for (auto& file : Content::List(".json", "config")) files.push_back(file);
    ASSERT_GT(files.size(), 30u);
    for (auto& file : files) ExpectKnownItems(Content::ReadShared(file).value(), file);
}

TEST_F(ItemsTest, EveryProductHasAPriceAndEveryPriceAProduct) {
    auto shop = Content::ReadShared("config/ShopConfig").value(), store = Content::ReadShared("backend/Store").value();
    std::set<std::string> products, prices;
    for (auto& product : shop["m_data"]["Products"].Items())
        EXPECT_TRUE(products.emplace(product["productId"].AsText()).second) << product.Write() << " is listed twice";
    for (auto& listing : store["products"].Members()) {
        prices.insert(listing.name);
        EXPECT_GT(listing.value["cents"].AsInt(), 0) << listing.name;
    }
    EXPECT_EQ(products, prices);
}

}  // namespace
}  // namespace game

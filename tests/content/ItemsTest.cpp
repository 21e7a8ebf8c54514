// What the game sells and gives, in the shared configuration and in the folders of the kinds of live events.
#include "Support.h"
#include "engine/scene/Content.h"
#include "shared/inventory/ItemRow.h"

namespace game {
namespace {

using Visit = std::function<void(const std::string& type, const std::string& id, int64_t amount)>;

// Visits each item below the node, such as { "type": "PowerUp", "id": "Hammer", "amount": 2 }.
void VisitItems(const Json& node, const Visit& visit) {
    for (auto& entry : node.Items()) VisitItems(entry, visit);
    for (auto& member : node.Members()) VisitItems(member.value, visit);
    auto type = node["type"].AsText(), id = (node["itemID"] ? node["itemID"] : node["id"]).AsText();
    if (node["itemType"]) type = node["itemType"].AsText();
    if (!type.empty() && !id.empty() && node["amount"])
        visit(std::string(type), std::string(id), node["amount"].AsInt());
}

class ItemsTest : public GameTest {
protected:
    static std::vector<std::string> FilesWithItems() {
        std::vector<std::string> files;
        for (auto& file : Content::List(".schedule.json", "events")) files.push_back(file + ".schedule");
        for (auto& file : Content::List(".json", "config")) files.push_back(file);
        return files;
    }
};

TEST_F(ItemsTest, WhatIsSoldOrGivenHasARow) {
    auto files = FilesWithItems();
    ASSERT_GT(files.size(), 30u);
    for (auto& file : files)
        VisitItems(Content::ReadShared(file).value(), [&](auto& type, auto& id, int64_t amount) {
            EXPECT_GT(amount, 0) << id << " in " << file;
            bool hasOwnCatalogue = type == "Avatar" || type == "Envelope" || type == "Orb";
            EXPECT_TRUE(hasOwnCatalogue || inventory::ItemRow::Find(type, id))
                << file << " gives " << type << " " << id << ", which has no row in ShopSpriteMapping";
        });
}

// An avatar that the player owns already is no prize.
TEST_F(ItemsTest, EachAvatarIsWonInOnePlace) {
    std::map<std::string, std::string> places;
    auto rewards = Content::ReadShared("config/RewardConfig").value();
    for (auto& badge : rewards["m_data"]["BadgeRewards"].Items())
        places.emplace(std::to_string(badge["BadgeID"].AsInt()), "the player's levels");
    ASSERT_GT(places.size(), 5u);
    for (auto& file : FilesWithItems())
        VisitItems(Content::ReadShared(file).value(), [&](auto& type, auto& id, int64_t) {
            if (type == "Avatar")
                EXPECT_TRUE(places.emplace(id, file).second) << id << " in " << file << ", " << places[id];
        });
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

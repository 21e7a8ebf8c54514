#include "meta/economy/ShopSpriteMapping.h"

#include "Support.h"
#include "engine/render/Sprite.h"
#include "meta/economy/ItemTypeConverter.h"

namespace game::economy {
namespace {

class ShopSpriteMappingTest : public GameTest {
protected:
    Ref<ShopSpriteMapping> Mapping() {
        Installer::Run("App", *Scenes::Services());
        return Scenes::Services()->Resolve<ShopSpriteMapping>();
    }
};

TEST_F(ShopSpriteMappingTest, EveryItemThatARewardCanHoldAndEveryChestHasAPicture) {
    auto mapping = Mapping();
    for (auto value : EnumOf(RewardConfigItemTypes()).values) {
        auto type = static_cast<RewardConfigItemTypes>(value);
        if (type == RewardConfigItemTypes::Remove || type == RewardConfigItemTypes::Avatar) continue;
        auto item = ItemTypeConverter::CreateItem(type, 30);
        EXPECT_TRUE(mapping->GetItemSprite(item)) << item.itemID;
        EXPECT_EQ(ItemTypeConverter::ToConfigType(item.itemType, item.itemID), type);
    }
    for (auto& chest : EnumOf(records::ChestType()).names) EXPECT_TRUE(mapping->GetChestSprite(chest)) << chest;
    EXPECT_FALSE(mapping->GetItemSprite(records::InventoryItemStacked("PowerUp", "HardCoin")));
    EXPECT_EQ(ItemTypeConverter::ToConfigType("Avatar", "17"), RewardConfigItemTypes::Avatar);
    EXPECT_EQ(ItemTypeConverter::ToConfigType("PowerUp", "ColourRemoval"), RewardConfigItemTypes::Remove);
}

TEST_F(ShopSpriteMappingTest, CoinsGetTheSmallestStackThatHoldsThem) {
    auto mapping = Mapping();
    for (auto [coins, stack] : {std::pair(50, "1"), {100, "1"}, {101, "2"}, {7000, "6"}, {99999, "6"}})
        EXPECT_EQ(mapping->GetCoinStackSprite(coins), Assets::Get<Sprite>(std::string("art/rewards/coins_") + stack));
    EXPECT_EQ(mapping->GetWrapperSprite("unknown"), mapping->GetWrapperSprite("Purple"));
}

}  // namespace
}  // namespace game::economy

// ShopSpriteMapping finds the one picture of each item, chest, stack of coins, product background and gift wrapper.
// Inject it. Do not name config/ShopSpriteMapping in a content file, or its own services stay empty.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/RewardItem.h"
#include "shared/Forward.h"
#include "shared/bases/ShopSpriteMappingBase.h"

namespace game::contracts {
class INimbraAlbumCommonAssetProvider;
class IPassTokenSprites;
}  // namespace game::contracts

namespace game::economy {

class ShopSpriteMapping : public bases::ShopSpriteMappingBase {
public:
    ENUM_MEMBER(IdType, Box, ProductIcon, ProductBackground, ProductBanner, ProductItemBackground)

    struct IdSprite {
        std::string id;
        Ref<Sprite> sprite;
        void Describe(Fields& f);
    };

    struct IdSpriteDefinition : IdSprite {
        std::string type;
        void Describe(Fields& f);
    };

    struct ItemDefinition : IdSpriteDefinition {  // The rest of the row is read by inventory::ItemRow.
        void Describe(Fields& f);
    };

    struct IdSpriteTuple : IdSprite {
        Ref<Sprite> secondary;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;

    // These return null for what the asset does not list.
    Ref<Sprite> GetItemSprite(const std::string& itemId, int amount) override;
    Ref<Sprite> GetItemSprite(const std::string& type, const std::string& itemId, int amount,
                              bool checkSuperBomb) override;
    Ref<Sprite> GetItemSprite(const Ref<records::IRewardItem>& item) override;
    Ref<Sprite> GetItemSprite(const records::InventoryItemStacked& item) override;
    Ref<Sprite> GetShopSprite(records::ItemType itemType, const std::string& itemId, int amount,
                              bool checkSuperBomb) override;
    Ref<Sprite> GetPowerUpShopSprite(const std::string& itemId) override;
    Ref<Sprite> GetPreLevelBoosterSprite(const std::string& itemId) override;
    Ref<Sprite> GetChestSprite(const std::string& type) const;
    Ref<Sprite> GetChestSprite(records::ChestType type) const;
    Ref<Sprite> GetIAPProductItemBackground(const std::string& type) const;

    // Returns the smallest stack that holds the amount, or else the largest.
    Ref<Sprite> GetCoinStackSprite(int amount, bool forceOldStyle = false) const;
    // Returns the sprite and the secondary sprite. An unknown name gets the first wrapper.
    std::pair<Ref<Sprite>, Ref<Sprite>> GetWrapperSprite(const std::string& name) const;
    std::vector<std::string> GetTypeIds(IdType idType) const;

private:
    using Definitions = std::vector<IdSpriteDefinition>;
    Ref<Sprite> GetPassTokenSprite(const std::string& itemId, int amount) const;

    std::vector<ItemDefinition> m_itemSprites;
    Definitions m_boxDefinitions, m_iapProductItemBackgrounds, m_powerUpShopSprites;
    Definitions m_coinStackSprites, m_coinStackSpritesNewShop;  // Their ids are ascending amounts of coins.
    std::vector<IdSpriteTuple> m_wrapperSprites;

    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::INimbraAlbumCommonAssetProvider> m_albumAssets{Optional};
    Inject<contracts::IPassTokenSprites> m_passTokenSprites{Optional};
};

}  // namespace game::economy

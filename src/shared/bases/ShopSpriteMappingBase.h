// ShopSpriteMappingBase: the pictures of what is sold and given.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/enums/ItemEnums.h"
#include "shared/contracts/IShop.h"

namespace game::bases {

class ShopSpriteMappingBase : public ConfigAsset, public contracts::IShopSpriteMapping {
public:
    using contracts::IShopSpriteMapping::GetItemSprite;
    // Large amounts have pictures of their own.
    virtual Ref<Sprite> GetItemSprite(const std::string& itemId, int amount) = 0;
    virtual Ref<Sprite> GetShopSprite(records::ItemType itemType, const std::string& itemId, int amount,
                                      bool checkSuperBomb) = 0;
};

}  // namespace game::bases

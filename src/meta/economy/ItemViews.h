// Shows one inventory item: at rest as an icon with its amount, or in flight to the place where it is kept.
#pragma once
#include "engine/scene/Component.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardScreens.h"

namespace game::economy {

class InventoryItemView : public Component {
public:
    void Describe(Fields& f) override;
    void Setup(const records::InventoryItemStacked& item);  // The view hides if the item converts to nothing.

    const std::optional<records::InventoryItemStacked>& Item() const { return m_item; }  // The converted item.

private:
    Ref<Image> m_icon;
    Ref<RichText> m_amountText;
    std::optional<records::InventoryItemStacked> m_item;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IShopSpriteMapping> m_spriteMapping;
    Inject<assets::BadgeSpriteMapping> m_badges;
};

class ItemReceiveAnimator : public Object, public contracts::IItemReceiveAnimator {
public:
    void AnimateItemReceive(const records::InventoryItemStacked& item, const Ref<Entity>& startingPoint,
                            const Ref<Entity>& parentTo) override;

private:
    Inject<contracts::IShopSpriteMapping> m_spriteMapping;
};

}  // namespace game::economy

// Shows one reward item: its icon, its amount and, for an avatar, its frame. The template is ui/events/ItemReward.
#pragma once
#include <optional>

#include "engine/scene/Component.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"

namespace game::events {

class SeasonPassItemReward : public Component {
public:
    void Describe(Fields& f) override;

    // The view destroys its object if the item cannot be shown.
    void SetupItemReward(const records::InventoryItemStacked& item, records::IBadgeSpriteMapping& badgeSpriteMapping,
                         contracts::IShopSpriteMapping& shopSpriteMapping, contracts::IRewardManager& rewardManager);

    const Ref<Image>& ItemImage() const { return m_itemImg; }

    std::optional<records::InventoryItemStacked> Item;  // The item after conversion.

private:
    Ref<Image> m_itemImg, m_frame;
    Ref<RichText> m_amountTxt;
};

}  // namespace game::events

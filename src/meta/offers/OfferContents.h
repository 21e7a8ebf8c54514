// OfferContents: the coins and the items of a product, as an offer's popup or banner lays them out.
#pragma once
#include "meta/offers/IOfferStore.h"
#include "shared/Forward.h"

namespace game::economy {
class InventoryItemView;
}

namespace game::offers {

// It is a member of a component, and its fields are described among that component's own.
class OfferContents {
public:
    void Describe(Fields& f);

    void Show(const records::ShopProduct& product);

    bool HasItems() const { return !m_items.empty(); }  // Coins do not count as an item.

private:
    using Item = records::InventoryItemStacked;

    void ChooseLayout(int coins, bool envelopeOnly);
    void SetEnvelopeItems();
    void SetPowerUps(const Ref<Entity>& container);
    bool FillSlot(Entity& slot, const Item& item);

    Ref<Entity> m_coinsOnlyLayout, m_boostersOnlyLayout, m_boostersAndCoinsLayout, m_envelopeBundleLayout;
    std::vector<Ref<RichText>> m_coinAmountTexts;
    std::vector<Ref<Entity>> m_powerUpContainers;
    Ref<economy::InventoryItemView> m_envelopeBundleItemTemplate;

    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IShopSpriteMapping> m_spriteMapping;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;

    std::vector<Item> m_items;
    std::vector<Ref<Entity>> m_envelopesCreated;
};

}  // namespace game::offers

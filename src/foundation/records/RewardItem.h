// A reward as popups show it: its items, the look of its chest, and the bundle through which it is claimed.
#pragma once
#include "foundation/records/Items.h"

namespace game::records {

struct BundleItem;

ENUM(ChestType, Saga, LevelUp, Surprise, GiftBox, SmallChest, MediumChest, BigChest, Chapter, Template)

class RewardItem : public IRewardItem {
public:
    records::ItemType itemType = records::ItemType::Currency;
    std::string itemID;
    int amount = 1;

    RewardItem() = default;

    RewardItem(records::ItemType type, int count, std::string id) { SetData(type, count, std::move(id)); }

    explicit RewardItem(const InventoryItemStacked& item) { SetData(item); }

    void Describe(Fields& f) { f("type", itemType)("id", itemID)("amount", amount); }

    void SetData(records::ItemType type, int count, std::string id);
    void SetData(const InventoryItemStacked& item);
    void SetData(const IRewardItem& item);
    void SetData(const BundleItem& item);
    virtual std::string ToString() const;

    records::ItemType ItemType() const override { return itemType; }

    void SetItemType(records::ItemType type) override { itemType = type; }

    std::string ItemID() const override { return itemID; }

    void SetItemID(std::string id) override { itemID = std::move(id); }

    int Amount() const override { return amount; }

    void SetAmount(int count) override { amount = count; }

    int Count() const override { return 1; }  // A reward item is one stack.
};

// Passes are progress items that have no picture, so reward screens leave them out.
bool IsHiddenPassItem(const IRewardItem& item);

struct Reward {
    using Items = std::vector<Ref<IRewardItem>>;

    std::string chestType;  // The name of a chapter's chest. It may be empty.
    Items items;
    std::string bundleId;  // It is empty if there is nothing to claim.

    Reward() = default;

    Reward(std::string chest, const Ref<IRewardItem>& item) : chestType(std::move(chest)), items{item} {}

    template <class Item>
    Reward(const std::vector<Ref<Item>>& list, std::string bundle)
        : items(list.begin(), list.end()), bundleId(std::move(bundle)) {}

    template <class Item>
    Reward(std::string chest, const std::vector<Ref<Item>>& list, std::string bundle)
        : chestType(std::move(chest)), items(list.begin(), list.end()), bundleId(std::move(bundle)) {}
};

}  // namespace game::records

// The store behind the inventory, as it is saved: counted items, timed items, and bundles that wait to be claimed.
#pragma once
#include "foundation/records/Items.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"

namespace game::inventory {

class InventoryItemList {
public:
    using Item = records::InventoryItemStacked;
    using Bundle = Ref<records::InventoryItemBundle>;
    void Describe(Fields& f);

    std::vector<Item> StackedItems;
    std::vector<Item> TimedItems;      // Their count is the end by the server's clock; see TimedItems.h.
    Weak<InventoryBase> InventoryRef;  // The owner. Without one, whatever the store does not keep is lost.

    // Timed items have a list of their own. The result is null, or valid until the next change of that list.
    Item* GetItem(const std::string& itemType, const std::string& itemID, bool forceCreate = false);
    int GetItemCount(const std::string& itemType, const std::string& itemID);  // -1 when there never was one
    void SetCount(const std::string& itemType, const std::string& itemID, int count);
    // The count of a timed item is in minutes, which begin now or lengthen those that run. Gives the new count; 0 for
    // what is not kept here: avatars are unlocked and tokens go to their event.
    int AddItem(const std::string& itemType, const std::string& itemID, int count, int64_t opTimestampInMs);
    // Takes all of it or nothing.
    bool ConsumeCount(const std::string& itemType, const std::string& itemID, int count);

    Ref<signals::IObservableFromEvent<Item>> OnItemAdded() const { return m_onItemAdded.AsObservable(); }

    const std::vector<Bundle>& Bundles() const { return m_bundles; }

    void SetBundles(const std::vector<Bundle>& bundles);  // Of those with the same id, the first one stays.
    void AddBundle(const Bundle& bundle);                 // Does nothing if one with its id is there.
    void RemoveBundle(const Bundle& bundle);
    bool ConsumeBundle(const std::string& id, int64_t opTimestampInMs);  // Its items become the player's.

    void SendItemGainAnalytics(records::ItemType itemType, const std::string& itemID, int amount, const Bundle& bundle);
    void SendCurrencyGainAnalytics(int totalAmount, int paidAmount, const Bundle& bundle);

private:
    struct Gains;
    bool AddElsewhere(const std::string& itemType, const std::string& itemID, int count);
    void Claim(const Item& item, const Bundle& bundle, int64_t opTimestampInMs, Gains& gains);
    std::vector<Bundle> m_bundles;  // Each id appears once. They are in the order of their arrival.
    signals::ReactiveActionEvent<Item> m_onItemAdded;
};

}  // namespace game::inventory

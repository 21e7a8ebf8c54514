/*
 * Holds the player's stacks, timed items and waiting bundles, and turns a claimed bundle into
 * items. ConsumeBundle lets the owner convert the contents, passes each item to Claim, removes the
 * bundle and then reports the summed gains. Claim notes what analytics need and credits the item
 * through AddItem, which hands avatars and event tokens to the owner instead of storing them. The
 * list does not mark anything for saving; the inventory that calls it does.
 */
#include "shared/inventory/InventoryItemList.h"

#include <charconv>

#include "engine/core/Game.h"
#include "foundation/records/TimedItems.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/inventory/InventoryItemAdded.h"

namespace game::inventory {

using records::InventoryStrings;
using records::ItemType;
using Source = records::InventoryItemBundleSourceType;

static const std::string TIMED = ToString(ItemType::Timed);

void InventoryItemList::Describe(Fields& f) {
    f("stackedItems", StackedItems)("timedItems", TimedItems)("bundlesList", m_bundles);
    // The bundles are moved out first because SetBundles clears m_bundles before it reads its
    // argument.
    SetBundles(std::exchange(m_bundles, {}));  // A stored list may name one twice.
}

// --- items

InventoryItemList::Item* InventoryItemList::GetItem(const std::string& itemType, const std::string& itemID,
                                                    bool forceCreate) {
    // Timed items live in a list of their own, so the type decides where to search and where to
    // create.
    auto& items = itemType == TIMED ? TimedItems : StackedItems;
    for (auto& item : items)
        if (item.Is(itemType, itemID)) return &item;
    // Creating an item may move the others in memory, so a pointer from an earlier call must not
    // be kept across this one.
    return forceCreate ? &items.emplace_back(itemType, itemID) : nullptr;
}

int InventoryItemList::GetItemCount(const std::string& itemType, const std::string& itemID) {
    auto* item = GetItem(itemType, itemID);
    // An item that was used up still has its entry and gives 0, so -1 means that there is none.
    return item ? item->count : -1;
}

void InventoryItemList::SetCount(const std::string& itemType, const std::string& itemID, int count) {
    GetItem(itemType, itemID, /*forceCreate=*/true)->count = count;
}

// Counts stop at the largest instead of turning negative.
static int Limited(int64_t count) {
    return static_cast<int>(Clamp<int64_t>(count, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

int InventoryItemList::AddItem(const std::string& itemType, const std::string& itemID, int count,
                               int64_t opTimestampInMs) {
    // AddElsewhere comes last because it already credits tokens and avatars; empty names must not
    // get that far.
    if (itemType.empty() || itemID.empty() || AddElsewhere(itemType, itemID, count)) return 0;
    auto* item = GetItem(itemType, itemID, /*forceCreate=*/true);
    if (itemType == TIMED) {
        // The count is in minutes. Widening it before the multiplication keeps large counts from
        // overflowing.
        int64_t now = opTimestampInMs / 1000, seconds = int64_t{count} * 60;
        // A running item is extended from its end, an expired one from now. At 1000, ten minutes
        // move an end of 1600 to 2200, but an end of 400 to 1600.
        item->count = records::CountOfTimedItem(std::max(records::EndOfTimedItem(item->count), now) + seconds);
    } else if (count > 0) {
        // The sum is formed in 64 bits and then limited. A count of 0 or less leaves the stack as
        // it is, though the listeners are still told.
        item->count = Limited(int64_t{item->count} + count);
    }
    Item added = *item;  // A listener may change the list.
    m_onItemAdded.Invoke(added);
    Signals::Send(InventoryItemAdded{added.itemID});
    return added.count;
}

bool InventoryItemList::AddElsewhere(const std::string& itemType, const std::string& itemID, int count) {
    using AddTokens = void (InventoryBase::*)(int, const std::string&);
    static const std::pair<const char*, AddTokens> TOKENS[] = {
        {"SeasonPassToken", &InventoryBase::AddTokenRewards<events::SeasonPassEvent>},
        {"NimbraPassToken", &InventoryBase::AddTokenRewards<events::NimbraPassEvent>},
        {"CoopToken", &InventoryBase::AddTokenRewards<events::FlowerCoopEvent>},
    };
    auto owner = InventoryRef.Lock();
    if (itemType == ToString(ItemType::Avatar)) {
        int avatar = 0;
        auto* end = itemID.data() + itemID.size();
        // The whole id must be a number: "12" is avatar 12, while "12a" is stored like an ordinary
        // item.
        if (auto r = std::from_chars(itemID.data(), end, avatar); r.ec == std::errc() && r.ptr == end) {
            if (owner) owner->AddAvatar(avatar);
            return true;
        }
    }
    // Tokens are recognised by their id alone, whatever their type.
    for (auto& [id, addTokens] : TOKENS)
        if (itemID == id) {
            // Without an owner the tokens are not credited, yet they still count as handled and
            // are not stored.
            if (owner) (owner.Ptr()->*addTokens)(count, "");
            return true;
        }
    return false;
}

bool InventoryItemList::ConsumeCount(const std::string& itemType, const std::string& itemID, int count) {
    // Taking nothing succeeds, even for an item that does not exist.
    if (count < 1) return true;
    auto* item = GetItem(itemType, itemID);
    if (!item || item->count < count) return false;
    item->count -= count;
    return true;
}

// --- bundles

void InventoryItemList::SetBundles(const std::vector<Bundle>& bundles) {
    m_bundles.clear();
    for (auto& bundle : bundles) AddBundle(bundle);
}

void InventoryItemList::AddBundle(const Bundle& bundle) {
    // Of equal bundles the first one stays. Keeping null out lets the other methods dereference
    // without a check.
    if (bundle && std::none_of(m_bundles.begin(), m_bundles.end(), [&](auto& b) { return *b == *bundle; }))
        m_bundles.push_back(bundle);
}

void InventoryItemList::RemoveBundle(const Bundle& bundle) {
    std::erase_if(m_bundles, [&](auto& b) { return *b == *bundle; });
}

// What a claimed bundle brings, as analytics want to hear of it.
struct InventoryItemList::Gains {
    // The paid coins are included in coins, not added to them.
    int coins = 0, paidCoins = 0, unlimitedLives = 0;
    // They are summed by id, so two stacks of one power-up make one report.
    OrderedMap<std::string, int> powerUps, preLevelBoosters, timed;
};

bool InventoryItemList::ConsumeBundle(const std::string& id, int64_t opTimestampInMs) {
    auto found = std::find_if(m_bundles.begin(), m_bundles.end(), [&](auto& b) { return b->Id == id; });
    if (found == m_bundles.end()) return false;
    // This reference keeps the bundle alive after its removal, when analytics still read it, and
    // does not depend on the iterator.
    Bundle bundle = *found;
    // The converted items replace the contents of the bundle, so gains and credits both follow the
    // conversion.
    if (auto owner = InventoryRef.Lock()) bundle->Items = owner->GetConvertedItems(bundle->Items);

    Gains gains;
    // The loop runs over a copy, since AddItem calls listeners that might change the bundle.
    for (auto& item : std::vector(bundle->Items)) Claim(item, bundle, opTimestampInMs, gains);
    RemoveBundle(bundle);

    if (gains.coins > 0) SendCurrencyGainAnalytics(gains.coins, gains.paidCoins, bundle);
    for (auto& [itemID, count] : gains.powerUps) SendItemGainAnalytics(ItemType::PowerUp, itemID, count, bundle);
    for (auto& [itemID, count] : gains.preLevelBoosters)
        SendItemGainAnalytics(ItemType::PreLevelBooster, itemID, count, bundle);
    for (auto& [itemID, count] : gains.timed) SendItemGainAnalytics(ItemType::Timed, itemID, count, bundle);
    if (gains.unlimitedLives > 0)
        SendItemGainAnalytics(ItemType::Progress, InventoryStrings::UnlimitedLives, gains.unlimitedLives, bundle);
    return true;
}

void InventoryItemList::Claim(const Item& item, const Bundle& bundle, int64_t opTimestampInMs, Gains& gains) {
    auto& id = item.itemID;
    auto type = records::GetItemType(item);
    switch (type) {
        case ItemType::Currency:
            // Other currencies are credited below without a report.
            if (id != InventoryStrings::CurrencyHardCoin) break;
            gains.coins += item.count;
            if (bundle->WasPaidFor())
                AddItem(item.ItemType(), InventoryStrings::CurrencyHardCoinPaid, item.count, opTimestampInMs);
            // Coins of a ProgressOffer are reported as paid even where the paid stack above was
            // not raised.
            if (bundle->WasPaidFor() || bundle->Source == Source::ProgressOffer) gains.paidCoins += item.count;
            break;
        case ItemType::PowerUp:
            gains.powerUps[id] += item.count;
            // A single power-up of any kind unlocks them all.
            if (auto owner = InventoryRef.Lock()) owner->UnlockAllPowerUps();
            break;
        case ItemType::Progress:
            if (id == InventoryStrings::UnlimitedLives) {
                gains.unlimitedLives += item.count;
                // The minutes start or extend the timed item, and the Progress item itself is
                // still credited at the end.
                AddItem(TIMED, "UnlimitedLivesTimed", item.count, opTimestampInMs);
            } else if (id == "SeasonPassToken" || id == "NimbraPassToken") {
                SendItemGainAnalytics(type, id, item.count, bundle);
            }
            break;
        case ItemType::PreLevelBooster: gains.preLevelBoosters[id] += item.count; break;
        case ItemType::Timed: gains.timed[id] += item.count; break;
        case ItemType::Avatar:
        case ItemType::EventItem:
        case ItemType::Orb:
        // These are reported at once and not summed, so two envelopes in a bundle make two
        // reports.
        case ItemType::Envelope: SendItemGainAnalytics(type, id, item.count, bundle); break;
        case ItemType::ChestToken: break;
    }
    // All types arrive here, as each break leaves only the switch.
    AddItem(item.ItemType(), id, item.count, opTimestampInMs);
}

// --- analytics, which the owner sends

void InventoryItemList::SendItemGainAnalytics(ItemType itemType, const std::string& itemID, int amount,
                                              const Bundle& bundle) {
    // The names are translated for analytics here, so callers pass the item's own type and id.
    if (auto owner = InventoryRef.Lock())
        owner->SendItemGainAnalytics(InventoryHelper::GetItemCategoryName(itemType, itemID),
                                     InventoryHelper::GetItemAnalyticName(itemType, itemID), amount,
                                     owner->GetBundleMetadata(*bundle));
}

// Splits the total for the owner: 150 coins with 100 paid are sent as 50 free and 100 paid.
void InventoryItemList::SendCurrencyGainAnalytics(int totalAmount, int paidAmount, const Bundle& bundle) {
    if (auto owner = InventoryRef.Lock())
        owner->SendCurrencyGainAnalytics(totalAmount - paidAmount, paidAmount, InventoryStrings::CurrencyHardCoin,
                                         owner->GetBundleMetadata(*bundle));
}

}  // namespace game::inventory

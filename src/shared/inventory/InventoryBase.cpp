/*
 * Answers what the player owns and changes it, on top of one InventoryItemList that is made on
 * first use. Counts are read from the list by type and id, and many getters lift its -1 for an
 * unknown item to a floor. Changes to items go to the list, mark the inventory dirty through the
 * derived class and send signals by kind of item. Claiming also runs the other way: the list calls
 * back through its InventoryRef to convert items, unlock power-ups and send analytics. The order
 * of the power-ups is static and shared by all inventories.
 */
#include "shared/inventory/InventoryBase.h"

#include "engine/core/Game.h"
#include "foundation/records/EventRewardSourceData.h"
#include "foundation/records/TimedItems.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/bases/EventTypeExtensions.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::inventory {

using namespace contracts;
using records::InventoryStrings;
using records::ItemType;

// A function rather than a constant, so that the first value and the later reset build the same
// order from one place.
static std::vector<InventoryBase::PowerUpItemID> FirstMapping() {
    using enum InventoryBase::PowerUpItemID;
    // The position is the slot: CherryBomb has index 0 and ChargedBooster index 3.
    return {CherryBomb, Hammer, Shuffle, ChargedBooster};
}

std::vector<InventoryBase::PowerUpItemID> InventoryBase::s_powerUpIndexMapping = FirstMapping();

// The mapping is static and outlives an inventory object, so a changed order would otherwise carry
// over.
STATIC_RESET(ForgetPowerUpOrder) { InventoryBase::SetPowerUpIndexMapping(FirstMapping()); }

Ref<InventoryItemList> InventoryBase::InventoryItems() {
    if (!m_inventory) {
        m_inventory = New<InventoryItemList>();
        // The list reaches its owner through this reference for tokens, avatars, conversion and
        // analytics. Where the lock yields nothing, it skips those calls.
        m_inventory->InventoryRef = Ref<InventoryBase>(this);
    }
    return m_inventory;
}

// --- counts

int InventoryBase::GetItemCount(ItemType itemType, const std::string& itemID) {
    // The list keys its items by the text of the type. Its -1 for an item without an entry is
    // passed on unchanged.
    return InventoryItems()->GetItemCount(ToString(itemType), itemID);
}

int InventoryBase::GetCoins() {
    // The floor turns the -1 of a player who never had coins into 0.
    return std::max(0, GetItemCount(ItemType::Currency, InventoryStrings::CurrencyHardCoin));
}

int InventoryBase::GetPaidCoins() {
    return std::max(0, GetItemCount(ItemType::Currency, InventoryStrings::CurrencyHardCoinPaid));
}

// Paid coins are part of the total, not beside it: claiming 100 coins from a paid bundle raises
// both counts by 100. The floor covers a paid count above the total, so 50 coins with 80 paid give
// 0 free ones.
int InventoryBase::GetFreeCoins() { return std::max(0, GetCoins() - GetPaidCoins()); }

// Reads the same count as GetSagaLevel but starts at 1, so a new player is on level 1 here and on
// 0 there.
int InventoryBase::GetCurrentLevel() {
    return std::max(1, GetItemCount(ItemType::Progress, InventoryStrings::SagaLevel));
}

int InventoryBase::GetSagaLevel() { return std::max(0, GetItemCount(ItemType::Progress, InventoryStrings::SagaLevel)); }

int InventoryBase::GetSagaRewardProgress() {
    return std::max(0, GetItemCount(ItemType::Progress, InventoryStrings::SagaRewardProgress));
}

int InventoryBase::GetPlayerXp() { return std::max(0, GetItemCount(ItemType::Progress, InventoryStrings::PlayerXP)); }

int InventoryBase::GetPlayerLevel() {
    return std::max(0, GetItemCount(ItemType::Progress, InventoryStrings::PlayerLevel));
}

int InventoryBase::GetPowerUpCount(PowerUpItemID powerUpType) {
    return std::max(0, GetItemCount(ItemType::PowerUp, powerUpType));
}

int InventoryBase::GetPreLevelBoosterCount(records::PreLevelBoosterID preLevelBoosterID) {
    return GetItemCount(ItemType::PreLevelBooster, preLevelBoosterID);
}

int InventoryBase::GetEventItemCount(const std::string& itemId) { return GetItemCount(ItemType::EventItem, itemId); }

// Adds up all matching stacks, so stacks of 3 and 2 in two bundles give 5. Unlike GetItemCount it
// returns 0 when there is none.
int InventoryBase::CountInBundles(std::optional<Source> source, ItemType itemType, const std::string& itemId) {
    int count = 0;
    for (auto& bundle : InventoryItems()->Bundles())
        if (!source || bundle->Source == source)
            for (auto& item : bundle->Items)
                if (item.Is(ToString(itemType), itemId)) count += item.count;
    return count;
}

// --- changes

void InventoryBase::SetItemCount(ItemType itemType, const std::string& itemID, int value) {
    InventoryItems()->SetCount(ToString(itemType), itemID, value);
    SetInventoryDirty();
    // The id is left empty, so listeners to timed items learn that something changed but not which
    // item.
    SendItemChangedEvent(itemType, "");
}

int InventoryBase::AddItem(ItemType itemType, const std::string& itemID, int count, int64_t claimTimeStampInMs) {
    // The mark comes before the change. An implementation that saved within this call would store
    // the old count.
    SetInventoryDirty();
    // This is the new count, not the amount added: 3 more on a stack of 5 give 8. It is 0 if the
    // list refused the item or handed it to its owner as a token or an avatar.
    int result = InventoryItems()->AddItem(ToString(itemType), itemID, count, claimTimeStampInMs);
    SendItemChangedEvent(itemType, "");
    return result;
}

bool InventoryBase::ConsumeCount(ItemType itemType, const std::string& itemID, int count) {
    // The mark is set even if nothing is taken, so only the returned value tells whether the items
    // were there.
    SetInventoryDirty();
    bool consumed = InventoryItems()->ConsumeCount(ToString(itemType), itemID, count);
    SendItemChangedEvent(itemType, "");
    SendItemConsumedEvent(itemType, itemID, count);  // It is sent even if there were too few.
    return consumed;
}

bool InventoryBase::ConsumeEventItem(const std::string& itemId, int count) {
    return ConsumeCount(ItemType::EventItem, itemId, count);
}

// The operator == of bundles compares only their ids.
static bool HaveSameContent(const InventoryBase::Bundle& a, const InventoryBase::Bundle& b) {
    auto content = [](auto& bundle) {
        // The tuple holds references into the bundle and copies nothing, which is fine as it is
        // compared at once.
        return std::tie(bundle.Id, bundle.Source, bundle.SourceData, bundle.Message, bundle.Items);
    };
    // Two null bundles count as different.
    return a && b && content(*a) == content(*b);
}

void InventoryBase::ReplaceInventory(std::vector<Item> itemList, std::vector<Item> timedList,
                                     const std::vector<Bundle>& bundles) {
    auto items = InventoryItems();
    // This must be worked out before the moves below, which overwrite the old items and empty the
    // arguments. The order of items and bundles counts as content, too.
    bool hasChanged = items->StackedItems != itemList || items->TimedItems != timedList ||
                      !std::ranges::equal(items->Bundles(), bundles, &HaveSameContent);
    items->StackedItems = std::move(itemList);
    items->TimedItems = std::move(timedList);
    // The list drops null bundles and repeated ones here.
    items->SetBundles(bundles);
    // Replacing the inventory with equal content asks for no saving.
    if (hasChanged) SetInventoryDirty();
    // These are sent even without a change, and only once the items and bundles are all in place,
    // so listeners read the new state.
    RaiseAllItemChangedEvents();
}

std::vector<InventoryBase::Item> InventoryBase::GetConvertedItems(const std::vector<Item>& items) {
    return m_rewardManager->GetConvertedItems(items);
}

// InventoryLivesChangedEvent is not sent from here but only by RaiseAllItemChangedEvents.
void InventoryBase::SendItemChangedEvent(ItemType itemType, const std::string& itemId) {
    switch (itemType) {
        case ItemType::Currency: Signals::Send<InventoryCoinsChangedEvent>(); break;
        case ItemType::PowerUp: Signals::Send<InventoryPowerUpChangedEvent>(); break;
        case ItemType::Progress: Signals::Send<InventoryProgressChangedEvent>(); break;
        case ItemType::ChestToken: Signals::Send<InventoryChestTokenChangedEvent>(); break;
        case ItemType::Timed: Signals::Send(InventoryTimedChangedEvent{itemId}); break;
        default: break;  // Nobody waits for the others.
    }
}

void InventoryBase::SendItemConsumedEvent(ItemType itemType, const std::string& itemID, int count) {
    Signals::Send(InventoryItemsConsumed{itemType, itemID, count});
}

// Serves changes that may touch several kinds of items at once, such as a replaced inventory or a
// claimed bundle. The timed signal carries no id.
void InventoryBase::RaiseAllItemChangedEvents() {
    Signals::Send<InventoryCoinsChangedEvent>();
    Signals::Send<InventoryPowerUpChangedEvent>();
    Signals::Send<InventoryProgressChangedEvent>();
    Signals::Send<InventoryChestTokenChangedEvent>();
    Signals::Send<InventoryLivesChangedEvent>();
    Signals::Send<InventoryTimedChangedEvent>();
}

// --- timed items

std::optional<InventoryBase::Item> InventoryBase::GetLongestTimedItem(const std::string& timedItemId) {
    const Item* longest = nullptr;
    // Of items with equal counts the first stays, as only a larger one replaces it.
    for (auto& item : InventoryItems()->TimedItems)
        if (item.itemID == timedItemId && (!longest || item.count > longest->count)) longest = &item;
    // The caller gets a copy, which stays valid when the list of timed items grows.
    return longest ? std::optional(*longest) : std::nullopt;
}

int64_t InventoryBase::RemainingSeconds(const std::string& timedItemId) {
    auto item = GetLongestTimedItem(timedItemId);
    int64_t now = bases::ClientOperationManagerBase::ServerUtcTimeSeconds();
    // With an end at 1000 and a clock at 940 this leaves 60 seconds.
    int64_t left = item ? records::EndOfTimedItem(item->count) - now : 0;
    // The result is never 0: an item that ends this very second gives -1, as does one that is
    // missing.
    return left > 0 ? left : -1;
}

std::vector<InventoryBase::TimedItemID> InventoryBase::GetValidUnlimitedPreLevelBoosterItems() {
    std::vector<TimedItemID> valid;
    // The result keeps this order, whatever time each booster has left.
    for (auto id : {TimedItemID::UnlimitedBooster1, TimedItemID::UnlimitedBooster2, TimedItemID::UnlimitedBooster3})
        if (GetRemainingSecForTimedItem(id) > 0) valid.push_back(id);
    return valid;
}

// --- bundles

template <class F> static InventoryBase::Bundle FirstBundle(const Ref<InventoryItemList>& items, F fits) {
    // The bundles are dereferenced unchecked, which relies on AddBundle keeping null out. The one
    // returned is shared with the list, so changing it changes the stored bundle.
    for (auto& bundle : items->Bundles())
        if (fits(*bundle)) return bundle;
    return nullptr;
}

InventoryBase::Bundle InventoryBase::GetBundle(Source bundleType) {
    return FirstBundle(InventoryItems(), [&](auto& b) { return b.Source == bundleType; });
}

InventoryBase::Bundle InventoryBase::GetBundle(Source bundleType, const std::string& id) {
    return FirstBundle(InventoryItems(), [&](auto& b) { return b.Source == bundleType && b.Id == id; });
}

InventoryBase::Bundle InventoryBase::GetBundle(const std::string& bundleId) {
    return FirstBundle(InventoryItems(), [&](auto& b) { return b.Id == bundleId; });
}

InventoryBase::Bundle InventoryBase::GetBundleWithSourceData(Source bundleType, const std::string& sourceData) {
    return FirstBundle(InventoryItems(), [&](auto& b) {
        // An empty text matches the first bundle of the source.
        return b.Source == bundleType && b.SourceData.find(sourceData) != std::string::npos;
    });
}

std::vector<InventoryBase::Bundle> InventoryBase::GetBundles(Source bundleType) {
    // This is a copy of the list, so erasing from it leaves the stored bundles alone.
    auto bundles = InventoryItems()->Bundles();
    std::erase_if(bundles, [&](auto& b) { return b->Source != bundleType; });
    return bundles;
}

bool InventoryBase::ClaimBundle(const std::string& id, int64_t opTimestampInMs) {
    auto items = InventoryItems();
    // Without such a bundle nothing is marked or signalled. Otherwise the list has already
    // credited the items and removed the bundle.
    if (!items->ConsumeBundle(id, opTimestampInMs)) return false;
    SetInventoryDirty();
    // The list credits items without the AddItem of this class, so the signals by kind are still
    // missing at this point.
    RaiseAllItemChangedEvents();
    return true;
}

void InventoryBase::AddRewardBundle(const records::RewardBundle& bundle) {
    auto added = New<records::InventoryItemBundle>();
    // Turning the value back into text refuses input that parses without being the exact name.
    if (!TryParseEnum(bundle.source, added->Source) || ToString(added->Source) != bundle.source) {
        LogError("Failed to parse string '" + bundle.source + "' to a valid InventoryItemBundleSourceType");
        return;
    }
    added->Id = bundle.id;
    added->SourceData = bundle.sourceData.value_or("");
    added->Items = bundle.items;
    // The list ignores a bundle equal to one it holds. No item signal follows, because the
    // contents are credited only by ClaimBundle.
    InventoryItems()->AddBundle(added);
    SetInventoryDirty();
}

bool InventoryBase::ContainsRewardBundle(const std::string& bundleId) { return static_cast<bool>(GetBundle(bundleId)); }

bool InventoryBase::ContainsRewardBundleForEvent(records::EventType eventType) {
    Source source;
    // The source is read only after the lookup has filled it. An event type without a source gives
    // false.
    return bases::EventTypeExtensions::TryGetBundleSourceType(eventType, source) && GetBundle(source);
}

bool InventoryBase::HasNonEmptyRewardBundleForEvent(records::EventType eventType) {
    Source source;
    if (!bases::EventTypeExtensions::TryGetBundleSourceType(eventType, source)) return false;
    // Only the first bundle of the source is judged.
    auto bundle = GetBundle(source);
    return bundle && !bundle->Items.empty();
}

int InventoryBase::GetBundlesCountForBadges(const std::string& eventId, bool includeFinal) {
    auto& bundles = InventoryItems()->Bundles();
    return static_cast<int>(std::count_if(bundles.begin(), bundles.end(), [&](auto& b) {
        // With three bundles that name the event, one of them final, this counts 3 or, without the
        // final one, 2.
        return records::NamesEvent(b->Id, eventId) && (includeFinal || !records::IsFinalBundle(b->Id));
    }));
}

}  // namespace game::inventory

// What the player owns, without the keeping: the meta game's inventory adds storage, the server's operations and
// analytics. Every change is marked for saving and told by a signal.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/Initializable.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/inventory/InventoryItemList.h"

namespace game::events {
class FlowerCoopEvent;
class NimbraPassEvent;
class SeasonPassEvent;
}  // namespace game::events

namespace game::inventory {

class InventoryBase : public ConfigAsset,
                      public virtual runtime::IInitializable,
                      public contracts::IPlayerProgress,
                      public contracts::IEventInventory,
                      public contracts::IInventory {
public:
    using Item = records::InventoryItemStacked;
    using Bundle = Ref<records::InventoryItemBundle>;
    using Source = records::InventoryItemBundleSourceType;
    using PowerUpItemID = records::InventoryEnums::PowerUpItemID;
    using TimedItemID = records::InventoryEnums::TimedItemID;
    using contracts::IInventory::GetItemCount;  // -1 when there never was one
    using contracts::IInventory::SetItemCount;

    void Describe(Fields& f) override { f("m_useLevelEditorBot", m_useLevelEditorBot)("m_inventory", m_inventory); }

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }  // The store keeps its items.

    Ref<InventoryItemList> InventoryItems();

    // --- left to the derived class
    virtual Task<> ReloadForUserSwitchAsync() = 0;
    virtual void AddAvatar(int avatarID) = 0;
    virtual void UnlockPowerUpsFromPastLevels() = 0;
    virtual void UnlockAllPowerUps() = 0;
    virtual bool IsAnyPowerUpUnlocked() = 0;
    virtual void SetInventoryDirty() = 0;  // The store has changed and must be saved after the call.
    virtual records::ClientOperationResult ApplyInventoryPurchaseOperation(const std::string& productID) = 0;
    virtual records::ClientOperationResult ApplyClaimBundleOperation(const std::string& id, bool flagEventClaimed) = 0;
    virtual records::ClientOperationResult ApplyRemoveBundleOperation(const std::string& id) = 0;
    virtual void SendCurrencyGainAnalytics(int freeAmount, int paidAmount, const std::string& itemID,
                                           const records::BundleAnalyticsMetadata& metadata,
                                           const contracts::Parameters& additionalData = {}) = 0;
    virtual records::BundleAnalyticsMetadata GetBundleMetadata(const records::InventoryItemBundle& bundle) = 0;

    // --- counts as the game shows and checks them
    int GetCoins();
    int GetPaidCoins();
    int GetFreeCoins();
    int GetCurrentLevel() override;
    int GetSagaLevel() override;
    int GetSagaRewardProgress();
    int GetPlayerXp() override;
    int GetPlayerLevel() override;
    int GetPowerUpCount(PowerUpItemID powerUpType);
    int GetPreLevelBoosterCount(records::PreLevelBoosterID preLevelBoosterID);  // -1 when there never was one
    int GetEventItemCount(const std::string& itemId) override;
    int GetItemCount(records::ItemType itemType, const std::string& itemID) override;

    // In bundles that wait to be claimed; of one source, where it is named.
    template <class T> int GetItemCountInBundles(records::ItemType itemType, const T& itemId) {
        return CountInBundles({}, itemType, Text(itemId));
    }

    template <class T> int GetItemCountInBundles(Source source, records::ItemType itemType, const T& itemId) {
        return CountInBundles(source, itemType, Text(itemId));
    }

    // --- changes
    void SetItemCount(records::ItemType itemType, const std::string& itemID, int value) override;
    int AddItem(records::ItemType itemType, const std::string& itemID, int count, int64_t claimTimeStampInMs) override;
    bool ConsumeCount(records::ItemType itemType, const std::string& itemID, int count);  // Takes all of it or nothing.
    bool ConsumeEventItem(const std::string& itemId, int count) override;
    void ReplaceInventory(std::vector<Item> itemList, std::vector<Item> timedList, const std::vector<Bundle>& bundles);

    template <class T> void AddTokenRewards(int amount, const std::string& eventId) {
        m_tokenRewardHandler->AddTokenRewards<T>(amount, eventId);
    }

    std::vector<Item> GetConvertedItems(const std::vector<Item>& items);

    static void SendItemChangedEvent(records::ItemType itemType, const std::string& itemId);
    static void SendItemConsumedEvent(records::ItemType itemType, const std::string& itemID, int count);
    static void RaiseAllItemChangedEvents();

    // --- timed items, by their enumeration or id; of several with one id the longest counts
    std::optional<Item> GetLongestTimedItem(const std::string& timedItemId);

    std::optional<Item> GetTimedItem(TimedItemID id) override { return GetLongestTimedItem(ToString(id)); }

    template <class T> bool IsRunningTimedItem(const T& id) {  // An item whose time has passed counts, too.
        auto item = GetLongestTimedItem(Text(id));
        return item && item->count > 0;
    }

    template <class T> int64_t GetRemainingSecForTimedItem(const T& id) { return RemainingSeconds(Text(id)); }

    template <class T> double GetTimeSpanLeftForUnlimited(const T& id) {  // Returns seconds, or 0.
        return static_cast<double>(std::max<int64_t>(0, RemainingSeconds(Text(id))));
    }

    std::vector<TimedItemID> GetValidUnlimitedPreLevelBoosterItems();

    // --- bundles that wait to be claimed, in the order they came; null when there is none
    Bundle GetBundle(Source bundleType);
    Bundle GetBundle(Source bundleType, const std::string& id);
    Bundle GetBundle(const std::string& bundleId);
    // Looks for this text within the data.
    Bundle GetBundleWithSourceData(Source bundleType, const std::string& sourceData);
    std::vector<Bundle> GetBundles(Source bundleType);
    virtual bool ClaimBundle(const std::string& id, int64_t opTimestampInMs);  // Returns false if there is none.
    void AddRewardBundle(const records::RewardBundle& bundle) override;
    bool ContainsRewardBundle(const std::string& bundleId) override;
    bool ContainsRewardBundleForEvent(records::EventType eventType) override;
    bool HasNonEmptyRewardBundleForEvent(records::EventType eventType) override;
    int GetBundlesCountForBadges(const std::string& eventId, bool includeFinal) override;

    // Which power-up stands in which slot.
    static const std::vector<PowerUpItemID>& PowerUpIndexMapping() { return s_powerUpIndexMapping; }

    static void SetPowerUpIndexMapping(std::vector<PowerUpItemID> mapping) {
        s_powerUpIndexMapping = std::move(mapping);
    }

protected:
    bool m_isInit = false;
    Ref<InventoryItemList> m_inventory;  // It is made when it is first needed.
    bool m_useLevelEditorBot = false;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<contracts::IEventTokenRewardHandler> m_tokenRewardHandler;

private:
    static const std::string& Text(const std::string& id) { return id; }

    template <class T>
        requires std::is_enum_v<T>
    static std::string Text(T id) {
        return ToString(id);
    }

    int CountInBundles(std::optional<Source> source, records::ItemType itemType, const std::string& itemId);
    int64_t RemainingSeconds(const std::string& timedItemId);
    static std::vector<PowerUpItemID> s_powerUpIndexMapping;
};

}  // namespace game::inventory

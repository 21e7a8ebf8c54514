// What the player owns, kept with the player's preferences; five lives that never run out.
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IUserPrefs.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;
using records::InventoryStrings;
using records::ItemType;

class Inventory : public Object, public IInventory, public IPlayerProgress, public IEventInventory {
public:
    using IInventory::GetItemCount;
    using IInventory::SetItemCount;

    void SetItemCount(ItemType itemType, const std::string& itemID, int value) override {
        Counts().Set(Key(itemType, itemID), value);
        if (m_prefs) m_prefs->SetString(STORED_AS, ToJson(m_counts));
    }
    int GetItemCount(ItemType itemType, const std::string& itemID) override {
        return Counts().Get(Key(itemType, itemID), -1);
    }
    int GetCurrentLevel() override { return std::max(1, Progress(InventoryStrings::SagaLevel)); }
    int GetSagaLevel() override { return std::max(0, Progress(InventoryStrings::SagaLevel)); }
    int GetPlayerXp() override { return std::max(0, Progress(InventoryStrings::PlayerXP)); }
    int GetPlayerLevel() override { return std::max(0, Progress(InventoryStrings::PlayerLevel)); }
    records::ClientOperationResult ApplyInventoryOperation(ItemType itemType, int amount, const std::string& itemID,
                                                           const std::optional<ItemUseAnalyticsData>&) override {
        int count = std::max(0, GetItemCount(itemType, itemID)) + amount;
        if (count < 0) return records::ClientOperationResult::Fail;
        SetItemCount(itemType, itemID, count);
        return records::ClientOperationResult::Succeed;
    }
    void SendCurrencyUseAnalytics(int, int, const std::string&, const std::string&, const std::string&,
                                  const std::string&, const std::string&) override {}
    void SendItemGainAnalytics(const std::string&, const std::string&, int, const records::BundleAnalyticsMetadata&,
                               const Parameters&) override {}
    int AddItem(ItemType itemType, const std::string& itemID, int count, int64_t) override {
        SetItemCount(itemType, itemID, std::max(0, GetItemCount(itemType, itemID)) + count);
        return GetItemCount(itemType, itemID);
    }
    std::optional<records::InventoryItemStacked> GetTimedItem(records::InventoryEnums::TimedItemID) override {
        return {};
    }

    void AddRewardBundle(const records::RewardBundle&) override {}
    bool ContainsRewardBundle(const std::string&) override { return false; }
    bool ContainsRewardBundleForEvent(records::EventType) override { return false; }
    bool HasNonEmptyRewardBundleForEvent(records::EventType) override { return false; }
    int GetBundlesCountForBadges(const std::string&, bool) override { return 0; }
    bool ConsumeEventItem(const std::string& itemId, int count) override {
        return ApplyInventoryOperation(ItemType::EventItem, -count, itemId, {}) ==
               records::ClientOperationResult::Succeed;
    }
    int GetEventItemCount(const std::string& itemId) override { return GetItemCount(ItemType::EventItem, itemId); }

private:
    static constexpr const char* STORED_AS = "StandInInventory";
    static std::string Key(ItemType type, const std::string& id) { return ToString(type) + "/" + id; }
    int Progress(const std::string& id) { return GetItemCount(ItemType::Progress, id); }
    OrderedMap<std::string, int>& Counts() {  // read when first needed: the preferences know their player by then
        if (std::exchange(m_read, true) || !m_prefs) return m_counts;
        try {
            m_counts = FromJson<OrderedMap<std::string, int>>(m_prefs->GetString(STORED_AS, "{}"));
        } catch (const JsonError& e) { LogWarning(e.what()); }
        return m_counts;
    }
    Inject<IUserPrefs> m_prefs{Optional};
    OrderedMap<std::string, int> m_counts;
    bool m_read = false;
};

class CoreProgress : public Object, public ICoreProgress {
public:
    int PlayerLevel() override { return m_inventory->GetPlayerLevel(); }
    int CurrentSagaLevel() override { return m_inventory->GetSagaLevel(); }
    int PlayerXp() override { return m_inventory->GetPlayerXp(); }
    int CurrentLevelNumber() override { return m_inventory->GetCurrentLevel(); }
    void SetCurrentLevelNumber(int levelNumber) override {
        m_inventory->SetItemCount(ItemType::Progress, InventoryStrings::SagaLevel, levelNumber);
    }

private:
    Inject<IInventory> m_inventory;
};

class Lives : public Object, public ILifeManager {
public:
    Ref<IInventory> Inventory() override { return m_inventory; }
    void SetInventory(const Ref<IInventory>& inventory) override {
        static_cast<Ref<IInventory>&>(m_inventory) = inventory;
    }
    int CurrentMaxLifeAmount(bool) override { return 5; }
    void ConsumeLivesProducts(bool) override {}
    void ConsumeLifeReward(records::AddLifeUpdateMode) override {}

private:
    Inject<IInventory> m_inventory;
};

void InstallInventory(Container& c) {
    c.Single<standins::Inventory, IInventory, IPlayerProgress, IEventInventory>();
    c.Single<CoreProgress, ICoreProgress>();
    c.Single<Lives, ILifeManager>();
}
STAND_IN(InstallInventory);

}  // namespace
}  // namespace game::standins

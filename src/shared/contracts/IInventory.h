// What the player owns: counts by kind and id.
//   int hammers = m_inventory->GetItemCount(ItemType::PowerUp, InventoryEnums::PowerUpItemID::Hammer);
#pragma once
#include <optional>

#include "foundation/records/Items.h"
#include "foundation/records/enums/ServerEnums.h"
#include "shared/contracts/Parameters.h"

namespace game::contracts {

struct ItemUseAnalyticsData;

class IInventory {
public:
    virtual ~IInventory() = default;
    virtual void SetItemCount(records::ItemType itemType, const std::string& itemID, int value) = 0;
    virtual int GetCurrentLevel() = 0;  // Returns the level to play next, counted from 1.
    virtual int GetSagaLevel() = 0;
    virtual int GetPlayerXp() = 0;
    virtual int GetPlayerLevel() = 0;
    // Returns -1 if the player never had the item. For a timed item it returns the end, in seconds since 1970, UTC.
    virtual int GetItemCount(records::ItemType itemType, const std::string& itemID) = 0;
    // Changes the count on the server too. A negative amount uses items up and is reported to analytics.
    virtual records::ClientOperationResult ApplyInventoryOperation(
        records::ItemType itemType, int amount, const std::string& itemID,
        const std::optional<ItemUseAnalyticsData>& itemUseAnalyticsData) = 0;
    virtual void SendCurrencyUseAnalytics(int amount, int purchasedAmount, const std::string& itemID,
                                          const std::string& action, const std::string& subAction1,
                                          const std::string& subAction2, const std::string& sourceId) = 0;
    virtual void SendItemGainAnalytics(const std::string& itemCategory, const std::string& itemName, int amount,
                                       const records::BundleAnalyticsMetadata& metadata,
                                       const Parameters& additionalData = {}) = 0;
    // Returns the new count, or 0 if the item went elsewhere, as event tokens do.
    virtual int AddItem(records::ItemType itemType, const std::string& itemID, int count,
                        int64_t claimTimeStampInMs) = 0;
    virtual std::optional<records::InventoryItemStacked> GetTimedItem(records::InventoryEnums::TimedItemID id) = 0;

    // The built-in items go by the names of their enumerations.
    template <class T>
        requires std::is_enum_v<T>
    void SetItemCount(records::ItemType itemType, T itemID, int value) {
        SetItemCount(itemType, ToString(itemID), value);
    }

    template <class T>
        requires std::is_enum_v<T>
    int GetItemCount(records::ItemType itemType, T itemID) {
        return GetItemCount(itemType, ToString(itemID));
    }
};

class ICoreProgress {  // Holds how far the player has come.
public:
    virtual ~ICoreProgress() = default;
    virtual int PlayerLevel() = 0;
    virtual int CurrentSagaLevel() = 0;
    virtual int PlayerXp() = 0;
    virtual int CurrentLevelNumber() = 0;
    virtual void SetCurrentLevelNumber(int levelNumber) = 0;
};

class ILifeManager {
public:
    virtual ~ILifeManager() = default;
    virtual Ref<IInventory> Inventory() = 0;
    virtual void SetInventory(const Ref<IInventory>& inventory) = 0;
    virtual int CurrentMaxLifeAmount(bool includeOverrideMaxLives) = 0;
    virtual void ConsumeLivesProducts(bool claimingRewardBundle) = 0;
    // Turns won lives into lives to play with.
    virtual void ConsumeLifeReward(records::AddLifeUpdateMode updateMode) = 0;
};

}  // namespace game::contracts

// What the player owns, kept with the player's preferences; nothing is asked of a server. Five lives never run out.
#include "framework/runtime/StartUp.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/bases/SyncManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;
using records::ClientOperationResult;
using records::InventoryStrings;
using records::ItemType;

class Inventory : public inventory::InventoryBase,
                  public IInitialize,
                  public ILateTickable,
                  public runtime::IInitializableWithInit {
public:
    void Init() override { m_isInit = true; }

    void Initialize() override {
        m_isInit = true;
        if (!m_prefs) return;
        m_prefs->OnInit().Add(this, &Inventory::Load);
        m_prefs->OnBeforeSave().Add(this, &Inventory::LateTick);
        if (m_prefs->IsInit()) Load();
    }

    void LateTick() override {
        if (!m_dirty || !m_prefs || !m_prefs->IsInit()) return;
        m_dirty = false;
        m_prefs->SetString(STORED_AS, ToJson(*InventoryItems(), /*indented=*/false, JsonForm::Plain));
    }

    void SetInventoryDirty() override { m_dirty = true; }

    ClientOperationResult ApplyInventoryOperation(ItemType itemType, int amount, const std::string& itemID,
                                                  const std::optional<ItemUseAnalyticsData>&) override {
        if (amount < 0)
            return ConsumeCount(itemType, itemID, -amount) ? ClientOperationResult::Succeed
                                                           : ClientOperationResult::Fail;
        if (amount > 0) AddItem(itemType, itemID, amount, 0);
        return ClientOperationResult::Succeed;
    }

    ClientOperationResult ApplyInventoryPurchaseOperation(const std::string& productID) override {
        auto product = m_gameParameters->GetIngameProduct(productID);
        if (!product || !ConsumeCount(product->costItemType, product->costItemID, product->costAmount))
            return ClientOperationResult::Fail;
        AddItem(product->itemType, product->itemID, product->amount, 0);
        return ClientOperationResult::Succeed;
    }

    ClientOperationResult ApplyClaimBundleOperation(const std::string& id, bool) override {
        return ClaimBundle(id, 0) ? ClientOperationResult::Succeed : ClientOperationResult::Fail;
    }

    ClientOperationResult ApplyRemoveBundleOperation(const std::string&) override {
        return ClientOperationResult::Succeed;
    }

    Task<> ReloadForUserSwitchAsync() override {
        Load();
        return CompletedTask();
    }

    void AddAvatar(int) override {}

    void UnlockPowerUpsFromPastLevels() override {}

    void UnlockAllPowerUps() override {}

    bool IsAnyPowerUpUnlocked() override { return true; }

    void SendCurrencyUseAnalytics(int, int, const std::string&, const std::string&, const std::string&,
                                  const std::string&, const std::string&) override {}

    void SendCurrencyGainAnalytics(int, int, const std::string&, const records::BundleAnalyticsMetadata&,
                                   const Parameters&) override {}

    void SendItemGainAnalytics(const std::string&, const std::string&, int, const records::BundleAnalyticsMetadata&,
                               const Parameters&) override {}

    records::BundleAnalyticsMetadata GetBundleMetadata(const records::InventoryItemBundle&) override { return {}; }

private:
    static constexpr const char* STORED_AS = "Inventory";

    void Load() {
        try {
            ReadJson(Json::Parse(m_prefs->GetString(STORED_AS, "{}")), *InventoryItems(), nullptr, JsonForm::Plain);
        } catch (const JsonError& e) { LogError(e.what()); }
        m_dirty = false;
        if (m_prefs->HasString(STORED_AS)) return;
        for (auto& item : m_gameParameters->Data()->startingInventoryItems)
            SetItemCount(ParseEnum<ItemType>(item.ItemType()), item.itemID, item.count);
    }

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<IUserPrefs> m_prefs;
    bool m_dirty = false;
};

class Lives : public bases::LifeManagerBase {
public:
    int CurrentMaxLifeAmount(bool) override { return 5; }

    void ConsumeLivesProducts(bool) override {}

    void ConsumeLife() override {}

    int GetLives(bool) override { return 5; }

    void AddLives(int, bool, bool, bool) override {}

    void AddLives(int, records::AddLifeUpdateMode, bool) override {}

    bool IsUnlimitedLivesEnabled() override { return false; }

    void ConsumeLifeRefillProduct(const parameters::IngameProduct&, const std::string&, const std::string&) override {}

    float GetSecondsToNextLife() override { return -1; }
};

class Sync : public bases::SyncManager, public IInitialize {
public:
    void Initialize() override { Signals::Connect<LevelCompleted>(this, &Sync::GrantCollectedCoins); }

    void CompleteLevel(int level, records::LevelType levelType, records::DifficultyLabelType) override {
        if (levelType == records::LevelType::Saga) m_progress->SetCurrentLevelNumber(level + 1);
    }

    void Flush() override {}

private:
    void GrantCollectedCoins(LevelCompleted& level) {
        m_inventory->ApplyInventoryOperation(ItemType::Currency, level.CollectedCoins,
                                             InventoryStrings::CurrencyHardCoin, {});
    }

    Inject<ICoreProgress> m_progress;
    Inject<IInventory> m_inventory;
};

void InstallInventory(Container& c) {
    c.Single<standins::Inventory, inventory::InventoryBase, IInventory, IPlayerProgress, IEventInventory>();
    c.Single<Lives, bases::LifeManagerBase, ILifeManager>();
    c.Single<Sync, bases::SyncManager>();
}

STAND_IN(InstallInventory);
START_UP(6, IInventory);

}  // namespace
}  // namespace game::standins

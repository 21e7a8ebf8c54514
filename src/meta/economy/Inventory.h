// Inventory is what the player owns. Each change that the game makes is an operation for the game server, whose answers
// replace the whole store. The copy in the preferences serves until the next answer, and offline.
#pragma once
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/inventory/InventoryBase.h"

namespace game::contracts {
class IPowerUpsTutorialDataContainer;
}  // namespace game::contracts

namespace game::server {
class ClientOperationManager;
}

namespace game::services {
class AnalyticsActionsMetadataRegister;
}

namespace game::economy {

class Inventory : public inventory::InventoryBase,
                  public runtime::IInitializableWithInitCallback,
                  public contracts::ILandingScreenEventSource {
public:
    struct AvatarUnlockMessage {
        bool IsOpen = false;  // True if the avatar was new, and its popup has opened.
    };

    // While this preference is 1, the next login repeats its flush until the server answers.
    static constexpr const char* MANDATORY_SYNC_KEY = "MandatorySync";

    void Init(Action<Ref<runtime::IInitializable>> onComplete) override;
    void BeforeReset() override;
    void Reset() override;
    void Load(bool flushWithServer);
    void Save();
    void SetInventoryDirty() override;  // All changes of one frame are written together, at its end.
    Task<> ReloadForUserSwitchAsync() override;

    records::ClientOperationResult ApplyInventoryOperation(
        records::ItemType itemType, int amount, const std::string& itemID,
        const std::optional<contracts::ItemUseAnalyticsData>& itemUseAnalyticsData) override;
    records::ClientOperationResult ApplyInventoryPurchaseOperation(const std::string& productID) override;
    records::ClientOperationResult ApplyClaimBundleOperation(const std::string& id, bool flagEventClaimed) override;
    records::ClientOperationResult ApplyRemoveBundleOperation(const std::string& id) override;

    void AddAvatar(int avatarID) override;
    void UnlockPowerUpsFromPastLevels() override;
    void UnlockAllPowerUps() override;
    bool IsAnyPowerUpUnlocked() override;

    void SendCurrencyUseAnalytics(int amount, int purchasedAmount, const std::string& itemID, const std::string& action,
                                  const std::string& subAction1, const std::string& subAction2,
                                  const std::string& sourceId) override;
    void SendCurrencyGainAnalytics(int freeAmount, int paidAmount, const std::string& itemID,
                                   const records::BundleAnalyticsMetadata& metadata,
                                   const contracts::Parameters& additionalData = {}) override;
    void SendItemGainAnalytics(const std::string& itemCategory, const std::string& itemName, int amount,
                               const records::BundleAnalyticsMetadata& metadata,
                               const contracts::Parameters& additionalData = {}) override;
    records::BundleAnalyticsMetadata GetBundleMetadata(const records::InventoryItemBundle& bundle) override;

    // This step of the landing screen reports the balance of coins, once in each run of the game.
    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

private:
    void ReadStore();
    void GiveStartStock();
    void OnUserSwitched();
    void SaveIfNeeded();
    Routine SaveAtEndOfFrame();
    void UpdatePowerUpOrder();
    void SendGain(const char* eventName, contracts::Parameters parameters,
                  const records::BundleAnalyticsMetadata& metadata, const contracts::Parameters& additionalData);

    bool m_needsSaving = false, m_hasSentBalance = false;
    RoutineHandle m_scheduledSave;
    std::vector<Token> m_subscriptions;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<bases::PlayerProfileBase> m_playerProfile;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IPowerUpsTutorialDataContainer> m_powerUpsTutorialData;
    Inject<services::AnalyticsActionsMetadataRegister> m_metadataRegister;
    Inject<analytics::AnalyticsManager> m_analytics;
};

}  // namespace game::economy

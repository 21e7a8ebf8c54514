// PlayerState builds the block of values that every analytics event carries. It asks each service anew for each event.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/enums/ItemEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/IAnalyticsManager.h"

namespace game::contracts {
// These names are enough for the Inject members below. PlayerState.cpp calls the methods and
// therefore needs the full definitions.
class IAgeRestrictions;
class IChargedBoosterAnalytics;
class IClientOperationManager;
class IDailyRewardsController;
class IEventHubAnalyticsSource;
class IExpertModeAnalytics;
class ILeagueAnalytics;
class ILevelLibrary;
class IOsprinServiceServiceLocator;
class IPhotoshootAnalytics;
class IPiggyBankAnalytics;
class IRollingOfferAnalytics;
class ISuperBombAnalytics;
}  // namespace game::contracts

namespace game::analytics {

// Keeps no gathered values between calls: Build creates a Block, the private Add methods fill it,
// and its values are returned.
class PlayerState : public Object {
public:
    // Both values stay 0 when there is no run, so position 0 is never a real place in it.
    struct RunPosition {
        int position = 0, level = 0;  // The position counts from 1.
    };

    // A failure is logged, and the values that were gathered before it are returned.
    contracts::Parameters Build(const std::optional<contracts::CurrentLevelInfo>& levelInfo);

    RunPosition GetExpertModeRunPosition();
    int GetItemBalanceWithBundle(records::ItemType itemType, const std::string& itemId);
    std::vector<std::string> GetActiveOffersProductIds();
    // Appends to the caller's list and leaves the existing entries where they are.
    void AddActiveGifts(std::vector<std::string>& names);

private:
    // Defined in PlayerState.cpp. The methods below take it by reference, so this declaration is
    // enough for them.
    class Block;

    // Each of these methods may leave out keys that do not apply, but none may add a key that
    // another one has added.
    void AddProgress(Block& block);
    void AddBalances(Block& block);
    void AddAccounts(Block& block);
    void AddGameMode(Block& block);
    void AddStreaks(Block& block);
    void AddTeamAndMedals(Block& block);
    void AddBoostersAndAvatars(Block& block);
    void AddSettings(Block& block);
    void AddOffersAndEvents(Block& block);
    void AddModifiers(Block& block);

    // Build checks that this is initialized before it gathers anything.
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::ICoreManager> m_coreManager;
    // Used only in expert mode, to find the name of a level by its number.
    Inject<contracts::ILevelLibrary> m_levels;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    // Also asked outside its own mode, for the highest saga level and for the event level name.
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    // Gives two modes: the analytics mode selects what is reported, while the active mode only
    // helps to place the player in an expert run.
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IEventHubAnalyticsSource> m_eventHub;
    Inject<contracts::IPhotoshootAnalytics> m_photoshoot;
    Inject<contracts::IExpertModeAnalytics> m_expertMode;
    Inject<contracts::ILeagueAnalytics> m_league;
    Inject<contracts::IChargedBoosterAnalytics> m_chargedBooster;
    Inject<contracts::ISuperBombAnalytics> m_superBomb;
    Inject<contracts::IRollingOfferAnalytics> m_rollingOffer;
    Inject<contracts::IPiggyBankAnalytics> m_piggyBank;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
    Inject<contracts::ITeamManager> m_teamManager;
    Inject<contracts::IInboxManager> m_inboxManager;
    Inject<contracts::IClientOperationManager> m_clientOperationManager;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<contracts::IPlayerProfile> m_playerProfile;
    Inject<contracts::IDailyRewardsController> m_dailyRewardsController;
    Inject<contracts::IOfferManager> m_offerManager;
    Inject<contracts::IAccessibilityManager> m_accessibilityManager;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::ICoreModifiersManagerForCore> m_coreModifiersManager;
    Inject<contracts::IOsprinServiceServiceLocator> m_serviceLocator;
    Inject<contracts::IAgeRestrictions> m_ageRestrictions;
    Inject<contracts::IGameNotificationsManager> m_notificationsManager;
    Inject<contracts::IAudioSettingsService> m_audioSettings;
    Inject<parameters::GameParametersBase> m_gameParameters;
    // Balances combine its item counts with what still waits in unclaimed bundles.
    Inject<inventory::InventoryBase> m_inventory;
};

}  // namespace game::analytics

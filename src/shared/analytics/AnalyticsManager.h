// AnalyticsManager is the only way by which analytics events leave the game. It adds the player's state to each event
// and hands it to the platform, which owns the delivery. The senders of single events are in AnalyticsEvents.cpp.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/IAnalyticsManager.h"

namespace game::contracts {
class ICrashlyticsPlayerHistory;
class IMachineLearning;
class IOsprinServiceServiceLocator;
}  // namespace game::contracts

namespace game::records {
struct CoreLevelAnalyticsData;
}

namespace game::ui {
struct PopupOpenedAnalyticsEvent;
}

namespace game::analytics {

class PlayerState;

struct PurchaseAnalyticsData {
    std::string OfferPurchased, OfferPrice, OfferNumber, OfferLength, CampaignID, OfferTier, EventName;
    contracts::Parameters AdditionalData;
};

// What analytics need of a product of the store.
struct RecommendedProduct {
    std::vector<std::string> RecommendationIds;  // One for each management rule; empty where a rule has none.
    std::string Price;
};

class AnalyticsManager : public Object,
                         public IInitialize,
                         public contracts::IAnalyticsManager,
                         public contracts::ILevelStartAnalytics {
public:
    using Parameters = contracts::Parameters;

    void Initialize() override;

    // Where the event and the player's state have the same key, the state's value is sent.
    void SendAnalyticsEvent(const std::string& eventName, const Parameters& parameters) override;
    // Here the event's own value is sent.
    void SendAnalyticEventWithPriority(const std::string& eventName, const Parameters& parameters);
    Parameters GetPlayerState();

    // These records of the last loaded level are kept for the device, whoever plays.
    std::string GetLastLoadedLevelPath() override;
    void SetLastLoadedLevelPath(const std::string& levelPath) override;
    std::optional<contracts::CurrentLevelInfo> GetCachedCurrentLevelInfo() override;
    void AddLoadedLevelInfo() override;
    void CacheLoadedLevelInfo(const records::CoreLevelAnalyticsData& data, const std::string& levelTag);
    static bool HasCurrentLevelInfo();

    void SendLevelStartAnalytics(float levelLoadTimeInSeconds) override;
    void SendLevelStartImpressions(records::LevelContentType contentType) override;
    void SetCrashReportKeys(const std::string& levelName, const std::string& levelVersion,
                            const std::string& levelTag) override;
    void SendItemUseAnalytics(const contracts::ItemUseAnalyticsData& data) override;
    void SendOfferPurchasedAnalytics(const PurchaseAnalyticsData& data);
    void SendOsprinServicePaymentActAnalytics(int gainedPaidCurrency);
    void SendImpressionEvent(const RecommendedProduct& product);
    void SendConversionEvent(const RecommendedProduct& product);
    void SendSocialSignupAnalytics(const std::string& socialNetwork, const std::string& socialId);

private:
    void SendEvent(const std::string& eventName, const Parameters& parameters);
    void OnPopupOpened(const ui::PopupOpenedAnalyticsEvent& e);
    static void AddLevelPathToHistory(const std::string& levelPath);

    Inject<PlayerState> m_playerState;
    Inject<CrashlyticsKeys> m_crashlyticsKeys;
    Inject<contracts::ICrashlyticsPlayerHistory> m_crashlyticsPlayerHistory;
    Inject<contracts::IOsprinServiceServiceLocator> m_serviceLocator;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IMachineLearning> m_machineLearning;
    Inject<contracts::ILeaguesDataProvider> m_leaguesDataProvider;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    std::optional<contracts::CurrentLevelInfo> m_currentLevelInfo;
};

}  // namespace game::analytics

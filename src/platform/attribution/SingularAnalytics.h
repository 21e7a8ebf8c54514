// SingularAnalytics derives attribution events from the game's signals: payments, levels, days and time played.
#pragma once
#include "engine/core/Container.h"
#include "platform/attribution/SingularEvents.h"
#include "shared/Forward.h"

namespace game::contracts {
struct AdFinishedEvent;
class ITimeAnalytics;
struct EventLeaderboardRewardClaimedSignal;
}  // namespace game::contracts

namespace game::parameters {
struct SingularServiceParameters;
}  // namespace game::parameters

namespace game::attribution {

class ISingularAnalytics {  // It listens from the end of a login until the logout.
public:
    virtual ~ISingularAnalytics() = default;
    virtual void Initialize() = 0;
    virtual void Dispose() = 0;
};

// Keeps the parameters that the game started with. A configuration that arrives later does not change them.
class SingularSettings : public Object, public IInitialize {
public:
    void Initialize() override;

    Ref<parameters::SingularServiceParameters> Parameters;  // Without them there are no thresholds.

private:
    Inject<parameters::GameParametersBase> m_gameParameters;
};

class SingularAnalytics : public Object, public ISingularAnalytics {
public:
    static constexpr const char* KEY = "Key";  // The preference that holds the history.

    void Initialize() override;
    void Dispose() override;

    bool IsInit() const { return m_initialized; }

private:
    using History = SingularUserHistory;
    using Flag = bool History::*;

    void OnPayment(const contracts::PaymentMessage& message);
    void OnLevelCompleted(const contracts::LevelCompleted& signal);
    void OnLevelFailed();
    void OnSessionStarted();
    void OnItemsConsumed(const contracts::InventoryItemsConsumed& signal);
    void OnIAPAttempt();
    void OnShopOpened();
    void OnEventLeaderboardRewardClaimed(const contracts::EventLeaderboardRewardClaimedSignal& signal);
    void OnAdsViewed(const contracts::AdFinishedEvent& signal);
    void OnExtraMove();
    void OnJoinedTeam();
    void OnStoreTrade();
    void OnBoosterActivated();
    void OnNimbraPassTierReached(int tier);
    void OnTrackTimeSpent(double seconds);

    void SendDollarsSpent(float usdPrice);
    void TrackPlayerSkill(const contracts::LevelCompleted& signal, History& history);
    void SendLevelEvents(int level, const History& history);
    void SendLevelMilestone(int level, History& history);
    void SendLevelPassed(int level, const History& history);
    void SendLevelPassedOrIAP(int level, const History& history);
    void TrackDays(History& history);

    void SendAnalytics(SingularEvents event, std::optional<int> value = {});
    void SetEvent(SingularEvents event, History& history, Flag flag);  // Sends the event once for each player.
    void IncreaseTrackedEvent(SingularEvents event, History& history, int amount);
    void IncreaseOrCacheEvent(SingularEvents event, int amount, History& history);
    void SendCoreEvents(History& history);
    void UpdateBoosterAverage(History& history);
    bool IsTracked(SingularEvents event, const History& history) const;
    int NextTrigger(SingularEvents event, const History& history) const;  // Returns -1 if there is none.

    History GetUserSingularHistory() const;
    void SetUserSingularHistory(const History& history);

    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<SingularSettings> m_settings;
    Inject<contracts::ITimeAnalytics> m_timeAnalytics;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::IGameModeService> m_gameModeService;
    bool m_initialized = false;
    std::vector<Token> m_subscriptions;
    OrderedMap<SingularEvents, int> m_coreEventsCache;  // Amounts wait here until the level ends.
    double m_secondsTracked = 0;
    float m_minutesTracked = 0;
};

}  // namespace game::attribution

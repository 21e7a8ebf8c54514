// The kite festival: levels that are won in a row make a flight worth more. A launch keeps its score, a loss costs it.
// The kept score opens chests, and after some of them a leaderboard.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/SinglePlayerEvent.h"
#include "shared/Forward.h"

namespace game::events::kite {

class KiteFestivalEventManager;

// Prices are scores from the start of the event. A tier is the way from one price to the next, and counts from 0.
struct KiteFestivalUtils {
    using Prices = std::vector<int>;

    static int GetRewardLevelForScore(int score, const Prices& prices);  // The number of prices that are reached.
    static std::vector<int> GetEarnedRewardsForTier(int lastShownTier, int score, const Prices& prices);
    static int GetRewardCumulativeCurrentPrice(int tier, const Prices& prices);  // The length of a tier.
    static std::vector<float> GetEarnedPricesForTier(int tier, int lastShownTier, const Prices& prices);
    static int CalculateScoreWithinTheTier(int tier, int score, const Prices& prices);
};

struct WinsMilestone {
    int MilestoneIndex = 0;  // It is -1 for the start of the bar, before the first win.
    int MilestoneScore = 0;  // The worth of a flight after so many wins.
};

struct KiteFestivalEventState : CoreEventState {  // CurrentScore is the score of all launches.
    int FirstLevelPlayed = 0;
    int UnsubmittedScore = 0, LevelsComplete = 0;  // The flight: its score, and the wins in a row.
    int TotalCumulativeScore = 0, TotalLevelsComplete = 0, SubmitsDone = 0;
    int LastShownTier = 0;  // The number of chests that the player has opened.
    int LastConsecutiveWinsSeen = 0, LastConsecutiveWinsSeenInBadge = 0;
    std::vector<int> MinutesLeftBasedRemindersHandled;
    int LeaderboardBasedReminderHandledLastOnLevel = 0;

    void Describe(Fields& f) override;
};

class KiteFestivalEvent : public LevelCollectionEvent {
public:
    std::vector<SinglePlayerEventReward> milestoneRewards;
    std::vector<int> scorePerLevel;  // The worth of a flight after one win, two wins and so on.
    int scoreAddition = 0;           // It is added for each win beyond that list.
    int milestonesRequiredForLeaderboard = 0;
    int showPopupAfterConsecutiveWins = 0, showBadgeNotificationAfterConsecutiveWins = 0;

    KiteFestivalEvent() { eventType = records::EventType::KiteFestival; }

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "KiteFestival"; }

    std::string TokenPrefix() const override { return "+"; }

    bool DontClearOnEnd() const override { return true; }

    int BadgeProgress() const override;
    int BadgePosition() const override;

    int NotificationCount() const override { return 0; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    std::pair<std::string, std::string> GetTriggerDataForPopupAnalytics() const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastRewardClaimed) const override;

    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override {
        return GetProgressAnalyticsParameters(-1);
    }

    int GetScoreForLevel(int completedLevels) const;
    KiteFestivalUtils::Prices Prices() const;
    int PriceOfLeaderboard() const;

private:
    Ref<KiteFestivalEventManager> OwnManager() const;
};

class KiteFestivalEventManager : public EventManagerBase<KiteFestivalEvent, KiteFestivalEventState>,
                                 public ILeaderboardAnalytics,
                                 public IWinstreakAnalytics,
                                 public ITokenRewardsAnalytics {
public:
    using Evt = const KiteFestivalEvent&;
    using Saving = Task<EventRequestResponse>;
    static constexpr const char* SUBMIT_OPERATION = "KiteScoreSubmit";

    // These two are not stored. The badge sets them at each visit of the home screen.
    bool ReminderShownOnThisVisitToMetaScreen = false;
    std::pair<std::string, std::string> AnalyticsTriggerOnThisVisitToMetaScreen;

    KiteFestivalEventManager() : EventManagerBase("KiteFestivalEventManager", records::EventType::KiteFestival) {}

    void DropPlayer() override;

    // --- what the launched score has reached
    int GetRewardLevel(Evt evt);
    std::vector<int> GetEarnedRewards(Evt evt);  // The chests that are reached, but were not opened yet.
    int GetCurrentScoreWithinTheTier(Evt evt, int tier);
    bool IsLeaderboardUnlocked(Evt evt);
    bool CanUnlockLeaderboard(Evt evt);   // True if a launch would open it now.
    bool HasScoreInLeaderboard(Evt evt);  // The server has placed the player.

    // --- the flight
    int GrowthOfLastWin(Evt evt);
    // The steps of the bar. A streak of more than 30 wins begins a few steps before the present one.
    std::vector<WinsMilestone> GetMilestonesForWinsBar(Evt evt, int levelsComplete, int previousTiersToShowCount);
    bool RequiresToShowLossAversion(Evt evt);
    bool ShouldShowNotification(Evt evt);
    Saving SetLevelComplete(const std::string& eventId);
    Saving SetLevelFailed(const std::string& eventId);
    Saving SubmitScore(std::string eventId, CancelToken ct = {});

    // --- what the player has seen
    int GetBundlesCount(const std::string& eventId);
    Saving SetLastTierShown(const std::string& eventId, int value);
    Saving SetLastPopupShown(const std::string& eventId);

    // --- the protection of win streaks
    bool WinStreakResetConditionsAreMet(const std::string& eventId) override;
    void ResetWinStreak(const std::string& eventId) override;
    Saving RestoreWinStreak(std::string eventId, int streak, CancelToken ct = {}) override;

    // --- analytics
    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override;
    int GetLeaderboardPosition(const Event& evt) override;

    std::string GetLoseStreakEffect(const Event&) override { return "lose_score"; }

    int TokenRequiredNextReward(const Event&) override { return -1; }

    int GetTokenBalance(const Event& evt) override;

protected:
    bool Accepts(const Event& evt) const override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string EventStateKey() const override { return "KiteFestivalState"; }

    bool IsEventJoined(const Event&) override { return true; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

private:
    Inject<contracts::IEventInventory> m_inventory;
};

}  // namespace game::events::kite

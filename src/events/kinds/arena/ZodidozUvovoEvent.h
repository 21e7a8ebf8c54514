// The archery arena: won levels earn points in a leaderboard, and a win streak multiplies them.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/SinglePlayerEvent.h"
#include "shared/Forward.h"

namespace game::events::arena {

class ZodidozUvovoEventManager;

class ZodidozUvovoEvent : public LevelCollectionEvent {
public:
    std::vector<SinglePlayerEventReward> milestoneRewards;
    int unlimitedLivesDurationMinutes = 0, groupSize = 0;
    std::map<std::string, int> levelDifficultyMultipliers;
    std::vector<int> winStreakMultipliers;  // A streak longer than the list uses the last entry.

    ZodidozUvovoEvent() { eventType = records::EventType::ZodidozUvovo; }

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "ZodidozUvovoEvent"; }

    bool DontClearOnEnd() const override { return true; }

    int NotificationCount() const override;
    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;

    bool HasMilestoneRewards() const { return !milestoneRewards.empty(); }

    int GetTokenMultiplier() const;
    int GetScoreForDifficulty(int difficulty) const;
    int GetMultipliedScoreForDifficulty(int difficulty) const;

private:
    Ref<ZodidozUvovoEventManager> ArenaManager() const;
};

struct ZodidozUvovoEventState : CoreEventState {
    bool InfogramShown = false;
    int WinStreak = 0, ScoreOnLastVisitToMainPopup = 0, WinStreakOnLastVisitToMainPopup = 0;
    int64_t PlayerStartedTime = 0;  // The time of the first points in milliseconds, or 0.

    void Describe(Fields& f) override;
};

class ZodidozUvovoEventManager : public EventManagerBase<ZodidozUvovoEvent, ZodidozUvovoEventState>,
                                 public ILeaderboardAnalytics,
                                 public IMilestoneAnalytics,
                                 public ITokenRewardsAnalytics,
                                 public IWinstreakAnalytics {
public:
    using Saving = Task<EventRequestResponse>;

    // These two belong to the badge's status panel, and are not stored.
    int MultiplierWhenBadgeShownLastTime = 0;
    bool IsShowingBadgeDecorator = false;

    ZodidozUvovoEventManager() : EventManagerBase("ZodidozUvovoEventManager", records::EventType::ZodidozUvovo) {}

    void DropPlayer() override;

    Ref<ZodidozUvovoEvent> GetEvent();  // An ended event comes before a running one. It is null before the start.
    int GetMultiplier(const ZodidozUvovoEvent& evt);
    int GetCurrentMilestone(const ZodidozUvovoEvent& evt);  // It counts the leading milestones that are reached.
    int GetBundlesCount(const std::string& eventId);

    Saving AddScore(const std::string& eventId, int scoreToAdd);
    Saving OnLevelFailed(const std::string& eventId);
    Saving SaveVisitToMainPopup(const std::string& eventId);
    Saving SetInfogramShown(const std::string& eventId);
    Saving RestoreWinStreak(std::string eventId, int streak, CancelToken ct = {}) override;

    void ResetWinStreak(const std::string& eventId) override { OnLevelFailed(eventId).Forget(); }

    // --- analytics
    contracts::Parameters GetProgressAnalytics(const ZodidozUvovoEvent& evt);
    int GetOpponentCount(const Event& evt) override;
    int GetLeaderboardPosition(const Event& evt) override;
    int MilestoneRewardsTotal(const Event& evt) override;
    int TokenRequiredNextReward(const Event& evt) override;

    std::string GetOpponentType(const Event&) override { return "player"; }

    int MilestoneRewardUnlock(const Event& evt) override { return GetCurrentMilestone(Typed(evt)); }

    int GetTokenBalance(const Event& evt) override { return GetEventState(evt)->CurrentScore; }

    std::string GetLoseStreakEffect(const Event&) override { return "lose_multiplier"; }

protected:
    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

private:
    Inject<contracts::IEventInventory> m_inventory;
};

}  // namespace game::events::arena

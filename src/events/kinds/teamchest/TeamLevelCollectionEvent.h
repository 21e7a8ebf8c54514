// The team chest: the levels that the members win add up, and the total reaches a ladder of goals.
#pragma once
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/TeamEventScores.h"

namespace game::events::teamchest {

class TeamLevelCollectionEventManager;

struct TeamEventReward {
    int score = 0;  // The team's total that reaches this goal.
    std::vector<records::InventoryItemStacked> rewards;

    void Describe(Fields& f) { f("score", score)("rewards", rewards); }
};

class TeamLevelCollectionEvent : public LeaderboardEvent {
public:
    int totalScore = 0;
    TeamEventScores playerScores;
    std::vector<TeamEventReward> rewards;

    TeamLevelCollectionEvent();

    void Describe(Fields& f) override;
    void Setup(const Ref<IEventManager>& manager) override;  // It derives the score, the position and the leaderboard.
    void RefreshLeaderboard() override;

    std::string PlayerPrefsName() const override { return "TeamLevelEvent"; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;

    bool HasReward() const;
    int GetChestType() const override;
    int GetRewardReached() const;  // The number of the last goal that is reached, counting from 1, or 0.

private:
    Ref<TeamLevelCollectionEventManager> ChestManager() const;
};

}  // namespace game::events::teamchest

// The league: a week among players of the same rank. Won levels earn points, and the place decides the next rank.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "shared/progression/LeaguePoints.h"

namespace game::events::league {

struct RankConfig {
    int rankId = 0;  // Counts from 1.
    std::string rankName;
    int groupSize = 0;
    int promotedLowestPosition = 0, demotedHighestPosition = 0;  // Both places still move.

    void Describe(Fields& f);
};

class LeaguesEvent : public LeaderboardEvent {
public:
    static constexpr int MOST_ROWS = 100;

    RankConfig rankConfig;
    std::optional<RankConfig> nextCycleRankConfig;  // It is there once the league is over.
    std::string rewardsHash, rewardsAssetTag;
    int maxRankToShow = 0;  // 0 means all.
    std::optional<progression::LeagueValues> scoringValues;

    LeaguesEvent() {
        eventType = records::EventType::RankedLeague;
        configuration = "Leagues";
    }

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "Leagues"; }

    bool DontClearOnEnd() const override { return true; }

    bool RequiresToShowPopup(bool& handled) const override {
        handled = true;
        return false;
    }

    contracts::Parameters GetProgressAnalyticsParameters(int lastRewardClaimed) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>& helper) const override;
};

struct LeaguesEventData : EventStateBase {  // What the player has seen of one league.
    int lastSeenScore = 0;
    bool promotionShown = false, eventUnlockFlowShown = false, eventLockedShown = false;
    int64_t startedTime = 0;
    bool levelCompleted = false, eventJoinAnalyticsSent = false, eventForceJoined = false, joinPopupShown = false;

    void Describe(Fields& f) override;
};

class LeaguesEventManager : public EventManagerBase<LeaguesEvent, LeaguesEventData>,
                            public ILeaderboardAnalytics,
                            public ITokenRewardsAnalytics {
public:
    LeaguesEventManager() : EventManagerBase("LeaguesEventManager", records::EventType::RankedLeague) {}

    // A league that has ended stays the current one until its result was shown. It is null without any.
    Ref<LeaguesEvent> GetCurrentEvent();

    // Without a league, the flags are those of a new one. ChangeState sets them:
    //   m_leaguesEventManager->ChangeState(id, [](LeaguesEventData& data) { data.joinPopupShown = true; }).Forget();
    LeaguesEventData FlagsOf(const Ref<LeaguesEvent>& evt);

    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override;
    int GetLeaderboardPosition(const Event& evt) override;

    int TokenRequiredNextReward(const Event&) override { return -1; }

    int GetTokenBalance(const Event& evt) override { return evt.score; }

    std::string GetLeaderboardOutcome(const Event& evt) override;

protected:
    bool Accepts(const Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

}  // namespace game::events::league

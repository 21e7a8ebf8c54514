// A manager that implements one of these adds its values to the reports of an event's start and end. A value of -1 or
// an empty text is left out.
#pragma once
#include <string>

#include "shared/Forward.h"

namespace game::events {

struct ILeaderboardAnalytics {
    virtual ~ILeaderboardAnalytics() = default;
    virtual std::string GetOpponentType(const Event& evt) = 0;
    virtual int GetOpponentCount(const Event& evt) = 0;
    virtual int GetLeaderboardPosition(const Event& evt) = 0;
};

struct IMilestoneAnalytics {
    virtual ~IMilestoneAnalytics() = default;
    virtual int MilestoneRewardUnlock(const Event& evt) = 0;
    virtual int MilestoneRewardsTotal(const Event& evt) = 0;
};

struct IRoundEventAnalytics {
    virtual ~IRoundEventAnalytics() = default;
    virtual int GetRoundsTotal(const Event& evt) = 0;
    virtual int GetRoundCurrent(const Event& evt) = 0;
    virtual int RoundAttemptNumber(const Event& evt) = 0;
};

struct ITokenRewardsAnalytics {
    virtual ~ITokenRewardsAnalytics() = default;
    virtual int TokenRequiredNextReward(const Event& evt) = 0;
    virtual int GetTokenBalance(const Event& evt) = 0;
};

struct IWinstreakAnalytics {
    virtual ~IWinstreakAnalytics() = default;
    virtual std::string GetLoseStreakEffect(const Event& evt) = 0;
};

struct ICrossroadsAnalytics {
    virtual ~ICrossroadsAnalytics() = default;
    virtual std::string GetMilestoneRewardTrack(const Event& evt) = 0;
};

}  // namespace game::events

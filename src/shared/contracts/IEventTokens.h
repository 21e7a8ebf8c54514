// The tokens that levels earn for live events.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Container.h"
#include "shared/Forward.h"

namespace game::contracts {

class IEventTokenRewardHandler {
public:
    virtual ~IEventTokenRewardHandler() = default;

    // Adds to the event of class T with that id, or else to the current one of that class. T need only be declared.
    template <class T> void AddTokenRewards(int amount, const std::string& eventId = "") {
        AddTokenRewardsTo(&KeyName<T>, amount, eventId);
    }

    template <class T> bool HasActiveEvent() { return HasActiveEventOf(&KeyName<T>); }

    virtual void SendLevelCompleteTokenRewardsAnalytics() = 0;
    virtual int GetLevelTokensForDifficulty(const Ref<events::Event>& ev, int difficulty, bool firstAttempt) = 0;

protected:
    virtual void AddTokenRewardsTo(TypeKey eventClass, int amount, const std::string& eventId) = 0;
    virtual bool HasActiveEventOf(TypeKey eventClass) = 0;
};

class IEventTokenInfoProvider {  // Provides what the screens show of the tokens.
public:
    using Tokens = std::vector<Ref<records::TokenInfo>>;
    virtual ~IEventTokenInfoProvider() = default;
    virtual Tokens GetTokenEarnedData(const Ref<IPlayerStatistics>& playerStats) = 0;
    virtual Tokens GetTokenPreLevelData(bool firstAttempt, int difficulty) = 0;
    virtual Tokens GetTokenLossAversionData(const Ref<IPlayerStatistics>& playerStats) = 0;
};

}  // namespace game::contracts

// The bases of the managers whose events are ladders of rewards. They add to the reports how far the player has
// climbed.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/SinglePlayerEvent.h"
#include "shared/contracts/IEventServices.h"

namespace game::events {

template <class TEvent, class TState>
class TierEventManager : public EventManagerBase<TEvent, TState>,
                         public IMilestoneAnalytics,
                         public ITokenRewardsAnalytics {
public:
    using EventManagerBase<TEvent, TState>::EventManagerBase;

    int MilestoneRewardsTotal(const Event& evt) override { return static_cast<int>(this->Typed(evt).Rewards().size()); }

    int MilestoneRewardUnlock(const Event& evt) override { return evt.GetCurrentTier(); }

    int TokenRequiredNextReward(const Event& evt) override {
        auto& ladder = this->Typed(evt);
        int next = ladder.GetCurrentTier();
        return ladder.HasTier(next) ? ladder.Rewards()[next].price - ladder.score : 0;
    }

    int GetTokenBalance(const Event& evt) override { return evt.score; }

protected:
    bool IsEventJoined(const Event& evt) override { return this->IsEventOnTime(evt); }
};

template <class TEvent, class TState>  // With a second track for those who buy the pass.
class PassEventManager : public TierEventManager<TEvent, TState>, public ICrossroadsAnalytics {
public:
    using TierEventManager<TEvent, TState>::TierEventManager;

    std::string GetMilestoneRewardTrack(const Event& evt) override {
        return this->Typed(evt).PassPurchased() ? "Paid" : "Free";
    }

    int64_t GetMinutesSinceStart(const TEvent& evt) { return (this->m_timeProvider->GetTimeMs() - evt.start) / MINUTE; }
};

}  // namespace game::events

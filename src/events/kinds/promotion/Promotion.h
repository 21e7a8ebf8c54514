// A promotion: who passes enough levels in time gets a code for a partner's offer, and a prize.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/SinglePlayerEvent.h"

namespace game::events::promotion {

class PromotionalEvent : public SinglePlayerTierEvent {
public:
    std::string promotionType, claimUrl, termsUrl, code;
    int levelsToPass = 0;
    bool rewardIsSharable = true;
    int64_t codeLeaseExpiration = 0, redeemExpiration = 0;  // Milliseconds since 1970, UTC.

    PromotionalEvent();

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "PromotionEvent"; }

    void Setup(const Ref<IEventManager>& manager) override;
    void SetupEndTime();  // The levels must be passed before the lease ends. After that, there is time to redeem.

    std::string PromotionalLinkUrl() const;

    int LevelsLeftToComplete() const { return std::max(levelsToPass - score, 0); }

    bool IsCompleted() const { return levelsToPass >= 1 && score >= levelsToPass; }

    int GetMaxScore() const override { return levelsToPass; }

    bool HasReachedNewTier() const override { return false; }

    std::optional<Item> GetAvatarReward(Func<bool, const Item&> isAvatar) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastRewardClaimed) const override;

    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override { return {}; }
};

class PromotionalEventManager : public EventManagerBase<PromotionalEvent, NullState> {
public:
    PromotionalEventManager() : EventManagerBase("PromotionalEventManager", records::EventType::Promotion) {}

    bool GetCompletedSeen(const PromotionalEvent& evt);
    void SetCompletedSeen(const PromotionalEvent& evt);

protected:
    bool Accepts(const Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return ""; }
};

}  // namespace game::events::promotion

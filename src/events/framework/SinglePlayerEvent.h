// Events in which the player climbs a ladder of rewards alone.
#pragma once
#include "shared/events/Event.h"

namespace game::events {

struct SinglePlayerEventReward {
    std::vector<records::InventoryItemStacked> items;
    int64_t claimTime = 0;  // Milliseconds since 1970, or 0.
    int price = 0;          // The score at which the tier is reached.
    int visual = 0;

    void Describe(Fields& f) { f("items", items)("claimTime", claimTime)("price", price)("visual", visual); }

    bool Claimed() const { return claimTime > 0; }

    void SetClaimed();
};

class SinglePlayerEvent : public Event {
public:
    using Item = records::InventoryItemStacked;

    std::vector<Item> completionReward;
    std::optional<std::vector<SinglePlayerEventReward>> rewards;  // By rising price.

    void Describe(Fields& f) override;
    const std::vector<SinglePlayerEventReward>& Rewards() const;  // It is empty if the server sent none.

    bool HasTier(int index) const { return index >= 0 && index < std::ssize(Rewards()); }

    virtual void RecalculateScore() {}

    virtual bool IsRewardClaimable(int rewardIndex) const;
    int GetTierForScore(int eventScore) const;  // The first tier that such a score does not reach.

    int GetCurrentTier() const override { return GetTierForScore(score); }  // The number of tiers that are reached.

    bool HasReachedNewTier() const override { return SinglePlayerEvent::IsRewardClaimable(GetCurrentTier() - 1); }

    bool AllEventRewardsClaimed() const override;
    int UnclaimedTiersCount() const;

    bool DontClearOnEnd() const override { return UnclaimedTiersCount() > 0; }

    float GetProgressToNextReward(int score) const override;
    int GetScoreToNextReward() const;  // The whole span of the next tier, or 0 after the last.

    int NotificationCount() const override;
    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    bool RequiresToShowPopupForLastSeenScore(int lastSeenScore) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;
};

class SinglePlayerTierEvent : public SinglePlayerEvent {  // It adds a second track for those who buy the pass.
public:
    int seasonPassMaxLives = 0;
    std::vector<SinglePlayerEventReward> seasonPassRewards;  // Each belongs to the free tier of the same index.
    std::string seasonPassProduct;
    bool seasonPassPurchased = false;

    void Describe(Fields& f) override;

    // Only these read the members above. A pass that the server describes by others overrides them.
    virtual const std::vector<SinglePlayerEventReward>& PaidRewards() const { return seasonPassRewards; }

    virtual void SetPaidRewardClaimed(int index);  // Does nothing if there is no such tier.

    virtual bool PassPurchased() const { return seasonPassPurchased; }

    virtual std::string PassProduct() const { return seasonPassProduct; }  // The id in the store.

    virtual int PassMaxLives() const { return seasonPassMaxLives; }

    // --- A lower price. The pass of most events has none.
    virtual bool PassDiscounted() const { return false; }  // There is a discount, although it may begin later.

    // The cheaper product, or "" while the discount has not begun. It begins so many minutes after the event.
    virtual std::string DiscountProduct(int /*minutesAfterStart*/) const { return ""; }

    virtual void CountDiscountPurchase() {}

    virtual bool CanBeFree() const { return false; }  // Whether a discount may be the whole price.

    virtual bool UnlockPassForFree() { return false; }  // Queues the operation, if the discount is the whole price.

    std::string PlayerPrefsName() const override { return "SinglePlayerTierEvent"; }

    int TokenMultiplier() const { return std::max(tokenMultiplier, 2); }

    bool ShowProgressRingInBadge() const override { return true; }

    int GetMaxScore() const override;
    const std::vector<Item>* GetFreeRewardsForTier(int index) const;  // Both return null if there is no such tier.
    const std::vector<Item>* GetPaidRewardsForTier(int index) const;
    std::vector<Item> GetPremiumAvatarRewards(const Func<bool, const Item&>& isAvatar) const;
    std::optional<Item> GetAvatarReward(Func<bool, const Item&> isAvatar) const override;
};

}  // namespace game::events

// The photoshoot. Cameras that lie in levels buy props for a picture, and each level that is won at the first try in a
// row multiplies them. With all props the player takes the picture, and cameras buy prizes without end.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/SinglePlayerEvent.h"
#include "server/operations/EventOperation.h"
#include "shared/progression/PhotoshootProps.h"

namespace game::events {

using progression::PropGrid;

struct PhotoshootEventState : CoreEventState {
    PropGrid BoughtItems;
    PropGrid ActivatedItems;  // The props that are in the picture.
    PropGrid SeenAsPurchasableItems;
    int ConsecutiveLevelsComplete = 0;  // Counts the levels won at the first try in a row.
    int LastShownEventBadgeMultiplier = 0;
    int MostExpensiveItemSeen = 0;  // Props up to this price are not announced as new again.
    std::vector<int> PurchaseOrder;
    int TotalUsedTokens = 0;
    int indexEndlessTrack1 = 0, indexEndlessTrack2 = 0, indexEndlessTrack3 = 0;
    std::vector<int> EndlessPurchaseOrder;  // Each entry is the track times 100, plus the index on it.

    void Describe(Fields& f) override;

    int& EndlessCount(int track) {
        return track == 0 ? indexEndlessTrack1 : track == 1 ? indexEndlessTrack2 : indexEndlessTrack3;
    }
};

// Its score is the balance of tokens. The tiers are priced in bought props.
class PhotoshootEvent : public SinglePlayerTierEvent, public progression::PropCatalogue {
public:
    static constexpr int ENDLESS_TRACKS = 3;

    std::vector<int> streakMultipliers;  // By the streak, from 0. A longer one uses the last entry.
    std::vector<std::vector<SinglePlayerEventReward>> endlessRewards;  // Each track begins again after its last prize.

    PhotoshootEvent();
    void Describe(Fields& f) override;
    void Setup(const Ref<IEventManager>& manager) override;

    Ref<PhotoshootEventState> GetPhotoshootEventState() const;

    int BoughtCount() const { return GetPhotoshootEventState()->BoughtItems.Count(); }

    bool HasEndlessMode() const { return !endlessRewards.empty(); }

    bool HasAllProps() const { return BoughtCount() >= PROPS; }

    bool EndlessModeActivated() const { return HasEndlessMode() && HasAllProps(); }

    bool IsAllItemsBought() const { return !HasEndlessMode() && HasAllProps(); }  // Tokens have no use any more.

    const SinglePlayerEventReward* EndlessReward(int track, int index) const;  // Returns null if there is none.

    int GetTokenMultiplier(int wins) const;
    int GetTokenMultiplier(bool levelCompleted) const;  // The streak has already grown when a won level is scored.

    // Looks for a prop in an open set that costs more than the limit.
    bool CanAffordAnyItem(int ignoreCheaperLimit, bool onlyUnseenItems) const;
    int GetNumberOfCollectedSets() const;
    int GetItemsNeededForNextSetUnlock() const;

    std::string PlayerPrefsName() const override { return "PhotoshootEvent"; }

    bool DontClearOnEnd() const override { return true; }

    bool ShowProgressRingInBadge() const override { return false; }

    bool HasLastChance() const override { return score > 0; }

    int GetMaxScore() const override { return std::numeric_limits<int>::max(); }

    bool HasReachedNewTier() const override { return false; }

    bool AllEventRewardsClaimed() const override;
    bool IsRewardClaimable(int rewardIndex) const override;
    float GetProgressToNextReward(int score) const override;

    bool CanAffordAnyReward() const override { return CanAffordAnyItem(/*ignoreCheaperLimit=*/0, /*unseen=*/true); }

    int NotificationCount() const override { return CanAffordAnyReward() ? 1 : 0; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int claimedNodeIndex) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;
};

}  // namespace game::events

namespace game::events::photoshoot {

constexpr const char *CONFIGURATION = "Photoshoot", *CLAIM_OPERATION = "PhotoshootClaim";

class PhotoshootEventManager : public EventManagerBase<PhotoshootEvent, PhotoshootEventState>,
                               public IWinstreakAnalytics,
                               public IMilestoneAnalytics,
                               public ITokenRewardsAnalytics {
public:
    using Saving = Task<EventRequestResponse>;

    PhotoshootEventManager() : EventManagerBase("PhotoshootEventManager", records::EventType::Photoshoot) {}

    // These two return null if the purchase is not possible. The screen's marks are stored with it.
    std::optional<Saving> PurchaseItem(const std::string& eventId, int set, int prop,
                                       const PhotoshootEventState& screen);
    std::optional<Saving> PurchaseEndlessItem(const std::string& eventId, int track,
                                              const PhotoshootEventState& screen);
    // Stores what the screen has changed: the props in the picture and what the player has seen.
    Saving SaveScreen(const std::string& eventId, const PhotoshootEventState& screen);

    Saving SetLevelComplete(const std::string& eventId);

    Saving SetLevelFailed(const std::string& eventId) { return RestoreWinStreak(eventId, 0); }

    void ResetWinStreak(const std::string& eventId) override { SetLevelFailed(eventId).Forget(); }

    Saving RestoreWinStreak(std::string eventId, int streak, CancelToken ct = {}) override;

    // --- analytics
    std::string GetLoseStreakEffect(const Event&) override { return "lose_multiplier"; }

    int MilestoneRewardsTotal(const Event& evt) override { return static_cast<int>(Typed(evt).Rewards().size()); }

    int MilestoneRewardUnlock(const Event& evt) override {
        return progression::PropCatalogue::LastSet(GetEventState(evt)->BoughtItems);
    }

    int GetTokenBalance(const Event& evt) override { return evt.score; }

    int TokenRequiredNextReward(const Event& evt) override { return Typed(evt).GetItemsNeededForNextSetUnlock(); }

protected:
    std::string EventStateKey() const override { return "PhotoshootState"; }

    bool Accepts(const Event& evt) const override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

private:
    Saving SendPurchase(const PhotoshootEvent& evt, int item, std::optional<int> track, PhotoshootEventState& state);
};

// Buys a prop, or the next prize of an endless track. The player gets that prize at once.
class PhotoshootPurchaseItemOperation : public server::EventOperation {
public:
    int itemIndex, endlessSlot;
    bool endless;

    explicit PhotoshootPurchaseItemOperation(std::string eventId = "", int itemIndex = -1, bool endless = false,
                                             int endlessSlot = 0)
        : EventOperation(CLAIM_OPERATION, std::move(eventId)),
          itemIndex(itemIndex),
          endlessSlot(endlessSlot),
          endless(endless) {}

    Result Apply(server::IPlayerDataProvider& data) override;

protected:
    void DescribePayload(Fields& f) override {
        f("itemIndex", itemIndex)("endless", endless)("endlessSlot", endlessSlot);
    }
};

}  // namespace game::events::photoshoot

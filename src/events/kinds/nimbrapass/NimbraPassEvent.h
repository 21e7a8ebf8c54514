// The Nimbra pass: a month of tiers that tells a story in pictures. Each tier has a free gift, and one for those who
// buy the pass. After the last tier the tokens count in a challenge.
#pragma once
#include <set>

#include "events/framework/EventStates.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/TierEventManager.h"

namespace game::analytics {
struct NimbraPassSnapshot;
}

namespace game::events {

struct NimbraPassDiscount {
    bool enabled = false;
    std::string nimbraPassDiscountProduct;

    void Describe(Fields& f) { f("enabled", enabled)("nimbraPassDiscountProduct", nimbraPassDiscountProduct); }

    bool IsEnabled() const { return enabled && !nimbraPassDiscountProduct.empty(); }
};

struct NimbraPassEocConfig {  // The challenge after the last tier.
    bool enabled = false;
    std::string groupId;
    std::vector<std::vector<records::InventoryItemStacked>> rewards;  // One list for each final place.
    std::optional<Leaderboard> leaderboard;                           // There is none until the player is in a group.

    void Describe(Fields& f) {
        f("enabled", enabled)("groupId", groupId)("rewards", rewards)("leaderboard", leaderboard);
    }
};

class NimbraPassEvent : public SinglePlayerTierEvent {
public:
    static constexpr const char *CommonBundleName = "event-nimbrapass-common", *StoryBeatsBundleSuffix = "-storybeats";

    std::vector<SinglePlayerEventReward> paidRewards;  // Each belongs to the free tier of the same index.
    std::string nimbraPassProduct;
    std::optional<NimbraPassDiscount> nimbraPassDiscount;
    bool nimbraPassPurchased = false;
    std::vector<int> backgroundUnlockTiers;  // These count from 0. Each uncovers the next picture of the story.
    int nimbraPassMaxLives = 0;
    std::vector<int> promoteNimbraPassOnTiers;  // These count from 1.
    std::vector<int> promoteNimbraPassCurrentContentOnTiers;
    std::optional<NimbraPassEocConfig> eoc;
    std::string orb;  // The orb that the last tier brings.
    int urgentTimerMinutes = 10;

    void Describe(Fields& f) override;
    void Setup(const Ref<IEventManager>& manager) override;

    std::string PlayerPrefsName() const override { return "NimbraPass"; }

    std::pair<std::string, std::string> GetTriggerDataForPopupAnalytics() const override { return {"badge_tap", ""}; }

    std::string StoryBeatsBundleName() const { return assetBundle.empty() ? "" : assetBundle + StoryBeatsBundleSuffix; }

    std::vector<std::string> AdditionalAssetBundles() const override;

    // --- the paid track
    const std::vector<SinglePlayerEventReward>& PaidRewards() const override { return paidRewards; }

    void SetPaidRewardClaimed(int index) override;

    bool PassPurchased() const override { return nimbraPassPurchased; }

    std::string PassProduct() const override { return nimbraPassProduct; }

    int PassMaxLives() const override { return nimbraPassMaxLives; }

    bool PassDiscounted() const override { return nimbraPassDiscount && nimbraPassDiscount->IsEnabled(); }

    std::string DiscountProduct(int minutesAfterStart) const override;  // It never begins with -1.

    // --- tiers
    int GetProgressionMaxScore() const { return SinglePlayerTierEvent::GetMaxScore(); }  // The last tier's price.

    int GetMaxScore() const override;  // There is no limit in the challenge.

    bool IsInChallenge() const { return eoc && eoc->enabled && score >= GetProgressionMaxScore(); }

    bool IsChallengeActive() const { return IsInChallenge() && eoc->leaderboard; }  // The player has a group.

    // The score of a tier that is reached brings its golden gift too, but only for those who own the pass.
    int GetClaimableRewardCount() const;
    int GetUnclaimedFreeRewardsCount(int eventScore) const;
    int GetUnclaimedVipRewardsCount(int eventScore) const;
    std::vector<Item> GetAllUnclaimedRewardItems() const;

    bool AllTiersCompleted() const { return !Rewards().empty() && GetCurrentTier() >= std::ssize(Rewards()); }

    // Its end is a step of the home screen, and the golden gifts can still be bought when all others are taken.
    bool DontClearOnEnd() const override { return true; }

    bool AllEventRewardsClaimed() const override { return false; }

    bool HasReachedNewTier() const override { return false; }

    // --- the story. The first picture is there from the beginning, and counts as unlocked.
    bool IsStoryBeatTier(int tier) const { return GetStoryBeatIndexForTier(tier) >= 0; }

    int GetFirstStoryBeatTier() const { return backgroundUnlockTiers.empty() ? -1 : backgroundUnlockTiers.front(); }

    int GetStoryBeatIndexForTier(int tier) const;  // The picture's number, or -1.
    std::vector<int> GetStoryBeatIndexesForTiers(const std::vector<int>& tiers) const;
    std::vector<int> GetUnlockedNarrativeTiers() const;
    int GetUnlockedStoryBeatCount() const;  // This one leaves out the first picture until its tier is reached.
};

namespace nimbrapass {

struct NimbraPassTierData {  // What the screens show of one tier.
    using Items = std::vector<records::InventoryItemStacked>;

    int TierIndex = 0, RequiredScore = 0, PreviousTierScore = 0;
    bool IsUnlocked = false, IsCurrent = false;
    bool CanClaimFreeReward = false, CanClaimVipReward = false, IsVipPurchased = false;
    bool FreeRewardClaimed = false, VipRewardClaimed = false, HasStoryBeat = false;
    Items FreeRewards, VipRewards;
};

struct NimbraPassEventState : EventStateBase {
    int LastTierShown = 0, LastScoreShown = 0, LastBannerScoreShown = 0;
    std::vector<int> ViewedStoryBeatTiers;
    int EocLastPositionShown = 0;
    IntBoolean PendingDataReset;
    IntBoolean VipBundleProcessed;  // The track has opened its locks for the buyer.
    int64_t PlayerStartedTime = 0;  // Milliseconds since 1970.

    void Describe(Fields& f) override;
};

class NimbraPassEventManager : public PassEventManager<NimbraPassEvent, NimbraPassEventState>,
                               public ILeaderboardAnalytics {
public:
    static constexpr const char* CONFIGURATION_ID = "NimbraPass";

    NimbraPassEventManager() : PassEventManager("NimbraPassEventManager", records::EventType::NimbraPass) {}

    void OnEventsReceived(const EventList& events) override;
    void DropPlayer() override;

    CancelToken PlayerToken() const { return m_player.Token(); }  // It is cancelled when another player signs in.

    // --- tiers
    // Returns nothing if there is no such tier. A pass that was only just bought counts as bought too.
    std::optional<NimbraPassTierData> CreateTierData(const NimbraPassEvent& evt, int tier) {
        return CreateTierData(evt, tier, evt.score);
    }

    // The tier as it was at an earlier score, which a screen may still show.
    std::optional<NimbraPassTierData> CreateTierData(const NimbraPassEvent& evt, int tier, int shownScore);
    bool IsVipOwned(const NimbraPassEvent& evt);
    // The server's next answers may not know of the claim yet. Until then the tier must not look open again.
    void MarkRewardClaimed(const std::string& eventId, int tier, bool isPaid);

    // --- the story
    std::vector<int> GetUnviewedStoryBeatTiers(const NimbraPassEvent& evt) {
        return GetUnviewedStoryBeatTiers(evt, evt.score);
    }

    std::vector<int> GetUnviewedStoryBeatTiers(const NimbraPassEvent& evt, int score);

    bool HasUnviewedStoryBeats(const NimbraPassEvent& evt) { return !GetUnviewedStoryBeatTiers(evt).empty(); }

    bool HasAnyUnviewedStoryBeats(const NimbraPassEvent& evt);  // It also counts those that are not reached yet.
    int GetRevealedStoryBeatCount(const NimbraPassEvent& evt);
    // Tiers without a picture are left out.
    void MarkStoryBeatsViewed(const NimbraPassEvent& evt, const std::vector<int>& tiers);

    // --- reports
    int64_t GetPlayerStartedTime(const NimbraPassEvent& evt) { return GetEventState(evt)->PlayerStartedTime; }

    void AfterIntake(const NimbraPassEvent& evt);  // Repairs the state, and notes when the player has begun.
    analytics::NimbraPassSnapshot Snapshot(const NimbraPassEvent& evt);

    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override;

    int GetLeaderboardPosition(const Event& evt) override { return evt.position; }

protected:
    bool Accepts(const Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "mixed"; }

    std::string EventCompetitionType(const Event&) override { return "mixed"; }

    std::string GetEventAnalyticsName(const Event&) override { return CONFIGURATION_ID; }

private:
    struct ClaimedTier {
        std::string eventId;
        int tier = 0;
        bool isPaid = false;

        auto operator<=>(const ClaimedTier&) const = default;
    };

    std::set<ClaimedTier> m_claimedTiers;  // In this run.
    CancelSource m_player;
};

}  // namespace nimbrapass
}  // namespace game::events

/*
 * Works out which gifts and pictures of a pass are open at a given score, and keeps what the
 * player has claimed or seen. The event answers from its own fields: prices against the score, and
 * backgroundUnlockTiers against the current tier. The manager turns away passes whose lists are
 * out of order, puts this run's claims back after each intake, and stores viewed pictures and the
 * start time through ChangeState. The methods take tiers as indexes from 0.
 */
#include "events/kinds/nimbrapass/NimbraPassEvent.h"

#include "events/framework/EventClass.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/analytics/NimbraPassAnalytics.h"
#include "shared/contracts/IEventServices.h"
#include "shared/events/EventContracts.h"

namespace game::events {

using Reward = SinglePlayerEventReward;

void NimbraPassEvent::Describe(Fields& f) {
    SinglePlayerTierEvent::Describe(f);
    STORED(paidRewards, nimbraPassProduct, nimbraPassDiscount, nimbraPassPurchased, backgroundUnlockTiers);
    STORED(nimbraPassMaxLives, promoteNimbraPassOnTiers, promoteNimbraPassCurrentContentOnTiers, eoc, orb);
    STORED(urgentTimerMinutes);
}

void NimbraPassEvent::Setup(const Ref<IEventManager>& manager) {
    SinglePlayerTierEvent::Setup(manager);
    manualClaiming = true;
}

std::vector<std::string> NimbraPassEvent::AdditionalAssetBundles() const {
    std::vector<std::string> bundles{CommonBundleName};
    if (!assetBundle.empty()) bundles.push_back(StoryBeatsBundleName());
    return bundles;
}

void NimbraPassEvent::SetPaidRewardClaimed(int index) {
    if (index >= 0 && index < std::ssize(paidRewards)) paidRewards[index].SetClaimed();
}

std::string NimbraPassEvent::DiscountProduct(int minutesAfterStart) const {
    // With minutesAfterStart at 60 the result is empty at minute 59 and holds the product from
    // minute 60 on. The -1 has to be caught here, because a pass that has begun would meet the >=
    // test below.
    if (!PassDiscounted() || minutesAfterStart == -1) return "";
    auto manager = Manager().As<nimbrapass::NimbraPassEventManager>();
    bool hasBegun = manager && manager->GetMinutesSinceStart(*this) >= minutesAfterStart;
    return hasBegun ? nimbraPassDiscount->nimbraPassDiscountProduct : "";
}

// --- tiers

int NimbraPassEvent::GetMaxScore() const {
    // IsInChallenge compares with GetProgressionMaxScore and not with this method, or the two
    // would call each other without end. With a last price of 500 and the challenge enabled, score
    // 499 gives 500, and score 500 gives the largest int.
    return IsInChallenge() ? std::numeric_limits<int>::max() : GetProgressionMaxScore();
}

static auto IsOpenAt(int score) {
    return [score](const Reward& tier) { return tier.price <= score && !tier.Claimed(); };
}

int NimbraPassEvent::GetUnclaimedFreeRewardsCount(int eventScore) const {
    return static_cast<int>(std::ranges::count_if(Rewards(), IsOpenAt(eventScore)));
}

int NimbraPassEvent::GetUnclaimedVipRewardsCount(int eventScore) const {
    // Each paid entry is tested by its own price, while CreateTierData unlocks both gifts by the
    // free tier's price. The counts and the screens agree only while both tracks have equal
    // prices.
    return nimbraPassPurchased ? static_cast<int>(std::ranges::count_if(paidRewards, IsOpenAt(eventScore))) : 0;
}

int NimbraPassEvent::GetClaimableRewardCount() const {
    return GetUnclaimedFreeRewardsCount(score) + GetUnclaimedVipRewardsCount(score);
}

std::vector<NimbraPassEvent::Item> NimbraPassEvent::GetAllUnclaimedRewardItems() const {
    std::vector<Item> items;
    auto add = [&](const std::vector<Reward>& track) {
        for (auto& tier : track)
            if (IsOpenAt(score)(tier)) items.insert(items.end(), tier.items.begin(), tier.items.end());
    };
    add(Rewards());
    if (nimbraPassPurchased) add(paidRewards);
    return items;
}

// --- the story

int NimbraPassEvent::GetStoryBeatIndexForTier(int tier) const {
    auto found = std::ranges::find(backgroundUnlockTiers, tier);
    return found == backgroundUnlockTiers.end() ? -1 : static_cast<int>(found - backgroundUnlockTiers.begin());
}

std::vector<int> NimbraPassEvent::GetStoryBeatIndexesForTiers(const std::vector<int>& tiers) const {
    std::vector<int> indexes;
    for (int tier : tiers)
        if (int index = GetStoryBeatIndexForTier(tier); index >= 0) indexes.push_back(index);
    return indexes;
}

std::vector<int> NimbraPassEvent::GetUnlockedNarrativeTiers() const {
    std::vector<int> tiers;
    // The first picture's tier is added even before it is reached. With pictures at {2, 5, 9} and
    // current tier 2 this gives {2}, while GetUnlockedStoryBeatCount gives 0, since 2 < 2 is
    // false.
    for (int tier : backgroundUnlockTiers)
        if (tier < GetCurrentTier() || tier == GetFirstStoryBeatTier()) tiers.push_back(tier);
    return tiers;
}

int NimbraPassEvent::GetUnlockedStoryBeatCount() const {
    auto isReached = [this](int tier) { return tier < GetCurrentTier(); };
    return static_cast<int>(std::ranges::count_if(backgroundUnlockTiers, isReached));
}

EVENT_CLASS(NimbraPassEvent);
EVENT_LIST(15, "nimbraPassEvents", NimbraPassEvent);

// --- the manager

namespace nimbrapass {

void NimbraPassEventState::Describe(Fields& f) {
    STORED(LastTierShown, LastScoreShown, LastBannerScoreShown, ViewedStoryBeatTiers, EocLastPositionShown);
    STORED(PendingDataReset, VipBundleProcessed, PlayerStartedTime);
}

// Prices must rise strictly from 0 or more, and picture tiers must rise strictly and exist. Prices
// 0, 10, 10 fail at the third, and pictures {0, 3} fail with three tiers. A pass without pictures
// is accepted. Both tests keep the previous value in a captured variable, so they depend on going
// through the list from front to back. The paid track is not checked, so test its length before
// indexing it.
bool NimbraPassEventManager::Accepts(const Event& evt) const {
    if (!PassEventManager::Accepts(evt)) return false;
    auto& pass = Typed(evt);
    int tiers = static_cast<int>(pass.Rewards().size()), lastPrice = -1, lastBeat = -1;
    auto rises = [&](auto& tier) { return tier.price > std::exchange(lastPrice, tier.price); };
    auto isTier = [&](int tier) { return tier > std::exchange(lastBeat, tier) && tier < tiers; };
    bool isSound = tiers > 0 && std::ranges::all_of(pass.Rewards(), rises) &&
                   std::ranges::all_of(pass.backgroundUnlockTiers, isTier);
    if (!isSound)
        LogWarning("The Nimbra pass " + evt.Id() + " has tiers or pictures in a wrong order, and is skipped.");
    return isSound;
}

// The claims go first, or they would be marked on the next player's pass if it has the same id.
// The fresh source is in place before the old one is cancelled, so code that wakes up and asks for
// PlayerToken gets a live one.
void NimbraPassEventManager::DropPlayer() {
    m_claimedTiers.clear();
    std::exchange(m_player, {}).Cancel();
    PassEventManager::DropPlayer();
}

static void MarkClaimed(NimbraPassEvent& pass, int tier, bool isPaid) {
    if (isPaid)
        pass.SetPaidRewardClaimed(tier);
    else if (pass.HasTier(tier))
        (*pass.rewards)[tier].SetClaimed();
}

void NimbraPassEventManager::OnEventsReceived(const EventList& events) {
    PassEventManager::OnEventsReceived(events);
    // Entries stay in the set after they are applied, so every later intake is marked too, until
    // DropPlayer. A claim whose event is absent is passed over.
    for (auto& claimed : m_claimedTiers)
        if (auto pass = FindEvent(claimed.eventId)) MarkClaimed(*pass, claimed.tier, claimed.isPaid);
    for (auto& evt : Events()) {
        auto& eoc = evt.As<NimbraPassEvent>()->eoc;
        if (!eoc) continue;
        if (!eoc->groupId.empty()) evt->groupId = eoc->groupId;
        auto tag = m_playerProfile->GetPlayerTag();
        if (!tag.empty() && eoc->leaderboard) evt->position = eoc->leaderboard->GetPlayerPosition(tag);
    }
}

// --- tiers

bool NimbraPassEventManager::IsVipOwned(const NimbraPassEvent& evt) {
    return evt.nimbraPassPurchased || GetEventState(evt)->VipBundleProcessed;
}

std::optional<NimbraPassTierData> NimbraPassEventManager::CreateTierData(const NimbraPassEvent& evt, int tier,
                                                                         int shownScore) {
    if (!evt.HasTier(tier)) return {};
    auto& free = evt.Rewards()[tier];
    // Null when the paid track is shorter than the free one. The paid gift then counts as neither
    // claimed nor claimable. The claimed flags show the present state, even when shownScore is an
    // earlier score.
    auto* paid = tier < std::ssize(evt.paidRewards) ? &evt.paidRewards[tier] : nullptr;
    NimbraPassTierData data;
    data.TierIndex = tier;
    data.RequiredScore = free.price;
    data.PreviousTierScore = tier > 0 ? evt.Rewards()[tier - 1].price : 0;
    data.IsUnlocked = shownScore >= free.price;
    data.IsCurrent = tier == evt.GetTierForScore(shownScore);
    data.FreeRewardClaimed = free.Claimed();
    data.CanClaimFreeReward = data.IsUnlocked && !data.FreeRewardClaimed;
    data.IsVipPurchased = IsVipOwned(evt);
    data.VipRewardClaimed = paid && paid->Claimed();
    data.CanClaimVipReward = data.IsUnlocked && data.IsVipPurchased && paid && !data.VipRewardClaimed;
    data.HasStoryBeat = evt.IsStoryBeatTier(tier);
    data.FreeRewards = free.items;
    if (paid) data.VipRewards = paid->items;
    return data;
}

// The claim is remembered even if the event is not found now. The mark has to come before
// CacheEvents, or the cached copy would still show the gift as open.
void NimbraPassEventManager::MarkRewardClaimed(const std::string& eventId, int tier, bool isPaid) {
    m_claimedTiers.insert({eventId, tier, isPaid});
    if (auto pass = FindEvent(eventId)) MarkClaimed(*pass, tier, isPaid);
    CacheEvents();  // A restart without a connection reads them again.
}

// --- the story

std::vector<int> NimbraPassEventManager::GetUnviewedStoryBeatTiers(const NimbraPassEvent& evt, int score) {
    auto state = GetEventState(evt);
    int reached = evt.GetTierForScore(score);
    std::vector<int> tiers;
    // A picture is listed if it is not the first, its tier is below the reached one, and it was
    // not viewed. With {0, 3, 7}, viewed {3} and reached 8, only 7 is left.
    for (int tier : evt.backgroundUnlockTiers)
        if (tier != evt.GetFirstStoryBeatTier() && tier < reached &&
            std::ranges::count(state->ViewedStoryBeatTiers, tier) == 0)
            tiers.push_back(tier);
    return tiers;
}

bool NimbraPassEventManager::HasAnyUnviewedStoryBeats(const NimbraPassEvent& evt) {
    // The largest score puts all tiers within reach, so only the viewed list and the first
    // picture's exception still count.
    return !GetUnviewedStoryBeatTiers(evt, std::numeric_limits<int>::max()).empty();
}

int NimbraPassEventManager::GetRevealedStoryBeatCount(const NimbraPassEvent& evt) {
    auto viewed = GetEventState(evt)->ViewedStoryBeatTiers;
    auto isViewed = [&](int tier) { return std::ranges::count(viewed, tier) > 0; };
    return static_cast<int>(std::ranges::count_if(evt.backgroundUnlockTiers, isViewed));
}

void NimbraPassEventManager::MarkStoryBeatsViewed(const NimbraPassEvent& evt, const std::vector<int>& tiers) {
    auto add = [&](NimbraPassEventState& state) {
        for (int tier : tiers)
            if (evt.IsStoryBeatTier(tier) && std::ranges::count(state.ViewedStoryBeatTiers, tier) == 0)
                state.ViewedStoryBeatTiers.push_back(tier);
    };
    ChangeState(evt.Id(), add).Forget();
}

// --- reports

void NimbraPassEventManager::AfterIntake(const NimbraPassEvent& evt) {
    bool isPlayed = StatusMatches(evt.Id(), records::EventStatus::Joined | records::EventStatus::OnTime);
    auto repair = [&](NimbraPassEventState& state) {
        if (isPlayed && state.PlayerStartedTime == 0) state.PlayerStartedTime = m_timeProvider->GetTimeMs();
        // An earlier form of the list held the pictures' numbers. Then all that were reached count as viewed.
        auto isKnown = [&](int tier) { return evt.IsStoryBeatTier(tier); };
        if (evt.backgroundUnlockTiers.empty() || std::ranges::all_of(state.ViewedStoryBeatTiers, isKnown)) return;
        // With pictures at {0, 3, 7} and a stored list {0, 1, 2}, tier 1 has no picture, so the
        // list is replaced. If the score gives tier 5, the next line removes 7 and {0, 3} remains.
        // An empty stored list stays empty.
        state.ViewedStoryBeatTiers = evt.backgroundUnlockTiers;
        std::erase_if(state.ViewedStoryBeatTiers, [&](int tier) { return tier >= evt.GetTierForScore(evt.score); });
    };
    ChangeState(evt.Id(), repair).Forget();
}

analytics::NimbraPassSnapshot NimbraPassEventManager::Snapshot(const NimbraPassEvent& evt) {
    std::vector<int> prices;
    for (auto& tier : evt.Rewards()) prices.push_back(tier.price);
    // The top score is that of the last tier, because GetMaxScore would report the largest int
    // during the challenge. Unlocked pictures are those reached, revealed ones those viewed.
    return {.id = evt.Id(),
            .nimbraPassProduct = evt.nimbraPassProduct,
            .groupId = evt.groupId,
            .start = evt.start,
            .playerStartedTime = GetPlayerStartedTime(evt),
            .rewardPrices = std::move(prices),
            .nimbraPassPurchased = evt.nimbraPassPurchased,
            .isEocActive = evt.IsChallengeActive(),
            .position = evt.position,
            .score = evt.score,
            .maxScore = evt.GetProgressionMaxScore(),
            .currentTier = evt.GetCurrentTier(),
            .unlockedStoryBeatCount = evt.GetUnlockedStoryBeatCount(),
            .revealedStoryBeatCount = GetRevealedStoryBeatCount(evt)};
}

int NimbraPassEventManager::GetOpponentCount(const Event& evt) {
    auto& eoc = Typed(evt).eoc;
    return eoc && eoc->leaderboard ? static_cast<int>(eoc->leaderboard->players.size()) : 0;
}

}  // namespace nimbrapass
}  // namespace game::events

#include <fmt/format.h>

#include "events/framework/EventClass.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/SinglePlayerEvent.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/events/EventViewStats.h"

namespace game::events {

using records::EventStatus;
using records::InventoryItemStacked;
using records::Player;

EVENT_CLASS(LeaderboardEvent);
EVENT_CLASS(LevelCollectionEvent);
EVENT_CLASS(SinglePlayerEvent);
EVENT_CLASS(SinglePlayerTierEvent);

// Several kinds share each of these lists. Their managers tell the events apart by type and configuration.
EVENT_LIST(2, "collectionEvents", LevelCollectionEvent);
EVENT_LIST(4, "singlePlayerEvents", SinglePlayerTierEvent);

static Ref<EventKindManager> KindOf(const Ref<IEventManager>& manager) { return manager.As<EventKindManager>(); }

// --- leaderboards

void Leaderboard::Sort() {
    std::ranges::stable_sort(players, [](auto& a, auto& b) {
        return a.score != b.score ? a.score > b.score : ToLower(a.name) < ToLower(b.name);
    });
}

int Leaderboard::GetPlayerPosition(const std::string& playerTag) const {
    if (playerTag.empty() || players.empty()) return -1;
    for (auto field : {&Player::tag, &Player::playerTag})
        if (auto found = std::ranges::find(players, playerTag, field); found != players.end())
            return static_cast<int>(found - players.begin()) + 1;
    return 0;
}

const Player* Leaderboard::GetPlayer(const std::string& playerTag) const {
    for (auto field : {&Player::playerTag, &Player::tag})
        if (auto found = std::ranges::find(players, playerTag, field); found != players.end()) return &*found;
    return nullptr;
}

void LeaderboardEvent::Describe(Fields& f) {
    Event::Describe(f);
    f("leaderboard", leaderboard)("leagueGroupSize", leagueGroupSize);
}

void LeaderboardEvent::ShowOwnScore(const std::string& ownTag) {
    if (!leaderboard) return;
    for (auto& player : leaderboard->players)
        if (player.tag == ownTag || player.playerTag == ownTag) player.score = score;
    leaderboard->Sort();
    position = std::max(leaderboard->GetPlayerPosition(ownTag), 0);
}

bool LeaderboardEvent::ShowMetaFlyers() const {
    auto kind = KindOf(Manager());
    return !kind || kind->ShowsFliers();
}

void LevelCollectionEvent::Describe(Fields& f) {
    LeaderboardEvent::Describe(f);
    f("rewards", rewards)("boosterMultipliers", boosterMultipliers);
}

const std::vector<BoosterMultiplier>& LevelCollectionEvent::BoosterMultipliers() const {
    static const std::vector<BoosterMultiplier> s_defaults = {
        {RUSK_MULTIPLIER_KEY, 1}, {QUILLO_MULTIPLIER_KEY, 3}, {GUSK_MULTIPLIER_KEY, 5}};
    return boosterMultipliers.empty() ? s_defaults : boosterMultipliers;
}

int LevelCollectionEvent::BadgeProgress() const {
    auto kind = KindOf(Manager());
    return kind ? kind->BadgeScore(*this) : score;
}

int LevelCollectionEvent::BadgePosition() const {
    auto kind = KindOf(Manager());
    return kind ? kind->BadgePosition(*this) : position;
}

NotificationType LevelCollectionEvent::Notification() const {
    return ShowNotification() ? NotificationType::Exclamation : LeaderboardEvent::Notification();
}

BadgeCTA LevelCollectionEvent::CallToAction() const {
    return ShowNotification() ? BadgeCTA::Open : LeaderboardEvent::CallToAction();
}

bool LevelCollectionEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    return StatusMatches(EventStatus::Ended) ? HasLeaderboardReward() : !StatusMatches(EventStatus::InfoSeen);
}

std::optional<InventoryItemStacked> LevelCollectionEvent::GetAvatarReward(
    Func<bool, const InventoryItemStacked&> isAvatar) const {
    for (auto& place : rewards)
        for (auto& item : place)
            if (isAvatar(item)) return item;
    return {};
}

// --- ladders

void SinglePlayerEventReward::SetClaimed() {
    if (!Claimed()) claimTime = std::llround(Time::Utc() * 1000);
}

void SinglePlayerEvent::Describe(Fields& f) {
    Event::Describe(f);
    f("completionReward", completionReward)("rewards", rewards);
}

const std::vector<SinglePlayerEventReward>& SinglePlayerEvent::Rewards() const {
    static const std::vector<SinglePlayerEventReward> s_none;
    return rewards ? *rewards : s_none;
}

bool SinglePlayerEvent::IsRewardClaimable(int rewardIndex) const {
    return HasTier(rewardIndex) && !Rewards()[rewardIndex].Claimed() && score >= Rewards()[rewardIndex].price;
}

int SinglePlayerEvent::GetTierForScore(int eventScore) const {
    auto next = std::ranges::find_if(Rewards(), [=](auto& tier) { return tier.price > eventScore; });
    return static_cast<int>(next - Rewards().begin());
}

bool SinglePlayerEvent::AllEventRewardsClaimed() const {
    return rewards && std::ranges::all_of(*rewards, &SinglePlayerEventReward::Claimed);
}

int SinglePlayerEvent::UnclaimedTiersCount() const {
    return static_cast<int>(
        std::ranges::count_if(Rewards(), [&](auto& tier) { return score >= tier.price && !tier.Claimed(); }));
}

float SinglePlayerEvent::GetProgressToNextReward(int score) const {
    int previous = 0;
    for (auto& tier : Rewards()) {
        if (score < tier.price)
            return tier.price <= previous
                       ? 0
                       : Clamp01(static_cast<float>(score - previous) / static_cast<float>(tier.price - previous));
        previous = tier.price;
    }
    return Rewards().empty() ? 0 : 1;
}

int SinglePlayerEvent::GetScoreToNextReward() const {
    int next = SinglePlayerEvent::GetCurrentTier();
    return HasTier(next) ? Rewards()[next].price - (next > 0 ? Rewards()[next - 1].price : 0) : 0;
}

int SinglePlayerEvent::NotificationCount() const {
    auto kind = KindOf(Manager());
    return kind ? kind->BundleCount(*this).value_or(0) : 0;
}

NotificationType SinglePlayerEvent::Notification() const {
    bool hasBundles = NotificationCount() > 0;
    if (!HasTier(GetCurrentTier()) && (hasBundles || StatusMatches(EventStatus::Ended)))
        return NotificationType::Exclamation;
    return hasBundles ? NotificationType::Number : Event::Notification();
}

BadgeCTA SinglePlayerEvent::CallToAction() const {
    if (NotificationCount() == 0) return AllEventRewardsClaimed() ? BadgeCTA::Completed : Event::CallToAction();
    if (Manager()->GetLastScore(*this) != GetCurrentTier()) return BadgeCTA::Open;
    return StatusMatches(EventStatus::Ended) ? BadgeCTA::Finished : BadgeCTA::Timer;
}

bool SinglePlayerEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    return (StatusMatches(EventStatus::Ended) && DontClearOnEnd()) || !StatusMatches(EventStatus::InfoSeen);
}

bool SinglePlayerEvent::RequiresToShowPopupForLastSeenScore(int lastSeenScore) const {
    auto kind = KindOf(Manager());
    return kind && kind->ShowsReachedEnd() && !Rewards().empty() && lastSeenScore >= Rewards().back().price;
}

contracts::Parameters SinglePlayerEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    contracts::Parameters report;
    for (auto& tier : Rewards())
        report.Set(fmt::format("event_goal_amount_{}", report.Size() + 1), std::to_string(tier.price));
    report.Set("rewards_reached", std::to_string(std::ranges::count_if(Rewards(), &SinglePlayerEventReward::Claimed)));
    float status = GetMaxScore() > 0 ? static_cast<float>(score) / static_cast<float>(GetMaxScore()) : 0;
    report.Set("event_complete_status", fmt::format("{:.3f}", status));
    return report;
}

void SinglePlayerTierEvent::Describe(Fields& f) {
    SinglePlayerEvent::Describe(f);
    f("seasonPassMaxLives", seasonPassMaxLives)("seasonPassRewards", seasonPassRewards);
    f("seasonPassProduct", seasonPassProduct)("seasonPassPurchased", seasonPassPurchased);
}

int SinglePlayerTierEvent::GetMaxScore() const {
    return Rewards().empty() ? 0 : std::ranges::max_element(Rewards(), {}, &SinglePlayerEventReward::price)->price;
}

const std::vector<InventoryItemStacked>* SinglePlayerTierEvent::GetFreeRewardsForTier(int index) const {
    return HasTier(index) ? &Rewards()[index].items : nullptr;
}

const std::vector<InventoryItemStacked>* SinglePlayerTierEvent::GetPaidRewardsForTier(int index) const {
    return HasTier(index) && index < std::ssize(PaidRewards()) ? &PaidRewards()[index].items : nullptr;
}

void SinglePlayerTierEvent::SetPaidRewardClaimed(int index) {
    if (index >= 0 && index < std::ssize(seasonPassRewards)) seasonPassRewards[index].SetClaimed();
}

std::vector<InventoryItemStacked> SinglePlayerTierEvent::GetPremiumAvatarRewards(
    const Func<bool, const Item&>& isAvatar) const {
    std::vector<Item> avatars;
    for (auto& tier : PaidRewards()) std::ranges::copy_if(tier.items, std::back_inserter(avatars), isAvatar);
    return avatars;
}

std::optional<InventoryItemStacked> SinglePlayerTierEvent::GetAvatarReward(Func<bool, const Item&> isAvatar) const {
    auto avatars = GetPremiumAvatarRewards(isAvatar);
    return avatars.empty() ? SinglePlayerEvent::GetAvatarReward(isAvatar) : avatars.front();
}

}  // namespace game::events

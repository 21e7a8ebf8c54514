#include "events/kinds/seasonpass/SeasonPassEvent.h"

#include "events/framework/EventClass.h"
#include "events/kinds/seasonpass/SeasonPassOperations.h"
#include "framework/data/StoredFields.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events {

using records::EventStatus;

// --- the bank

void SeasonPassBonusBank::Describe(Fields& f) {
    STORED(enabled, balance, rewardLevel, cycleThroughReward, contents, rewardsCap, rewards);
}

int SeasonPassBonusBank::StepPrice(int step) const {
    if (step < 0 || rewards.empty()) return 0;
    auto index = static_cast<std::size_t>(step) % rewards.size();
    return rewards[index].price - (index > 0 ? rewards[index - 1].price : 0);
}

// A whole round of the list is counted at once, because an endless bank may hold very many.
int SeasonPassBonusBank::PaidSteps() const {
    int round = rewards.empty() ? 0 : rewards.back().price;
    if (balance < 0 || round <= 0) return 0;
    int left = balance % round;
    auto next = std::ranges::find_if(rewards, [left](auto& step) { return step.price > left; });
    int64_t steps = int64_t(balance / round) * std::ssize(rewards) + (next - rewards.begin());
    return static_cast<int>(std::min<int64_t>(steps, rewardsCap >= 0 ? rewardsCap : INT32_MAX));
}

int SeasonPassBonusBank::OpenBalance() const {
    int round = rewards.empty() ? 0 : rewards.back().price, steps = PaidSteps();
    if (balance < 0 || round <= 0) return balance;
    auto length = static_cast<int>(rewards.size());
    int64_t spent = int64_t(steps / length) * round;
    if (steps % length > 0) spent += rewards[steps % length - 1].price;
    return static_cast<int>(balance - spent);
}

// --- the event

void SeasonPassEvent::Describe(Fields& f) {
    SinglePlayerTierEvent::Describe(f);
    STORED(challengeEventId, promoteSeasonPassOnTiers, bank, promoteSeasonPassCurrentContentOnTiers,
           backgroundUnlockTiers, valueBasedInfo, seasonPassDiscount);
}

static Ref<seasonpass::SeasonPassEventManager> Own(const Ref<IEventManager>& manager) {
    if (auto own = manager.As<seasonpass::SeasonPassEventManager>()) return own;
    throw Error(
        "SeasonPassEvent has not been initialized properly! Was the instance created outside of EventFramework?");
}

std::string SeasonPassEvent::DiscountProduct(int minutesAfterStart) const {
    if (!PassDiscounted() || minutesAfterStart == -1) return "";
    if (Own(Manager())->GetMinutesSinceStart(*this) < minutesAfterStart) return "";
    return seasonPassDiscount->seasonPassDiscountProduct;
}

void SeasonPassEvent::CountDiscountPurchase() { Own(Manager())->UpdateDiscountPurchaseAmount(); }

bool SeasonPassEvent::UnlockPassForFree() { return Own(Manager())->UnlockForFree(*this); }

int SeasonPassEvent::GetMaxScore() const {
    return IsChallengeMode() ? std::numeric_limits<int>::max() : SinglePlayerTierEvent::GetMaxScore();
}

SeasonPassEvent::Reward SeasonPassEvent::GetRewardForTheTier(int step) const {
    if (!bank || bank->rewards.empty() || step < 0 || BankHasReachedCap(step)) return {};
    auto& items = bank->rewards[static_cast<std::size_t>(step) % bank->rewards.size()].items;
    return items.empty() ? Reward() : items.front();
}

int SeasonPassEvent::NotificationCount() const {
    return std::max(UnclaimedTiersCount(), SinglePlayerTierEvent::NotificationCount());
}

NotificationType SeasonPassEvent::Notification() const {
    if (IsChallengeMode()) return Manager()->IsOffline() ? NotificationType::Offline : NotificationType::None;
    int count = NotificationCount();
    if (!HasTier(GetCurrentTier()) && (count > 0 || StatusMatches(EventStatus::Ended)))
        return NotificationType::Exclamation;
    return count > 0 ? NotificationType::Number : SinglePlayerTierEvent::Notification();
}

bool SeasonPassEvent::RequiresToShowPopupForLastSeenScore(int lastShownScore) const {
    if (lastShownScore < GetMaxScore() && score >= GetMaxScore()) return true;
    int reached = GetCurrentTier();
    return reached != GetTierForScore(lastShownScore) && std::ranges::count(promoteSeasonPassOnTiers, reached) > 0;
}

contracts::Parameters SeasonPassEvent::GetProgressAnalyticsParameters(int) const {
    int reached = GetCurrentTier();
    contracts::Parameters report{{"event_start_time", std::to_string(start)},
                                 {"reward_level", std::to_string(reached)}};
    if (HasTier(reached - 1)) report.Set("reward_level_amount", std::to_string(Rewards()[reached - 1].price));
    if (!bank || ChallengeLocked()) return report;
    int level = GetRewardLevel();
    auto reward = GetRewardForTheTier(level);
    auto ifEnabled = [&](const std::string& value) { return bank->enabled ? value : "NULL"; };
    report.Set("bank_enabled", bank->enabled ? "True" : "False");
    report.Set("reached_bonusbank_tier", ifEnabled(std::to_string(bank->rewardLevel)));
    auto& steps = bank->rewards;
    int price = steps.empty() ? 0 : steps[static_cast<std::size_t>(level) % steps.size()].price;
    report.Set("bonusbank_token_required", ifEnabled(std::to_string(price)));
    report.Set("bonusbank_reward", ifEnabled(reward ? ToJson(*reward) : "null"));
    report.Set("bonusbank_token_count", ifEnabled(std::to_string(bank->balance)));
    return report;
}

EVENT_CLASS(SeasonPassEvent);
EVENT_LIST(14, "seasonPassEvents", SeasonPassEvent);

// --- the manager

namespace seasonpass {

void SeasonPassEventState::Describe(Fields& f) {
    f("BankLastTierShown", BankLastTierShown)("BankLastScoreShown", BankLastScoreShown);
    f("PendingDataResetSeasonPass", PendingDataReset)("PendingBankRewardsSeasonPass", PendingBankRewardsClaim);
    f("RewardAnimationShown", RewardAnimationShown);
}

// The first price may be 0, for a gift at the start.
static bool Rise(auto& priced) {
    int last = -1;
    return std::ranges::all_of(priced, [&](auto& each) { return each.price > std::exchange(last, each.price); });
}

bool SeasonPassEventManager::Accepts(const Event& evt) const {
    bool isOwn = PassEventManager::Accepts(evt) && evt.eventType == records::EventType::Level &&
                 evt.configuration == CONFIGURATION_ID;
    if (!isOwn) return false;
    auto& pass = Typed(evt);
    bool isSound = pass.Rewards().size() > 1 && Rise(pass.Rewards()) && (!pass.bank || Rise(pass.bank->rewards));
    if (!isSound) LogWarning("The season pass " + evt.Id() + " has no tiers with rising prices, and is skipped.");
    return isSound;
}

void SeasonPassEventManager::ApplyScore(Event& evt, int score) {
    evt.score = static_cast<int>(std::min<int64_t>(int64_t(evt.score) + score, evt.GetMaxScore()));
}

void SeasonPassEventManager::UpdateDiscountPurchaseAmount() {
    constexpr const char* KEY = "SeasonPassDiscounted";
    m_userPrefs->SetInt(KEY, m_userPrefs->GetInt(KEY) + 1);
}

bool SeasonPassEventManager::UnlockForFree(const SeasonPassEvent& evt) {
    return m_clientOperationManager->ApplyOperation(New<SeasonPassUnlockOperation>(evt.Id())) ==
           records::ClientOperationResult::Succeed;
}

std::optional<int> SeasonPassEventManager::BundleCount(const Event& evt) {
    return m_inventory->GetBundlesCountForBadges(evt.Id(), /*includeFinal=*/true);
}

}  // namespace seasonpass
}  // namespace game::events

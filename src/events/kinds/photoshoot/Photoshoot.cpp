/*
 * Runs an event in which the player spends tokens on a grid of props and, in endless mode, on
 * tracks of prizes that repeat. The event holds the prices and the score, while a separate state
 * record holds what was bought, in which order, and the win streak. A purchase changes the state
 * in place and then queues a claim, which takes the price off the score, together with the new
 * state. Tiers are reached by the number of props bought, not by the score. The streak sets the
 * token multiplier, which the rules class passes on to the hub.
 */
#include "events/kinds/photoshoot/Photoshoot.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "events/framework/EventClass.h"
#include "events/framework/PayAtOnce.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRules.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "server/operations/LevelCompleteOperations.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IPlayerStatistics.h"

namespace game::events {

using contracts::Parameters;
using photoshoot::PhotoshootEventManager;
using records::EventStatus;

// --- the record

void PhotoshootEventState::Describe(Fields& f) {
    CoreEventState::Describe(f);
    STORED(BoughtItems, ActivatedItems, SeenAsPurchasableItems, ConsecutiveLevelsComplete,
           LastShownEventBadgeMultiplier, MostExpensiveItemSeen, PurchaseOrder, TotalUsedTokens, indexEndlessTrack1,
           indexEndlessTrack2, indexEndlessTrack3, EndlessPurchaseOrder);
}

PhotoshootEvent::PhotoshootEvent() {
    eventType = records::EventType::Photoshoot;
    configuration = photoshoot::CONFIGURATION;
}

void PhotoshootEvent::Describe(Fields& f) {
    SinglePlayerTierEvent::Describe(f);
    DescribeProps(f);
    STORED(streakMultipliers, endlessRewards);
}

void PhotoshootEvent::Setup(const Ref<IEventManager>& manager) {
    SinglePlayerTierEvent::Setup(manager);
    scoreDoubler = true;
}

// The state is kept by the manager, not by the event, so an event that was never set up with a
// photoshoot manager throws here. Most questions below that concern props or the streak need it.
Ref<PhotoshootEventState> PhotoshootEvent::GetPhotoshootEventState() const {
    auto manager = Manager().As<PhotoshootEventManager>();
    if (!manager) throw Error("This photoshoot belongs to no manager, so it has no state.");
    return manager->GetEventState(*this);
}

// The index may run past the end of the track, which then starts over: index 7 in a track of five
// gives prize 2. A bad track, a negative index or an empty track gives null. The pointer is into
// the event's own list, so it must not outlive the event.
const SinglePlayerEventReward* PhotoshootEvent::EndlessReward(int track, int index) const {
    bool exists = track >= 0 && track < std::ssize(endlessRewards) && index >= 0 && !endlessRewards[track].empty();
    return exists ? &endlessRewards[track][index % std::ssize(endlessRewards[track])] : nullptr;
}

// Wins past the end keep the last multiplier: with 1, 2 and 3 in the list, five wins still give 3.
// Without a list the multiplier is 1.
int PhotoshootEvent::GetTokenMultiplier(int wins) const {
    if (streakMultipliers.empty()) return 1;
    return streakMultipliers[std::clamp(wins, 0, static_cast<int>(streakMultipliers.size()) - 1)];
}

// A completed level is already counted in the streak, yet it was played with the multiplier from
// before. With a streak of 3 after the win, the level is paid as for 2 wins. A result of -1 is
// clamped to 0 by the other overload, which is chosen by the argument being an int and not a bool.
int PhotoshootEvent::GetTokenMultiplier(bool levelCompleted) const {
    return GetTokenMultiplier(GetPhotoshootEventState()->ConsecutiveLevelsComplete - (levelCompleted ? 1 : 0));
}

// The limit itself is left out: with a score of 50 and a limit of 30, a prop for 30 does not count
// and one for 31 does. With onlyUnseenItems, props that were already seen as purchasable are
// passed over as well.
bool PhotoshootEvent::CanAffordAnyItem(int ignoreCheaperLimit, bool onlyUnseenItems) const {
    auto state = GetPhotoshootEventState();
    for (int number = 0; number < PROPS; ++number) {
        if (!IsForSale(number, state->BoughtItems)) continue;
        int price = itemPrices[number];
        // Props are numbered through all sets, so the quotient is the set and the remainder the
        // place in it.
        bool isSeen =
            state->SeenAsPurchasableItems.Has(number / PropGrid::PROPS_IN_SET, number % PropGrid::PROPS_IN_SET);
        if (price <= score && price > ignoreCheaperLimit && !(onlyUnseenItems && isSeen)) return true;
    }
    return false;
}

int PhotoshootEvent::GetNumberOfCollectedSets() const {
    auto state = GetPhotoshootEventState();
    int count = 0;
    // The comparison adds 1 for each full set and 0 for the others.
    for (int set = 0; set < PropGrid::SETS; ++set) count += state->BoughtItems.CountIn(set) == PropGrid::PROPS_IN_SET;
    return count;
}

int PhotoshootEvent::GetItemsNeededForNextSetUnlock() const {
    int bought = BoughtCount();
    // Takes the first threshold above the number bought, so the thresholds must rise. With 3 and 6
    // and four props bought, two more are needed. Past the last threshold the answer is 0.
    auto next = std::ranges::find_if(itemLevelUnlocks, [&](int threshold) { return threshold > bought; });
    return next == itemLevelUnlocks.end() ? 0 : *next - bought;
}

// --- tiers

bool PhotoshootEvent::AllEventRewardsClaimed() const {
    // Claimed tiers alone are not enough: the event goes on while a prop is left to buy.
    return SinglePlayerTierEvent::AllEventRewardsClaimed() && IsAllItemsBought();
}

bool PhotoshootEvent::IsRewardClaimable(int rewardIndex) const {
    // The price of a tier is a number of props here, so it is compared with BoughtCount and not
    // with the score.
    return HasTier(rewardIndex) && !Rewards()[rewardIndex].Claimed() && BoughtCount() >= Rewards()[rewardIndex].price;
}

// The argument is ignored, since progress is measured in props. The base class gets the number
// bought in its place.
float PhotoshootEvent::GetProgressToNextReward(int) const {
    return SinglePlayerTierEvent::GetProgressToNextReward(BoughtCount());
}

// --- the badge and the popup

NotificationType PhotoshootEvent::Notification() const {
    return CanAffordAnyReward() ? NotificationType::Exclamation : SinglePlayerTierEvent::Notification();
}

BadgeCTA PhotoshootEvent::CallToAction() const {
    bool hasEnded = StatusMatches(EventStatus::Ended);
    // After the end, a reward that can be afforded is enough to ask for opening. While the event
    // runs, the score must also differ from the last one the manager has for it.
    if (CanAffordAnyReward() && (hasEnded || Manager()->GetLastScore(*this) != score)) return BadgeCTA::Open;
    return hasEnded ? BadgeCTA::Finished : BadgeCTA::Timer;
}

// An ended event calls for the popup on every check. A running one does so only until its info or
// its start has been seen. The flag handled is set in each case.
bool PhotoshootEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (StatusMatches(EventStatus::Ended)) return true;
    return !StatusMatches(EventStatus::InfoSeen) && !StatusMatches(EventStatus::StartSeen);
}

// --- analytics

Parameters PhotoshootEvent::GetProgressAnalyticsParameters(int claimedNodeIndex) const {
    auto state = GetPhotoshootEventState();
    // An index that is not a prop, such as -1, reports a price of 0 and a purchase of -1. Real
    // props are reported from 1.
    bool hasBought = state->BoughtItems.Count() > 0 && IsProp(claimedNodeIndex);
    return {{"reward_level_amount", std::to_string(hasBought ? itemPrices[claimedNodeIndex] : 0)},
            {"reward_level", std::to_string(state->BoughtItems.Count())},
            {"score_count", std::to_string(state->TotalUsedTokens + score)},
            {"score_reached", std::to_string(score)},
            {"event_purchase", std::to_string(hasBought ? claimedNodeIndex + 1 : -1)},
            {"sets_collected", std::to_string(GetNumberOfCollectedSets())},
            {"items_to_next_set", std::to_string(GetItemsNeededForNextSetUnlock())},
            {"event_start_time", std::to_string(start)}};
}

// Writes each value behind its position, both counted from 1 if added is 1: the props 4 and 0
// become "1.5" and "2.1". For prices added is 0, so they stay as they are.
static std::vector<std::string> Numbered(const std::vector<int>& values, int added) {
    std::vector<std::string> texts;
    for (int value : values) texts.push_back(fmt::format("{}.{}", texts.size() + 1, value + added));
    return texts;
}

Parameters PhotoshootEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    auto state = GetPhotoshootEventState();
    auto purchases = Numbered(state->PurchaseOrder, 1);
    // Endless purchases come after the props, and their positions start again from 1.
    if (HasEndlessMode()) std::ranges::copy(Numbered(state->EndlessPurchaseOrder, 1), std::back_inserter(purchases));
    return {{"rewards_reached", std::to_string(state->BoughtItems.Count())},
            {"event_purchase", fmt::format("[{}]", fmt::join(purchases, ", "))},
            {"event_goal_amount", fmt::format("[{}]", fmt::join(Numbered(itemPrices, 0), ", "))},
            {"score_count", std::to_string(state->TotalUsedTokens + score)}};
}

namespace photoshoot {

using Saving = PhotoshootEventManager::Saving;
using State = PhotoshootEventState;

// --- buying

bool PhotoshootEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& shoot = Typed(evt);
    auto isPrice = [](int price) { return price > 0; };
    auto isPrize = [](auto& prize) { return prize.price > 0 && !prize.items.empty(); };
    auto& endless = shoot.endlessRewards;
    // With less_equal as the order, is_sorted also fails on equal neighbours, so tier prices must
    // strictly rise: 3, 6, 9 passes and 3, 6, 6 does not.
    bool isSound = shoot.itemPrices.size() == PhotoshootEvent::PROPS &&
                   std::ranges::all_of(shoot.itemPrices, isPrice) &&
                   (endless.empty() || endless.size() == PhotoshootEvent::ENDLESS_TRACKS) &&
                   std::ranges::all_of(
                       endless, [&](auto& track) { return !track.empty() && std::ranges::all_of(track, isPrize); }) &&
                   std::ranges::is_sorted(shoot.Rewards(), std::ranges::less_equal(), &SinglePlayerEventReward::price);
    if (!isSound) LogWarning("The photoshoot " + evt.Id() + " lacks props or has a broken price, and is skipped.");
    return isSound;
}

// Only the balance is changed here. What was bought is in the event's state, which travels beside the purchase.
bool PhotoshootEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    if (operationId != CLAIM_OPERATION) return EventManagerBase::ApplyOperation(evt, operationId, payload);
    auto& shoot = Typed(evt);
    // A missing index becomes -1, which matches neither a prop nor a prize. The price then stays
    // at -1 and the claim is refused.
    int index = static_cast<int>(payload["itemIndex"].AsInt(-1)), price = -1;
    if (payload["endless"].AsBool()) {
        auto* prize = shoot.EndlessReward(static_cast<int>(payload["endlessSlot"].AsInt(-1)), index);
        if (prize) price = prize->price;
    } else if (shoot.IsProp(index)) {
        price = shoot.itemPrices[index];
    }
    // A price equal to the score is allowed and leaves 0, so the score cannot fall below zero
    // here.
    if (price < 0 || price > evt.score) return false;
    evt.score -= price;
    return true;
}

// Copies only what the screen decides. Purchases, spent tokens and the streak are left out, so an
// outdated copy held by the screen cannot overwrite them.
static void TakeScreen(State& state, const State& screen) {
    state.ActivatedItems = screen.ActivatedItems;
    state.SeenAsPurchasableItems = screen.SeenAsPurchasableItems;
    state.LastShownEventBadgeMultiplier = screen.LastShownEventBadgeMultiplier;
    state.MostExpensiveItemSeen = screen.MostExpensiveItemSeen;
}

Saving PhotoshootEventManager::SaveScreen(const std::string& eventId, const State& screen) {
    return ChangeState(eventId, [&](State& state) { TakeScreen(state, screen); });
}

std::optional<Saving> PhotoshootEventManager::PurchaseItem(const std::string& eventId, int set, int prop,
                                                           const State& screen) {
    auto evt = FindEvent(eventId);
    auto state = evt ? GetEventState(*evt) : nullptr;
    int number = set * PropGrid::PROPS_IN_SET + prop;
    // IsForSale is asked before the price is looked up by the same number. The empty result means
    // that nothing was changed or sent.
    if (!evt || !evt->IsForSale(number, state->BoughtItems) || evt->itemPrices[number] > evt->score) return {};
    TakeScreen(*state, screen);
    state->BoughtItems.Items[set][prop] = 1;
    // Holds the tokens left after the purchase: 80 with a price of 30 gives 50. It must come after
    // TakeScreen, which would overwrite it, and before the purchase is sent, since the claim
    // lowers the score.
    state->MostExpensiveItemSeen = evt->score - evt->itemPrices[number];
    state->PurchaseOrder.push_back(number);
    state->TotalUsedTokens += evt->itemPrices[number];
    return SendPurchase(*evt, number, {}, *state);
}

std::optional<Saving> PhotoshootEventManager::PurchaseEndlessItem(const std::string& eventId, int track,
                                                                  const State& screen) {
    auto evt = FindEvent(eventId);
    if (!evt || !evt->EndlessModeActivated()) return {};
    auto state = GetEventState(*evt);
    auto* prize = evt->EndlessReward(track, state->EndlessCount(track));
    if (!prize || prize->price > evt->score) return {};
    TakeScreen(*state, screen);
    // The count goes on rising while the index wraps: the eighth purchase in a track of five finds
    // a count of 7, takes prize 2 and leaves 8. The prize was looked up with the old count, so it
    // is the same one.
    int index = state->EndlessCount(track)++ % static_cast<int>(evt->endlessRewards[track].size());
    constexpr int TRACK_FACTOR = 100;
    // Packs track and index into one number: track 2 and index 3 become 203. This can be told
    // apart only while a track has at most 100 prizes.
    state->EndlessPurchaseOrder.push_back(track * TRACK_FACTOR + index);
    state->TotalUsedTokens += prize->price;
    return SendPurchase(*evt, index, track, *state);
}

// Both operations are queued together, so a game that ends in between cannot pay without getting.
Saving PhotoshootEventManager::SendPurchase(const PhotoshootEvent& evt, int item, std::optional<int> track,
                                            State& state) {
    // ApplyOperation reads these same three keys. For a prop the slot is 0 and has no meaning,
    // because endless is false.
    Json claim;
    claim.Set("itemIndex", item);
    claim.Set("endless", track.has_value());
    claim.Set("endlessSlot", track.value_or(0));
    return SendOperations(
        evt.Id(),
        {{CLAIM_OPERATION, claim}, {SET_EVENT_STATE_OPERATION_ID, CreateNewStatePayload(evt, state, /*merge=*/true)}});
}

// Props carry no items, so a prop purchase ends after the base class has done its part. An endless
// prize is paid out in the same step, and only if the claim succeeded.
server::OperationBase::Result PhotoshootPurchaseItemOperation::Apply(server::IPlayerDataProvider& data) {
    auto result = EventOperation::Apply(data);
    if (result != Result::Succeed || !endless) return result;
    auto shoot = data.EventManager()->GetEventById<Event>(eventId).As<PhotoshootEvent>();
    // The source text names the event and the track, with an ending such as "_endless2".
    PayAtOnce(data, *this, records::InventoryItemBundleSourceType::Photoshoot,
              fmt::format("{}_endless{}", eventId, endlessSlot), shoot->EndlessReward(endlessSlot, itemIndex)->items);
    return result;
}

// --- the streak

Saving PhotoshootEventManager::SetLevelComplete(const std::string& eventId) {
    // This has to be applied before the earnings of a won level are worked out, since
    // GetTokenMultiplier takes that win off again.
    return ChangeState(eventId, [](State& state) { ++state.ConsecutiveLevelsComplete; });
}

// Sets the streak outright instead of adding to it, so a repeated call leaves the same number.
Saving PhotoshootEventManager::RestoreWinStreak(std::string eventId, int streak, CancelToken ct) {
    return ChangeState(eventId, [streak](State& state) { state.ConsecutiveLevelsComplete = streak; }, ct);
}

// --- what the hub asks

namespace {

class PhotoshootRules : public EventRules {
public:
    PhotoshootRules() : EventRules(records::EventType::Photoshoot) {}

    bool IsOngoing(const Ref<Event>& ev) override { return m_eventQuery->HasEventInfoBeenShown(ev); }

    // Tokens appear only on the first try of a level, and no longer once all props are bought,
    // even if endless prizes remain.
    bool SpawnsTokens(const Event& ev) override {
        return !Shoot(ev).IsAllItemsBought() &&
               m_playerStatistics->IsFirstTryAttempt(m_coreManager->CurrentLevelNumber(), /*zeroBased=*/true);
    }

    int Points(const Ref<Event>&, const Stats& stats) override {
        return stats.stats.Get(server::LevelCompleteOperationBase::SpecialKey);
    }

    std::optional<bool> IsMultiplied(const Event& ev, bool levelCompleted) override {
        return Shoot(ev).GetTokenMultiplier(levelCompleted) > 1;
    }

    std::optional<int> TokenMultiplier(const Event& ev, bool levelCompleted) override {
        return Shoot(ev).GetTokenMultiplier(levelCompleted);
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event& ev, bool firstAttempt, int) override {
        if (!firstAttempt || Shoot(ev).IsAllItemsBought()) return {};
        // The level is still ahead, so the full streak counts and nothing is taken off.
        int multiplier = Shoot(ev).GetTokenMultiplier(/*levelCompleted=*/false);
        // A multiplier below 1 is raised to 1 for display, and the icon needs at least 2.
        return PreLevelEntry{.multiplier = std::max(multiplier, 1), .hasDoublerIcon = multiplier > 1};
    }

    bool AdjustEarned(const Event& ev, const Stats&, bool levelCompleted, records::TokenInfo& token) override {
        // Tokens without the doubler keep the multiplier they came with.
        if (token.HasScoreDoubler) token.ScoreMultiplier = Shoot(ev).GetTokenMultiplier(levelCompleted);
        return true;
    }

    bool UsesDoublerStyle(const Event&, bool) override { return false; }

    // --- the warnings. The tiers are priced in props, so no single level can cost one.
    std::optional<int> AtStake(const Ref<Event>& ev, int levelScore) override {
        // An empty answer means that nothing is at stake, which is the case when all props are
        // bought.
        return Shoot(*ev).IsAllItemsBought() ? std::nullopt : std::optional(levelScore);
    }

    bool ShowsLostReward() override { return false; }

    bool ShowsFirstTryDoubler() override { return false; }

private:
    // The cast is to a reference, so an event of another kind throws instead of giving null.
    static const PhotoshootEvent& Shoot(const Event& ev) { return dynamic_cast<const PhotoshootEvent&>(ev); }

    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::ICoreManager> m_coreManager;
};

void InstallPhotoshoot(Container& c) {
    c.Single<PhotoshootEventManager, EventKindManager>();
    c.Single<PhotoshootRules, EventRules>();
}

EVENT_CLASS(PhotoshootEvent);
EVENT_LIST(21, "photoshoots", PhotoshootEvent);
OPERATION(PhotoshootPurchaseItemOperation, "m_photoshootPurchaseOperations");
// These names must match the keys that SendPurchase writes into the claim.
EVENT_OPERATION(CLAIM_OPERATION, PhotoshootPurchaseItemOperation, payload.Int("itemIndex"), payload.Bool("endless"),
                payload.Int("endlessSlot"));
INSTALLER("App", InstallPhotoshoot, 1010);

}  // namespace
}  // namespace photoshoot
}  // namespace game::events

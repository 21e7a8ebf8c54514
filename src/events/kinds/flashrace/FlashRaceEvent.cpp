/*
 * Holds the record of the flash race, the manager that decides in which phase a round is, and the
 * rules that answer the event hub. The phase follows from three things: roundsComplete and
 * rewardsClaimed in the record, and the number of the started round in the player's preferences. A
 * round is started, won and claimed, and roundsComplete rises only when the first win of the next
 * round reaches ApplyScore. Until then the record still describes the claimed round, so the code
 * asks IsNextRoundEventStartedByPlayer before it trusts the score or the leaderboard.
 */
#include "events/kinds/flashrace/FlashRaceEvent.h"

#include <fmt/format.h>

#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRules.h"
#include "foundation/records/Tokens.h"
#include "framework/data/DictionaryHelper.h"
#include "framework/data/StoredFields.h"
#include "server/operations/EventOperation.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events::flashrace {

using contracts::Parameters;
using records::EventStatus;
using records::EventType;

// --- the record

FlashRaceEvent::FlashRaceEvent() { eventType = EventType::FlashRace; }

void FlashRaceEvent::Describe(Fields& f) {
    LevelCollectionEvent::Describe(f);
    STORED(targetScore, ableToPostpone, closingTimeMinutes, maxRounds, roundsComplete, adEnabled, adReward,
           roundRewards);
}

Ref<FlashRaceEventManager> FlashRaceEvent::RaceManager() const { return Manager().As<FlashRaceEventManager>(); }

bool FlashRaceEvent::CanAffordAnyReward() const { return RaceManager()->HasRewardBundle(); }

// The current round is not yet part of roundsComplete, hence the added one. With three rounds, a
// claim at roundsComplete 2 is the last.
bool FlashRaceEvent::AllEventRewardsClaimed() const {
    return rewardsClaimed && (!ableToPostpone || roundsComplete + 1 >= maxRounds);
}

NotificationType FlashRaceEvent::Notification() const {
    return HasPrize() && !RaceManager()->IsOffline() ? NotificationType::Exclamation
                                                     : LevelCollectionEvent::Notification();
}

// A prize comes before everything else. Without one, a round that the player has not started asks
// to be joined.
BadgeCTA FlashRaceEvent::CallToAction() const {
    if (HasPrize()) return BadgeCTA::Open;
    return RaceManager()->ShouldSkipLevelRewards(*this) ? BadgeCTA::Join : LevelCollectionEvent::CallToAction();
}

// The order of the checks matters. An ended race with a prize is shown first, then races that were
// over before this session or are already claimed are dropped, and the rest depends on the start
// popup or the base class, which may still change handled.
bool FlashRaceEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    auto manager = RaceManager();
    bool hasEnded = StatusMatches(EventStatus::Ended);
    if (hasEnded && HasPrize()) return true;
    if (manager->WasOverBeforeThisSession(*this)) return false;
    if (hasEnded && rewardsClaimed && !manager->IsNextRoundEventStartedByPlayer(*this)) return false;
    return manager->IsStartPopupDue(*this) || LevelCollectionEvent::RequiresToShowPopup(handled);
}

Parameters FlashRaceEvent::GetProgressAnalyticsParameters(int) const {
    int64_t started = RaceManager()->StartTime(*this);
    // Without a stored start time the player has not begun the race, and there is nothing to
    // report.
    if (started < 0) return {};
    Parameters report{{"event_id", Id()},
                      {"score_count", std::to_string(score)},
                      {"event_player_start_time", std::to_string(started)},
                      {"leaderboard_position", std::to_string(position)}};
    data::DictionaryHelper::MergeDictionary<Parameters>(report, GetEndAnalyticsParameters({}));
    return report;
}

Parameters FlashRaceEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    // A target of 0 gives a share of 0 instead of a division by zero. A score of 7 out of 10 is
    // reported as 0.700.
    float share = targetScore > 0 ? static_cast<float>(score) / static_cast<float>(targetScore) : 0;
    // A won round counts here at once, although roundsComplete still lacks it.
    return {{"completed_rounds", std::to_string(roundsComplete + (IsRaceWon() ? 1 : 0))},
            {"event_complete_status", fmt::format("{:.3f}", share)},
            {"event_start_time", std::to_string(start)}};
}

// --- rounds

static std::string RoundKey(const Event& evt) { return evt.Id() + "_flashRaceStartedRoundNumber"; }

// Both keys contain the event id, so the stored values of one race do not leak into another.
static std::string StartTimeKey(const Event& evt) { return evt.Id() + "_flashRaceStartedTime"; }

// The default of -1 matches no round, because rounds count from 0 here.
int FlashRaceEventManager::StartedRound(const FlashRaceEvent& evt) const {
    return m_userPrefs->GetInt(RoundKey(evt), -1);
}

// The time left must exceed the closing time. With 30 minutes of closing time, exactly 30 minutes
// left are too few.
bool FlashRaceEventManager::HasTimeForRound(const FlashRaceEvent& evt) const {
    return evt.end - m_timeProvider->GetTimeMs() > evt.closingTimeMinutes * MINUTE;
}

// Whoever has points in this round has started it, perhaps on another device.
bool FlashRaceEventManager::IsCurrentEventStartedByPlayer(const FlashRaceEvent& evt) const {
    return !evt.ableToPostpone || StartedRound(evt) == evt.roundsComplete || evt.score > 0;
}

// After round 0 is claimed, a start stores 1, and 0 < 1 holds. The first win raises roundsComplete
// to 1, and from then on the same stored number marks the current round.
bool FlashRaceEventManager::IsNextRoundEventStartedByPlayer(const FlashRaceEvent& evt) const {
    return evt.ableToPostpone && evt.roundsComplete < StartedRound(evt);
}

// After a claim the next round has to be started, before it the current one.
bool FlashRaceEventManager::ShouldSkipLevelRewards(const FlashRaceEvent& evt) const {
    return !(evt.rewardsClaimed ? IsNextRoundEventStartedByPlayer(evt) : IsCurrentEventStartedByPlayer(evt));
}

// A started round without points still needs enough time. With points, or as a further round
// already started, it may go on until the end.
bool FlashRaceEventManager::IsAllowedToStartOrContinue(const FlashRaceEvent& evt) const {
    return !evt.ableToPostpone || (IsCurrentEventStartedByPlayer(evt) && evt.score > 0) ||
           IsNextRoundEventStartedByPlayer(evt) || HasTimeForRound(evt);
}

// With three rounds, roundsComplete 1 allows another one, since 1 + 1 < 3, while 2 does not. This
// stays true after the next round was started, so callers that offer a round check that
// separately.
bool FlashRaceEventManager::CanEventBeRestarted(const FlashRaceEvent& evt) const {
    return evt.ableToPostpone && evt.IsRaceWon() && evt.rewardsClaimed && evt.roundsComplete + 1 < evt.maxRounds &&
           HasTimeForRound(evt);
}

bool FlashRaceEventManager::WaitsForStart(const FlashRaceEvent& evt) const {
    bool isFirstOfSeveral = evt.roundsComplete == 0 && !evt.rewardsClaimed && evt.maxRounds >= 2;
    return ShouldSkipLevelRewards(evt) && (CanEventBeRestarted(evt) || (isFirstOfSeveral && HasTimeForRound(evt)));
}

// After a claim the number of the next round is stored, otherwise that of the current one, so the
// claim has to be in the record before a further round is started. The start time is written once
// and survives later rounds.
void FlashRaceEventManager::SetEventStartedByPlayer(const FlashRaceEvent& evt) {
    m_userPrefs->SetInt(RoundKey(evt), evt.roundsComplete + (evt.rewardsClaimed ? 1 : 0));
    if (StartTime(evt) < 0) m_userPrefs->SetLong(StartTimeKey(evt), m_timeProvider->GetTimeMs());
}

int64_t FlashRaceEventManager::StartTime(const FlashRaceEvent& evt) const {
    return m_userPrefs->GetLong(StartTimeKey(evt), -1);
}

// The number does not jump at the first win. A started second round gives 0 + 2 before it, and 1 +
// 1 after it.
int FlashRaceEventManager::RoundNumber(const FlashRaceEvent& evt) const {
    return evt.roundsComplete + (IsNextRoundEventStartedByPlayer(evt) ? 2 : 1);
}

// A tier serves the rounds after that in which the one before it began. The last one serves all that follow.
const PlaceRewards& FlashRaceEventManager::GetRewards(const FlashRaceEvent& evt) const {
    if (!evt.ableToPostpone || evt.roundRewards.empty()) return evt.rewards;
    // The tiers must be sorted by their starting round. With tiers at 1, 3 and 5, round 2 takes
    // the tier of 3, and round 6 takes that of 5. The result refers into the event and must not
    // outlive it.
    auto isBeforeRound = [round = RoundNumber(evt)](auto& tier) { return tier.startingFromRound < round; };
    auto tier = std::ranges::find_if_not(evt.roundRewards, isBeforeRound);
    return tier == evt.roundRewards.end() ? evt.roundRewards.back().contents : tier->contents;
}

// The clock minus the running time in milliseconds gives the moment the session began. A race with
// an unclaimed prize does not count as over, so the prize can still be shown.
bool FlashRaceEventManager::WasOverBeforeThisSession(const FlashRaceEvent& evt) const {
    return !evt.HasPrize() && evt.end < m_timeProvider->GetTimeMs() - static_cast<int64_t>(Time::Real() * 1000);
}

bool FlashRaceEventManager::HasRewardBundle() { return m_inventory->ContainsRewardBundleForEvent(EventType()); }

bool FlashRaceEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    if (operationId != CREATE_AD_REWARD_OPERATION) return EventManagerBase::ApplyOperation(evt, operationId, payload);
    auto& reward = Typed(evt).adReward;
    // False tells the caller that nothing was applied, as there is nothing to put into a bundle.
    if (reward.empty()) return false;
    // The info popup and IsOrphanBundle recognise the bundle by this suffix, so the id must keep
    // its form.
    m_inventory->AddRewardBundle({.id = evt.Id() + AD_REWARD_SUFFIX,
                                  .source = std::string(ToString(records::InventoryItemBundleSourceType::RaceEvent)),
                                  .items = reward});
    return true;
}

// The first win after a claim begins the next round, here as on the server.
void FlashRaceEventManager::ApplyScore(Event& evt, int score) {
    // The reset comes before the addition, so that the win counts for the new round. A claimed 10
    // out of 10 and one more point become roundsComplete 1 and score 1. Raising roundsComplete
    // also ends the condition, so the next win simply adds up. Points beyond the target are cut
    // off: 9 + 3 gives 10.
    auto& race = dynamic_cast<FlashRaceEvent&>(evt);
    if (race.rewardsClaimed && IsNextRoundEventStartedByPlayer(race)) {
        ++race.roundsComplete;
        race.score = 0;
        race.rewardsClaimed = false;
        race.leaderboard.reset();
    }
    race.score = std::min(race.score + score, race.targetScore);
}

// A missing and an empty leaderboard both give -1, which GetLeaderboardPosition takes as a sign
// that there is no position.
int FlashRaceEventManager::GetOpponentCount(const Event& evt) {
    auto& board = Typed(evt).leaderboard;
    return board && !board->players.empty() ? static_cast<int>(board->players.size()) : -1;
}

// Without a leaderboard the value is left out of the report. A player who is not on it has 0.
int FlashRaceEventManager::GetTokenBalance(const Event& evt) {
    auto& board = Typed(evt).leaderboard;
    if (!board) return AnalyticsSkipDefault;
    auto own = board->GetPlayer(m_playerProfile->GetPlayerTag());
    return own ? own->score : 0;
}

int FlashRaceEventManager::TokenRequiredNextReward(const Event& evt) {
    constexpr int USUAL_TARGET = 10;
    // The inner bound turns a negative balance into 0, and the outer one keeps the result from
    // going below 0. A balance of 3 leaves 7, and one of 12 leaves 0.
    return std::max(USUAL_TARGET - std::max(GetTokenBalance(evt), 0), 0);
}

namespace {

class RaceEventRewardOperation : public server::EventOperation {
public:
    explicit RaceEventRewardOperation(std::string eventId = "")
        : EventOperation(FlashRaceEventManager::CREATE_AD_REWARD_OPERATION, std::move(eventId)) {}
};

// Answers the hub's questions about a race from the phase that the manager works out. Wins, losses
// and tokens all depend on Counts.
class FlashRaceRules : public EventRules {
public:
    FlashRaceRules() : EventRules(EventType::FlashRace) {}

    // A started round is ongoing even without points. Otherwise the race needs points, and one
    // that waits to be restarted is not ongoing.
    bool IsOngoing(const Ref<Event>& ev) override {
        auto race = ev.As<FlashRaceEvent>();
        if (race->ableToPostpone && !m_manager->ShouldSkipLevelRewards(*race)) return true;
        return !m_manager->CanEventBeRestarted(*race) && race->score > 0;
    }

    bool OnLevelWon(const Ref<Event>& ev, const Stats&) override { return Counts(*ev); }

    bool CountsAsLoss(const Event& ev) override { return Counts(ev); }

    bool AdjustEarned(const Event& ev, const Stats&, bool, records::TokenInfo&) override { return Counts(ev); }

    // An empty answer leaves the decision to the caller, and false hides the tokens.
    std::optional<bool> ShowsTokens(const Event& ev, TokenList) override {
        if (Counts(ev)) return {};
        return false;
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override {
        return PreLevelEntry{.showsAmount = true};
    }

    void AfterScore(const Ref<Event>& ev) override { m_hub->SendEventProgressAnalytics(ev); }

    bool CanShowBadge(const Event& ev) override {
        auto& race = Race(ev);
        return race.HasPrize() || m_manager->IsAllowedToStartOrContinue(race);
    }

    bool HasNews(const Ref<Event>& ev) override { return m_manager->WaitsForStart(Race(*ev)); }

    std::optional<bool> WantsPopup(const Ref<Event>& ev) override {
        if (Race(*ev).HasPrize()) return true;
        return {};
    }

    // The game may have ended between the video and the popup with its reward.
    bool IsOrphanBundle(const Event&, const std::string& bundleId) override {
        return bundleId.ends_with(FlashRaceEventManager::AD_REWARD_SUFFIX);
    }

private:
    static const FlashRaceEvent& Race(const Event& ev) { return dynamic_cast<const FlashRaceEvent&>(ev); }

    // Levels count from the start of a round until its target is reached. Then the prize blocks
    // them, and after the claim the next round has to be started first.
    bool Counts(const Event& ev) { return !m_manager->ShouldSkipLevelRewards(Race(ev)) && !Race(ev).HasPrize(); }

    Inject<EventManager> m_hub;
    Inject<FlashRaceEventManager> m_manager;
};

void InstallFlashRace(Container& c) {
    c.Single<FlashRaceEventManager, EventKindManager>();
    c.Single<FlashRaceRules, EventRules>();
}

OPERATION(RaceEventRewardOperation, "m_raceEventRewardOperations");
EVENT_OPERATION(FlashRaceEventManager::CREATE_AD_REWARD_OPERATION, RaceEventRewardOperation);
EVENT_CLASS(FlashRaceEvent);
EVENT_LIST(10, "flashRaceEvents", FlashRaceEvent);
INSTALLER("App", InstallFlashRace, 1003);

}  // namespace
}  // namespace game::events::flashrace

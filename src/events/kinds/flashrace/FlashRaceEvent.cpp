#include "events/kinds/flashrace/FlashRaceEvent.h"

#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "foundation/records/Tokens.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"
#include "shared/parameters/StoredFields.h"

namespace game::events::flashrace {

using records::EventStatus;
using records::EventType;

// --- the record

FlashRaceEvent::FlashRaceEvent() { eventType = EventType::FlashRace; }

void FlashRaceEvent::Describe(Fields& f) {
    LevelCollectionEvent::Describe(f);
    STORED(targetScore, ableToPostpone, closingTimeMinutes, maxRounds, roundsComplete);
}

Ref<FlashRaceEventManager> FlashRaceEvent::RaceManager() const { return Manager().As<FlashRaceEventManager>(); }

NotificationType FlashRaceEvent::Notification() const {
    return HasPrize() ? NotificationType::Exclamation : LevelCollectionEvent::Notification();
}

BadgeCTA FlashRaceEvent::CallToAction() const {
    if (HasPrize()) return BadgeCTA::Open;
    return RaceManager()->ShouldSkipLevelRewards(*this) ? BadgeCTA::Join : LevelCollectionEvent::CallToAction();
}

bool FlashRaceEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    return HasPrize() || !StatusMatches(EventStatus::InfoSeen) ||
           (StatusMatches(EventStatus::Ended) && !rewardsClaimed);
}

// --- rounds

static std::string RoundKey(const Event& evt) { return evt.Id() + "_flashRaceStartedRoundNumber"; }

int FlashRaceEventManager::StartedRound(const FlashRaceEvent& evt) const {
    return m_userPrefs->GetInt(RoundKey(evt), -1);
}

bool FlashRaceEventManager::HasTimeForRound(const FlashRaceEvent& evt) const {
    return evt.end - m_timeProvider->GetTimeMs() > int64_t{evt.closingTimeMinutes} * 60'000;
}

bool FlashRaceEventManager::IsCurrentEventStartedByPlayer(const FlashRaceEvent& evt) const {
    return !evt.ableToPostpone || StartedRound(evt) == evt.roundsComplete;
}

bool FlashRaceEventManager::IsNextRoundEventStartedByPlayer(const FlashRaceEvent& evt) const {
    return evt.ableToPostpone && evt.roundsComplete < StartedRound(evt);
}

bool FlashRaceEventManager::ShouldSkipLevelRewards(const FlashRaceEvent& evt) const {
    return !(evt.rewardsClaimed ? IsNextRoundEventStartedByPlayer(evt) : IsCurrentEventStartedByPlayer(evt));
}

bool FlashRaceEventManager::IsAllowedToStartOrContinue(const FlashRaceEvent& evt) const {
    return !evt.ableToPostpone || (IsCurrentEventStartedByPlayer(evt) && evt.score > 0) ||
           IsNextRoundEventStartedByPlayer(evt) || HasTimeForRound(evt);
}

bool FlashRaceEventManager::CanEventBeRestarted(const FlashRaceEvent& evt) const {
    return evt.ableToPostpone && evt.IsRaceWon() && evt.rewardsClaimed && evt.roundsComplete + 1 < evt.maxRounds &&
           HasTimeForRound(evt);
}

void FlashRaceEventManager::SetEventStartedByPlayer(const FlashRaceEvent& evt) {
    m_userPrefs->SetInt(RoundKey(evt), evt.roundsComplete + (evt.rewardsClaimed ? 1 : 0));
}

int FlashRaceEventManager::RoundNumber(const FlashRaceEvent& evt) const {
    return evt.roundsComplete + (IsNextRoundEventStartedByPlayer(evt) ? 2 : 1);
}

// The first win after a claim begins the next round, here as on the server.
void FlashRaceEventManager::ApplyScore(Event& evt, int score) {
    auto& race = dynamic_cast<FlashRaceEvent&>(evt);
    if (race.rewardsClaimed && IsNextRoundEventStartedByPlayer(race)) {
        ++race.roundsComplete;
        race.score = 0;
        race.rewardsClaimed = false;
        race.leaderboard.reset();
    }
    race.score = std::min(race.score + score, race.targetScore);
}

int FlashRaceEventManager::GetOpponentCount(const Event& evt) {
    auto& board = Typed(evt).leaderboard;
    return board && !board->players.empty() ? static_cast<int>(board->players.size()) : -1;
}

namespace {

class FlashRaceRules : public EventRules {
public:
    FlashRaceRules() : EventRules(EventType::FlashRace) {}

    bool IsOngoing(const Ref<Event>& ev) override {
        auto race = ev.As<FlashRaceEvent>();
        if (race->ableToPostpone && !m_manager->ShouldSkipLevelRewards(*race)) return true;
        return !m_manager->CanEventBeRestarted(*race) && race->score > 0;
    }

    bool OnLevelWon(const Ref<Event>& ev, const Stats&) override { return Counts(*ev); }

    bool CountsAsLoss(const Event& ev) override { return Counts(ev); }

    bool AdjustEarned(const Event& ev, const Stats&, bool, records::TokenInfo&) override { return Counts(ev); }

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

    bool HasNews(const Ref<Event>& ev) override { return m_manager->CanEventBeRestarted(Race(*ev)); }

    std::optional<bool> WantsPopup(const Ref<Event>& ev) override {
        if (Race(*ev).HasPrize()) return true;
        return {};
    }

private:
    static const FlashRaceEvent& Race(const Event& ev) { return dynamic_cast<const FlashRaceEvent&>(ev); }

    bool Counts(const Event& ev) { return !m_manager->ShouldSkipLevelRewards(Race(ev)) && !Race(ev).HasPrize(); }

    Inject<EventManager> m_hub;
    Inject<FlashRaceEventManager> m_manager;
};

void InstallFlashRace(Container& c) {
    c.Single<FlashRaceEventManager, EventKindManager>();
    c.Single<FlashRaceRules, EventRules>();
}

EVENT_CLASS(FlashRaceEvent);
EVENT_LIST(10, "flashRaceEvents", FlashRaceEvent);
INSTALLER("App", InstallFlashRace, 1003);

}  // namespace
}  // namespace game::events::flashrace

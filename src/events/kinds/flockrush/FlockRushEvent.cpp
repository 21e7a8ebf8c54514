#include "events/kinds/flockrush/FlockRushEvent.h"

#include <cmath>

#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRules.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "server/operations/EventOperation.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventGameConfigs.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IPlayerStatistics.h"

namespace game::events {

using flockrush::FlockRushEventManager;
using records::BirdType;
using records::DifficultyLabelType;
using records::EventStatus;
using records::EventType;

// --- the record

void FlockRushEvent::Describe(Fields& f) {
    LevelCollectionEvent::Describe(f);
    STORED(levelDifficultyMultiplier, birdScores, chainMultiplierIncrement, unlimitedLivesDurationMinutes);
    STORED(competitionDurationMinutes, competitionEndTime, groupSize);
}

void FlockRushEvent::Setup(const Ref<IEventManager>& manager) {
    LevelCollectionEvent::Setup(manager);
    chainMultiplier = flockrush::ChainMultiplier(chainMultiplierIncrement);
    if (!chainMultiplier.IsValid())
        LogWarning("The chains of " + Id() +
                   " count once, because the list of increments is broken: " + chainMultiplierIncrement);
}

int FlockRushEvent::PointsOf(BirdType bird, bool superBombActive) const {
    switch (bird) {
        case BirdType::Rusk: return birdScores.rusk;
        case BirdType::Quillo: return birdScores.quillo;
        case BirdType::Gusk: return superBombActive ? birdScores.superBomb : birdScores.gusk;
        default: return 0;
    }
}

int FlockRushEvent::DifficultyMultiplier(DifficultyLabelType difficulty) const {
    switch (difficulty) {
        case DifficultyLabelType::Normal: return levelDifficultyMultiplier.normal;
        case DifficultyLabelType::Hard: return levelDifficultyMultiplier.hard;
        case DifficultyLabelType::VeryHard: return levelDifficultyMultiplier.extreme;
        default: return 0;
    }
}

int FlockRushEvent::ScoreOf(const std::vector<Chain>& chains, DifficultyLabelType difficulty,
                            bool superBombActive) const {
    double sum = 0;
    for (auto& chain : chains) {
        int points = 0, birds = 0;
        for (auto bird : chain) {
            points += PointsOf(bird, superBombActive);
            birds += bird != BirdType::None;
        }
        sum += points * chainMultiplier.After(birds);
    }
    // Single precision keeps a sum such as 30.000000000000004 from being rounded up.
    return static_cast<int>(std::ceil(static_cast<float>(sum * DifficultyMultiplier(difficulty))));
}

// --- its status

Ref<FlockRushEventManager> FlockRushEvent::RushManager() const { return Manager().As<FlockRushEventManager>(); }

bool FlockRushEvent::HasPrize() const {
    return StatusMatches(EventStatus::Ended) && RushManager()->GetRewardCount(Id()) > 0;
}

double FlockRushEvent::GetTimeLeft(int64_t serverTime) const {
    return StatusMatches(EventStatus::Joined) ? RushManager()->GetCompetitionTimeLeft(*this, serverTime)
                                              : LevelCollectionEvent::GetTimeLeft(serverTime);
}

NotificationType FlockRushEvent::Notification() const {
    using enum NotificationType;
    if (Manager()->IsOffline()) return Offline;
    bool isNew = !StatusMatches(EventStatus::Joined) && !StatusMatches(EventStatus::StartSeen) &&
                 !StatusMatches(EventStatus::Ended);
    return isNew || HasPrize() ? Exclamation : None;
}

BadgeCTA FlockRushEvent::CallToAction() const {
    if (HasPrize()) return BadgeCTA::Open;
    bool isOpen = !StatusMatches(EventStatus::Joined) && !StatusMatches(EventStatus::Ended);
    return isOpen ? BadgeCTA::Join : Event::CallToAction();
}

bool FlockRushEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (HasPrize()) return true;
    if (StatusMatches(EventStatus::StartSeen)) return false;
    auto configs = Manager()->GameConfigs();
    return (configs && configs->IsEligibleToShowStartPopup()) || !StatusMatches(EventStatus::InfoSeen);
}

contracts::Parameters FlockRushEvent::GetProgressAnalyticsParameters(int) const {
    return RushManager()->GetProgressAnalytics(*this);
}

namespace flockrush {

// --- the manager

using Saving = FlockRushEventManager::Saving;

void FlockRushState::Describe(Fields& f) { STORED(IsJoined, IsFinalRewardClaimed, TimeSinceJoin); }

// The event's own end also ends a competition that would last longer.
int64_t FlockRushEventManager::CompetitionEnd(const FlockRushEvent& evt) {
    return evt.competitionEndTime > 0 ? std::min(evt.competitionEndTime, evt.end) : evt.end;
}

bool FlockRushEventManager::IsEventEnded(const Event& evt) {
    return CompetitionEnd(Typed(evt)) <= m_timeProvider->GetTimeMs();
}

Ref<FlockRushEvent> FlockRushEventManager::GetEvent() {
    if (Events().empty()) return nullptr;
    auto ended = std::ranges::find_if(Events(), [this](auto& evt) { return IsEventEnded(*evt); });
    auto& current = ended == Events().end() ? Events().front() : *ended;
    return current->start < m_timeProvider->GetTimeMs() ? current.As<FlockRushEvent>() : nullptr;
}

bool FlockRushEventManager::HasJoined(const Ref<contracts::IEvent>& event) {
    return event && StatusMatches(event->Id(), EventStatus::Joined);
}

double FlockRushEventManager::GetCompetitionTimeLeft(const FlockRushEvent& evt, int64_t now) {
    auto end = static_cast<double>(CompetitionEnd(evt));
    double joined = GetEventState(evt)->TimeSinceJoin;
    if (evt.competitionEndTime == 0 && joined >= 0)  // The server has not answered yet.
        end = std::min(end, joined + static_cast<double>(evt.competitionDurationMinutes * MINUTE));
    return (end - static_cast<double>(now)) / 1000;
}

int FlockRushEventManager::GetRewardCount(const std::string& eventId) {
    return m_inventory->GetBundlesCountForBadges(eventId, /*includeFinal=*/true);
}

Saving FlockRushEventManager::Join(std::string eventId, CancelToken ct) {
    return SendOperation(std::move(eventId), JOIN_OPERATION, {}, ct);
}

Saving FlockRushEventManager::SetEventJoined(const std::string& eventId) {
    return ChangeState(eventId, [&](FlockRushState& state) {
        if (!std::exchange(state.IsJoined, true))
            state.TimeSinceJoin = static_cast<double>(m_timeProvider->GetTimeMs());
    });
}

Saving FlockRushEventManager::SetFinalRewardClaimed(const std::string& eventId) {
    return ChangeState(eventId, [](FlockRushState& state) { state.IsFinalRewardClaimed = true; });
}

int FlockRushEventManager::GetOpponentCount(const Event& evt) {
    auto& board = Typed(evt).leaderboard;
    return board && !board->players.empty() ? static_cast<int>(board->players.size()) : -1;
}

int FlockRushEventManager::GetLeaderboardPosition(const Event& evt) {
    return GetOpponentCount(evt) < 0 ? -1 : Typed(evt).leaderboard->GetPlayerPosition(m_playerProfile->GetPlayerTag());
}

contracts::Parameters FlockRushEventManager::GetProgressAnalytics(const FlockRushEvent& evt) {
    return {{"event_name", evt.configuration},
            {"event_id", evt.Id()},
            {"event_start_time", std::to_string(evt.start)},
            {"event_player_start_time", std::to_string(std::llround(GetEventState(evt)->TimeSinceJoin))},
            {"score_count", std::to_string(evt.score)},
            {"leaderboard_id", evt.groupId},
            {"leaderboard_position", std::to_string(evt.position)},
            {"bots_amount", std::to_string(GetBotsAmount(evt))}};
}

namespace {

// --- the operation

class JoinFlockRushOperation : public server::EventOperation {
public:
    explicit JoinFlockRushOperation(std::string eventId = "")
        : EventOperation(FlockRushEventManager::JOIN_OPERATION, std::move(eventId)) {}
};

OPERATION(JoinFlockRushOperation, "m_joinFlockRushOperations");
EVENT_OPERATION(FlockRushEventManager::JOIN_OPERATION, JoinFlockRushOperation);

// --- what the hub asks

class FlockRushRules : public EventRules {
public:
    FlockRushRules() : EventRules(EventType::FlockRush) {}

    std::optional<bool> Participates(const Event& ev) override {
        auto current = m_manager->GetEvent();
        if (current && current->Id() == ev.Id()) return {};
        return false;
    }

    bool IsOngoing(const Ref<Event>& ev) override { return m_manager->HasJoined(ev); }

    // --- a level
    bool OnLevelWon(const Ref<Event>& ev, const Stats&) override { return m_manager->HasJoined(ev); }

    int Points(const Ref<Event>& ev, const Stats&) override {
        return Rush(*ev).ScoreOf(m_playerStatistics->BoosterSequencesList(), m_coreManager->CurrentDifficultyLabel(),
                                 m_coreManager->IsSuperBombActive());
    }

    void AfterScore(const Ref<Event>& ev) override { m_hub->SendEventProgressAnalytics(ev); }

    bool CountsAsLoss(const Event&) override { return false; }

    // --- tokens
    std::optional<bool> ShowsTokens(const Event& ev, TokenList) override {
        if (m_manager->StatusMatches(ev.Id(), EventStatus::Joined)) return {};
        return false;
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override { return PreLevelEntry(); }

    // The level's difficulty shows as a multiplier beside the plain points.
    bool AdjustEarned(const Event& ev, const Stats&, bool, records::TokenInfo& token) override {
        token.UseDifficultyBasedMultiplierStyle = true;
        int multiplier = Rush(ev).DifficultyMultiplier(m_coreManager->CurrentDifficultyLabel());
        if (multiplier < 2) return true;
        token.Amount /= multiplier;
        token.ScoreMultiplier = multiplier;
        token.HasScoreDoubler = true;
        return true;
    }

    bool UsesDoublerStyle(const Event&, bool) override { return false; }

private:
    static const FlockRushEvent& Rush(const Event& ev) { return dynamic_cast<const FlockRushEvent&>(ev); }

    Inject<EventManager> m_hub;
    Inject<FlockRushEventManager> m_manager;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
};

void InstallFlockRush(Container& c) {
    c.Single<FlockRushEventManager, EventKindManager, contracts::IFlockRushEventManager>();
    c.Single<FlockRushRules, EventRules>();
}

INSTALLER("App", InstallFlockRush, 1017);

}  // namespace
}  // namespace flockrush

namespace {

EVENT_CLASS(FlockRushEvent);
EVENT_LIST(29, "flockRushEvents", FlockRushEvent);

}  // namespace
}  // namespace game::events

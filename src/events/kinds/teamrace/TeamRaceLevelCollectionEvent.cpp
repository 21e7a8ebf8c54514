#include "events/kinds/teamrace/TeamRaceLevelCollectionEvent.h"

#include "events/framework/EventClass.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/hub/EventRules.h"
#include "events/ui/TeamEventView.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events {

using records::EventStatus;
using records::EventType;

constexpr int REWARDED_PLAYERS = 3, REWARDED_TEAMS = 10;

static bool IsAmongFirst(int count, int position) { return position >= 0 && position < count; }

class TeamRaceLevelCollectionEventManager : public EventManagerBase<TeamRaceLevelCollectionEvent, NullState>,
                                            public ILeaderboardAnalytics {
public:
    Inject<IEventTeamManager> TeamManager;

    TeamRaceLevelCollectionEventManager()
        : EventManagerBase("TeamRaceLevelCollectionEventManager", EventType::TeamVersus) {}

    // The limit keeps a player from hopping from team to team during a race.
    bool CanPlayerParticipate(const Event& evt) {
        return TeamManager->GetTeamRaceJoinCount(evt.Id()) <= TeamManager->GetMaxTeamRaceJoins();
    }

    int GetBundlesCount(const std::string& eventId) {
        return m_inventory->GetBundlesCountForBadges(eventId, /*includeFinal=*/true);
    }

    // --- analytics
    std::string GetOpponentType(const Event&) override { return "team"; }

    int GetOpponentCount(const Event& evt) override {
        auto& teams = Typed(evt).leaderboard.teams;
        return teams.empty() ? -1 : static_cast<int>(teams.size());
    }

    int GetLeaderboardPosition(const Event& evt) override { return Typed(evt).GetOwnTeamPosition(); }

protected:
    bool Accepts(const Event& evt) const override {
        return EventManagerBase::Accepts(evt) && evt.eventType == EventType::TeamVersus;
    }

    bool IsEventEligible(const Event& evt) override { return TeamManager->HasTeam() && CanPlayerParticipate(evt); }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    std::string EventCompetitionType(const Event&) override { return "competitive"; }

private:
    Inject<contracts::IEventInventory> m_inventory;
};

TeamRaceLevelCollectionEvent::TeamRaceLevelCollectionEvent() {
    eventType = EventType::TeamVersus;
    configuration = "TeamVsTeamLevelEvent";
}

void TeamRaceLevelCollectionEvent::Team::Describe(Fields& f) {
    STORED(teamId, name, emblem, score, previousScore, spExpiry);
}

void TeamRaceLevelCollectionEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(totalScore, minTeamSize, rewards, contributionRewards, playerScores, leaderboard);
}

Ref<TeamRaceLevelCollectionEventManager> TeamRaceLevelCollectionEvent::RaceManager() const {
    return Manager().As<TeamRaceLevelCollectionEventManager>();
}

void TeamRaceLevelCollectionEvent::Setup(const Ref<IEventManager>& manager) {
    Event::Setup(manager);
    score = playerScores ? ScoreOfPlayer(*playerScores, RaceManager()->TeamManager->OwnTag()) : 0;
    position = GetOwnPosition() + 1;
}

// --- Positions

bool TeamRaceLevelCollectionEvent::HasTeam() const { return RaceManager()->TeamManager->HasTeam(); }

int TeamRaceLevelCollectionEvent::GetPlayerPosition(const std::string& playerTag) const {
    return playerScores ? IndexOfPlayer(*playerScores, playerTag) : -1;
}

int TeamRaceLevelCollectionEvent::GetOwnPosition() const {
    return GetPlayerPosition(RaceManager()->TeamManager->OwnTag());
}

int TeamRaceLevelCollectionEvent::GetTeamPosition(const std::string& teamId) const {
    auto found = std::ranges::find(leaderboard.teams, teamId, &Team::teamId);
    return found == leaderboard.teams.end() ? -1 : static_cast<int>(found - leaderboard.teams.begin());
}

int TeamRaceLevelCollectionEvent::GetOwnTeamPosition() const {
    return HasTeam() ? GetTeamPosition(RaceManager()->TeamManager->EventTeam()->TeamId()) : -1;
}

// --- Taking part

bool TeamRaceLevelCollectionEvent::HasStarted() const {
    return playerScores && !playerScores->empty() && !leaderboard.teams.empty();
}

bool TeamRaceLevelCollectionEvent::HasEnoughParticipants(const records::ITeam& team) const {
    return playerScores && (HasStarted() ? std::ssize(*playerScores) : std::ssize(team.Members())) >= minTeamSize;
}

bool TeamRaceLevelCollectionEvent::IsPlayerParticipating(const std::string& playerTag) const {
    return RaceManager()->CanPlayerParticipate(*this) && (!HasStarted() || GetPlayerPosition(playerTag) >= 0);
}

bool TeamRaceLevelCollectionEvent::IsPlayerEligible() const { return StatusMatches(EventStatus::EventEligible); }

// --- The end

bool TeamRaceLevelCollectionEvent::ShouldGetRewardAtEnd() const {
    return IsAmongFirst(REWARDED_PLAYERS, GetOwnPosition()) || IsAmongFirst(REWARDED_TEAMS, GetOwnTeamPosition());
}

bool TeamRaceLevelCollectionEvent::HasRewardToClaim() const {
    return StatusMatches(EventStatus::Ended) && (RaceManager()->GetBundlesCount(Id()) > 0 || ShouldGetRewardAtEnd());
}

NotificationType TeamRaceLevelCollectionEvent::Notification() const {
    return HasRewardToClaim() ? NotificationType::Exclamation : Event::Notification();
}

BadgeCTA TeamRaceLevelCollectionEvent::CallToAction() const {
    return HasRewardToClaim() ? BadgeCTA::Open : Event::CallToAction();
}

bool TeamRaceLevelCollectionEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (StatusMatches(EventStatus::Ended) && HasTeam()) return IsAmongFirst(REWARDED_TEAMS, GetOwnTeamPosition());
    return !StatusMatches(EventStatus::InfoSeen);
}

int TeamRaceLevelCollectionEvent::GetChestType() const {
    constexpr int BIG_CHEST = 6;
    int own = GetOwnPosition();
    return !contributionRewards.empty() && IsAmongFirst(REWARDED_PLAYERS, own) ? BIG_CHEST - own : SMALL_CHEST;
}

contracts::Parameters TeamRaceLevelCollectionEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    contracts::Parameters report;
    if (HasTeam()) report.Set("leaderboard_position_team", std::to_string(GetOwnTeamPosition() + 1));
    report.Set("score_count", std::to_string(score));
    report.Set("score_count_team", std::to_string(totalScore));
    return report;
}

namespace {

class TeamRaceRules : public EventRules {
public:
    TeamRaceRules() : EventRules(EventType::TeamVersus) {}

    bool NeedsTeam() override { return true; }

    void FillProgressBar(const Ref<Event>& ev, const Ref<Entity>& parent) override {
        ShowTeamEventView("events/teamrace/PositionView", ev, parent);
    }

    std::string FinalSuffix() override { return "_contrib"; }

    // The result only opens for members of a team that raced, so the common popup pays whoever has left it.
    bool IsOrphanBundle(const Event& ev, const std::string&) override {
        return static_cast<const TeamRaceLevelCollectionEvent&>(ev).GetOwnTeamPosition() < 0;
    }
};

void InstallTeamRace(Container& c) {
    c.Single<TeamRaceLevelCollectionEventManager, EventKindManager>();
    c.Single<TeamRaceRules, EventRules>();
}

EVENT_CLASS(TeamRaceLevelCollectionEvent);
EVENT_LIST(9, "teamVersusLevelEvents", TeamRaceLevelCollectionEvent);
INSTALLER("App", InstallTeamRace, 1026);

}  // namespace
}  // namespace game::events

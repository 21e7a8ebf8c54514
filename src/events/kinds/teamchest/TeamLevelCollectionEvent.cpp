#include "events/kinds/teamchest/TeamLevelCollectionEvent.h"

#include "engine/scene/Assets.h"
#include "engine/scene/Entity.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/hub/EventRules.h"
#include "events/ui/TeamEventView.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events::teamchest {

using records::EventStatus;
using records::EventType;

constexpr int FIRST_POSITION_WITHOUT_POPUP = 10;

class TeamLevelCollectionEventManager : public EventManagerBase<TeamLevelCollectionEvent, NullState>,
                                        public ILeaderboardAnalytics,
                                        public IMilestoneAnalytics,
                                        public ITokenRewardsAnalytics {
public:
    Inject<IEventTeamManager> TeamManager;

    TeamLevelCollectionEventManager() : EventManagerBase("TeamLevelCollectionEventManager", EventType::Team) {}

    void FillEmptyMembers(TeamLevelCollectionEvent& evt) {
        for (auto& member : Members())
            if (IndexOfPlayer(evt.playerScores, member->PlayerTag()) < 0)
                evt.playerScores.push_back({member->PlayerTag(), 0});
    }

    // Players who have left the team keep their share of the total, but have no row and take no place.
    void UpdateLeaderboard(TeamLevelCollectionEvent& evt) {
        if (!TeamManager->HasTeam()) return;
        auto members = Members();
        auto ownTag = TeamManager->OwnTag();
        evt.leaderboard.emplace();
        for (auto& entry : evt.playerScores) {
            auto member = std::ranges::find(members, entry.playerTag, [](auto& each) { return each->PlayerTag(); });
            if (member == members.end()) continue;
            if (entry.playerTag == ownTag) {
                (*member)->SetName(m_playerProfile->GetPlayerName());
                (*member)->SetAvatar(m_playerProfile->GetPlayerAvatar());
            }
            evt.leaderboard->players.push_back((*member)->Convert2Player(entry.score));
        }
        evt.position = evt.leaderboard->GetPlayerPosition(ownTag);
    }

    int GetBundlesCount(const std::string& eventId) {
        return m_inventory->GetBundlesCountForBadges(eventId, /*includeFinal=*/true);
    }

    // --- analytics
    std::string GetOpponentType(const Event&) override { return "teammate"; }

    int GetOpponentCount(const Event&) override { return static_cast<int>(Members().size()); }

    int GetLeaderboardPosition(const Event& evt) override {
        return IndexOfPlayer(Typed(evt).playerScores, m_playerProfile->GetPlayerTag());
    }

    int MilestoneRewardsTotal(const Event& evt) override { return static_cast<int>(Typed(evt).rewards.size()); }

    int MilestoneRewardUnlock(const Event& evt) override { return Typed(evt).GetRewardReached(); }

    int GetTokenBalance(const Event& evt) override { return evt.score; }

    int TokenRequiredNextReward(const Event& evt) override {
        int reached = Typed(evt).GetRewardReached();
        return reached == 0 ? -1 : Typed(evt).rewards[static_cast<std::size_t>(reached - 1)].score - evt.score;
    }

protected:
    bool Accepts(const Event& evt) const override {
        return EventManagerBase::Accepts(evt) && evt.eventType == EventType::Team;
    }

    bool IsEventEligible(const Event&) override { return TeamManager->HasTeam(); }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    std::string EventCompetitionType(const Event&) override { return "cooperative"; }

private:
    std::vector<Ref<records::ITeamMember>> Members() {
        auto team = TeamManager->EventTeam();
        return team ? team->Members() : std::vector<Ref<records::ITeamMember>>();
    }

    Inject<contracts::IEventInventory> m_inventory;
};

TeamLevelCollectionEvent::TeamLevelCollectionEvent() {
    eventType = EventType::Team;
    configuration = "TeamLevel";
}

void TeamLevelCollectionEvent::Describe(Fields& f) {
    LeaderboardEvent::Describe(f);
    STORED(totalScore, playerScores, rewards);
}

Ref<TeamLevelCollectionEventManager> TeamLevelCollectionEvent::ChestManager() const {
    return Manager().As<TeamLevelCollectionEventManager>();
}

void TeamLevelCollectionEvent::Setup(const Ref<IEventManager>& manager) {
    LeaderboardEvent::Setup(manager);
    auto& teams = ChestManager()->TeamManager;
    score = 0;
    if (!teams->HasTeam()) return;
    ChestManager()->FillEmptyMembers(*this);
    score = ScoreOfPlayer(playerScores, teams->OwnTag());
    RefreshLeaderboard();
}

void TeamLevelCollectionEvent::RefreshLeaderboard() { ChestManager()->UpdateLeaderboard(*this); }

bool TeamLevelCollectionEvent::HasReward() const {
    return ChestManager()->GetBundlesCount(Id()) >= 1 || position < FIRST_POSITION_WITHOUT_POPUP;
}

NotificationType TeamLevelCollectionEvent::Notification() const {
    return StatusMatches(EventStatus::Ended) && HasReward() ? NotificationType::Exclamation
                                                            : LeaderboardEvent::Notification();
}

BadgeCTA TeamLevelCollectionEvent::CallToAction() const {
    bool isClaimable = StatusMatches(EventStatus::EventEligible | EventStatus::Ended) && HasReward();
    return isClaimable ? BadgeCTA::Open : LeaderboardEvent::CallToAction();
}

bool TeamLevelCollectionEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (StatusMatches(EventStatus::EventEligible | EventStatus::Ended) && position < FIRST_POSITION_WITHOUT_POPUP)
        return true;
    return !StatusMatches(EventStatus::InfoSeen);
}

int TeamLevelCollectionEvent::GetChestType() const {
    constexpr int MEDIUM_CHEST = 5, BIG_CHEST = 6;
    auto missed = std::ranges::count_if(rewards, [this](auto& goal) { return goal.score > totalScore; });
    if (missed == std::ssize(rewards)) return SMALL_CHEST;
    return missed == 0 ? BIG_CHEST : missed == 1 ? MEDIUM_CHEST : SMALL_CHEST;
}

int TeamLevelCollectionEvent::GetRewardReached() const {
    auto last = std::find_if(rewards.rbegin(), rewards.rend(), [this](auto& goal) { return goal.score <= totalScore; });
    return static_cast<int>(rewards.rend() - last);
}

contracts::Parameters TeamLevelCollectionEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    auto& teams = ChestManager()->TeamManager;
    if (!teams->HasTeam()) return {};
    contracts::Parameters report;
    for (std::size_t i = 0; i < rewards.size(); ++i)
        report.Set("event_goal_amount_" + std::to_string(i + 1), std::to_string(rewards[i].score));
    report.Set("rewards_reached", std::to_string(GetRewardReached()));
    report.Set("score_count", std::to_string(ScoreOfPlayer(playerScores, teams->OwnTag())));
    report.Set("score_count_team", std::to_string(totalScore));
    return report;
}

namespace {

class TeamChestRules : public EventRules {
public:
    TeamChestRules() : EventRules(EventType::Team) {}

    bool NeedsTeam() override { return true; }

    // A player who has left the team still claims the prize.
    bool ShowsEmptyLeaderboard() override { return true; }

    // A player who has seen the start and has not scored yet is shown how far the team has come.
    std::optional<Ref<Entity>> JoinTemplate(const Ref<Event>& ev) override {
        if (!m_manager->StatusMatches(ev->Id(), EventStatus::StartSeen)) return {};
        return Assets::Get<Entity>("events/teamchest/TeamEventInfoPopup");
    }

    void FillProgressBar(const Ref<Event>& ev, const Ref<Entity>& parent) override {
        ShowTeamEventView("events/teamchest/ProgressBar", ev, parent);
    }

private:
    Inject<TeamLevelCollectionEventManager> m_manager;
};

void InstallTeamChest(Container& c) {
    c.Single<TeamLevelCollectionEventManager, EventKindManager>();
    c.Single<TeamChestRules, EventRules>();
}

EVENT_CLASS(TeamLevelCollectionEvent);
EVENT_LIST(8, "teamLevelEvents", TeamLevelCollectionEvent);
INSTALLER("App", InstallTeamChest, 1025);

}  // namespace
}  // namespace game::events::teamchest

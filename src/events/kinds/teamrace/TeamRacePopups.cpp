// The popups of a team race that runs: the one that invites the team, and the one with the track and the members.
#include "events/hub/EventManager.h"
#include "events/kinds/teamrace/TeamRaceBoard.h"
#include "events/kinds/teamrace/TeamRaceTrack.h"
#include "events/ui/EventInfoPopup.h"
#include "events/ui/EventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/economy/ItemViews.h"
#include "meta/rankings/LeaderboardBlocks.h"
#include "meta/teams/TeamManager.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::events::teamrace {
namespace {

using Race = TeamRaceLevelCollectionEvent;

class TeamRaceEventStartPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override {
        EventInfoPopup::Describe(f);
        STORED(m_messageText, m_playerParticipatingLocalization, m_notEnoughParticipantsLocalization);
    }

    void Setup(const Ref<Event>& ev) override {
        EventInfoPopup::Setup(ev);
        auto race = ev.As<Race>();
        if (!race) return Close();
        auto team = m_eventTeamManager->EventTeam();
        m_messageText->SetKey(team && race->HasEnoughParticipants(*team) ? m_playerParticipatingLocalization.Value
                                                                         : m_notEnoughParticipantsLocalization.Value);
    }

private:
    Ref<ui::LocalizedRichText> m_messageText;
    ui::LocalizationKey m_playerParticipatingLocalization, m_notEnoughParticipantsLocalization;
    Inject<IEventTeamManager> m_eventTeamManager;
};

class TeamRaceEventHubPopup : public EventPopup {
public:
    void Describe(Fields& f) override {
        EventPopup::Describe(f);
        STORED(m_track, m_leaderboard, m_errorMessage, m_rewardItemTemplate, m_rewardContainers, m_movementPeriod,
               m_itemCurve, m_audioItemMovement, m_notEnoughParticipantsLocalization);
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        EventPopup::Setup(ev, std::move(onCloseCallback));
        auto race = ev.As<Race>();
        if (!race) return;
        if (m_timer) m_timer->StartSelfUpdate(m_eventManager->GetTimeLeft(ev));
        for (std::size_t place = 0; place < m_rewardContainers.size(); ++place)
            CreateRewardItems(m_rewardContainers[place], RewardsOfPlace(race->rewards, static_cast<int>(place)));
        m_track->SetWaiting(true);
        auto team = m_teams->EventTeam();
        bool isTooSmall = team && race->HasStarted() && !race->HasEnoughParticipants(*team);  // It wins no chests.
        if (isTooSmall)
            m_errorMessage->FindInChildren<ui::LocalizedRichText>(Include::Inactive)
                ->SetKey(m_notEnoughParticipantsLocalization.Value);
        bool hasMembers = !isTooSmall && m_leaderboard->ShowMembers(*race, /*hasEventEnded=*/false);
        runtime::Show(m_leaderboard, hasMembers);
        m_errorMessage->SetActive(!hasMembers);
        if (!race->leaderboard.teams.empty()) return StartRace();
        m_eventManager->RefreshData({this, &TeamRaceEventHubPopup::OnRefreshed});
    }

private:
    void OnRefreshed() {
        RefreshEventData();
        if (m_eventReference.As<Race>())
            StartRace();
        else
            Close();
    }

    void StartRace() {
        m_track->InitRacers(
            {.racers = TeamRacerController::RacersOf(*m_eventReference.As<Race>()),
             .sound = m_audioItemMovement,
             .seconds = m_movementPeriod,
             .curve = m_itemCurve,
             .badgeCallback = [teams = Ref<teams::TeamManager>(m_teams)](const std::string& id, const Ref<Racer>&) {
                 rankings::LeaderboardCommonBlock::ShowTeam(teams, id, /*disableJoin=*/true);
             }});
    }

    void CreateRewardItems(const Ref<Entity>& parent, const std::vector<records::InventoryItemStacked>& items) {
        parent->ClearChildren();
        for (auto& item : m_rewardManager->GetConvertedItems(items))
            Instantiate(m_rewardItemTemplate, parent)->Setup(item);
    }

    Ref<TeamRacerController> m_track;
    Ref<TeamRaceLeaderboard> m_leaderboard;
    Ref<Entity> m_errorMessage;
    Ref<economy::InventoryItemView> m_rewardItemTemplate;
    std::vector<Ref<Entity>> m_rewardContainers;  // Those of the first places.
    float m_movementPeriod = 1;                   // In seconds.
    Curve m_itemCurve;
    std::string m_audioItemMovement;
    ui::LocalizationKey m_notEnoughParticipantsLocalization;
    Inject<teams::TeamManager> m_teams;
};

COMPONENT(TeamRaceEventStartPopup);
COMPONENT(TeamRaceEventHubPopup);

}  // namespace
}  // namespace game::events::teamrace

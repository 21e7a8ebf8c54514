// The rankings of the team race: what the members of the own team have added, and the teams themselves.
#pragma once
#include "events/kinds/teamrace/TeamRaceLevelCollectionEvent.h"
#include "events/ui/LeaderboardControl.h"
#include "shared/events/EventContracts.h"

namespace game::events::teamrace {

class TeamRaceLeaderboard : public LeaderboardControlBase {
public:
    // Only present members are listed. Returns false if there is nobody to list.
    bool ShowMembers(const TeamRaceLevelCollectionEvent& race, bool hasEventEnded);
    void ShowTeams(const TeamRaceLevelCollectionEvent& race);

protected:
    void SetupRow(const LeaderboardControlModel& model, const Row& row, const records::Player& player, int index,
                  bool localPlayer, const EventLeaderboardRow::Items& rewards) override;

private:
    TeamRaceLevelCollectionEvent::RewardLists m_chests;  // They go by the place of a member.
    Inject<IEventTeamManager> m_teamManager;
};

}  // namespace game::events::teamrace

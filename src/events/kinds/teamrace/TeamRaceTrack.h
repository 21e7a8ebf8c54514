// The track of the team race, on which the balloons of the teams rise.
#pragma once
#include "events/kinds/teamrace/TeamRaceLevelCollectionEvent.h"
#include "events/ui/RaceTrack.h"
#include "shared/events/EventContracts.h"

namespace game::events::teamrace {

class TeamRacerController : public RacerController {
public:
    void OnEnabled() override { InitRacerMovements(); }  // Whoever opens the track again sees the climb again.

    static RacerList RacersOf(const TeamRaceLevelCollectionEvent& race);

protected:
    bool OwnRacerPredicate(const RacerData& racer) const override;

private:
    Inject<IEventTeamManager> m_teamManager;
};

}  // namespace game::events::teamrace

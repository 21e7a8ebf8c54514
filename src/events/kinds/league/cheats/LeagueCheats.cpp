#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/league/LeaguesEvent.h"

namespace game::events::league {
namespace {

class AddLeaguesEventStrategyCheats : public AddCheatEventStrategyBase<LeaguesEvent> {
public:
    AddLeaguesEventStrategyCheats() : AddCheatEventStrategyBase(Source::RankedLeague) {}

protected:
    void Prepare(Event& evt, const Arguments&) override {  // The player begins in the lowest rank.
        auto& league = dynamic_cast<LeaguesEvent&>(evt);
        league.rankConfig = {.rankId = 1,
                             .rankName = "Sprout",
                             .groupSize = 30,
                             .promotedLowestPosition = 7,
                             .demotedHighestPosition = 31};
        league.leagueGroupSize = league.rankConfig.groupSize;
    }
};

CHEAT_EVENT(AddLeaguesEventStrategyCheats);

}  // namespace
}  // namespace game::events::league

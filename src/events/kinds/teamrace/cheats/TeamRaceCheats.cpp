#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/teamrace/TeamRaceLevelCollectionEvent.h"

namespace game::events {

CHEAT_EVENT(AddCheatEventStrategyBase<TeamRaceLevelCollectionEvent>, Source::TeamLevelVersusEvent);

}  // namespace game::events

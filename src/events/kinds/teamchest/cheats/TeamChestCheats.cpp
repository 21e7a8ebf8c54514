#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/teamchest/TeamLevelCollectionEvent.h"

namespace game::events::teamchest {

CHEAT_EVENT(AddCheatEventStrategyBase<TeamLevelCollectionEvent>, Source::TeamLevelEvent);

}  // namespace game::events::teamchest

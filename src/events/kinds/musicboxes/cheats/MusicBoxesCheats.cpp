#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/musicboxes/GusksBalletEvent.h"

namespace game::events::musicboxes {

CHEAT_EVENT(AddCheatEventStrategyBase<GusksBalletEvent>, Source::GuskBallet);

}  // namespace game::events::musicboxes

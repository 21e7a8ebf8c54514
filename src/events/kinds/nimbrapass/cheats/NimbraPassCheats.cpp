#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"

namespace game::events {

CHEAT_EVENT(AddCheatEventStrategyBase<NimbraPassEvent>, Source::NimbraPassEvent, "NimbraPass", "event-nimbrapass-star");

}  // namespace game::events

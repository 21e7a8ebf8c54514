/*
 * Registers the common cheat strategy for the flash race, with nothing added.
 */
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/flashrace/FlashRaceEvent.h"

namespace game::events::flashrace {

CHEAT_EVENT(AddCheatEventStrategyBase<FlashRaceEvent>, Source::RaceEvent);

}  // namespace game::events::flashrace

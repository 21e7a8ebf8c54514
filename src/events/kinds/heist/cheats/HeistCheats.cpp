/*
 * Registers AddCheatEventStrategyBase for NimbraHeistEvent under three sources, so that heist,
 * dive and balloon events share one cheat strategy.
 */
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/heist/NimbraHeistEvent.h"

namespace game::events::heist {

CHEAT_EVENT(AddCheatEventStrategyBase<NimbraHeistEvent>, Source::HeistEvent);
CHEAT_EVENT(AddCheatEventStrategyBase<NimbraHeistEvent>, Source::TreasureDive);
CHEAT_EVENT(AddCheatEventStrategyBase<NimbraHeistEvent>, Source::BalloonEvent);

}  // namespace game::events::heist

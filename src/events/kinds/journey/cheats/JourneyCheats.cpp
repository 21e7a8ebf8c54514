#include "events/cheats/CheatEventStrategy.h"
#include "events/framework/SinglePlayerEvent.h"

namespace game::events::journey {

CHEAT_EVENT(AddCheatEventStrategyBase<SinglePlayerTierEvent>, Source::SinglePlayerLevelEvent, "January");

}  // namespace game::events::journey

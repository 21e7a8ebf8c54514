#include "events/cheats/CheatEventStrategy.h"
#include "events/framework/SinglePlayerEvent.h"

namespace game::events::puzzle {

CHEAT_EVENT(AddCheatEventStrategyBase<SinglePlayerTierEvent>, Source::SpecialEvent, "Jigsaw");

}  // namespace game::events::puzzle

#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/arena/ZodidozUvovoEvent.h"

namespace game::events::arena {

CHEAT_EVENT(AddCheatEventStrategyBase<ZodidozUvovoEvent>, Source::ZodidozUvovo);

}  // namespace game::events::arena

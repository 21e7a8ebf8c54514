#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/photoshoot/Photoshoot.h"

namespace game::events::photoshoot {

CHEAT_EVENT(AddCheatEventStrategyBase<PhotoshootEvent>, Source::Photoshoot);

}  // namespace game::events::photoshoot

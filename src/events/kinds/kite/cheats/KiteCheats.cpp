#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/kite/KiteFestivalEvent.h"

namespace game::events::kite {

CHEAT_EVENT(AddCheatEventStrategyBase<KiteFestivalEvent>, Source::KiteEvent);

}  // namespace game::events::kite

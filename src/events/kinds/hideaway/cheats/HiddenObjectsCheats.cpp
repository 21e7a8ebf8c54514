#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/hideaway/HiddenObjectsEvent.h"

namespace game::events::hideaway {

CHEAT_EVENT(AddCheatEventStrategyBase<HiddenObjectsEvent>, Source::HatchlingHideaway);

}  // namespace game::events::hideaway

#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/charged/ChargedBoosterEvent.h"

namespace game::events::charged {
namespace {

CHEAT_EVENT(AddCheatEventStrategyBase<ChargedBoosterEvent>, Source::None, "ChargedBooster");

}  // namespace
}  // namespace game::events::charged

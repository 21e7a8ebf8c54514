#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/superbomb/SuperBombEvent.h"

namespace game::events::superbomb {
namespace {

CHEAT_EVENT(AddCheatEventStrategyBase<SuperBombEvent>, Source::SuperBomb);

}  // namespace
}  // namespace game::events::superbomb

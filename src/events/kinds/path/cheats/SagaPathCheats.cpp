#include "events/cheats/CheatEventStrategy.h"
#include "events/framework/SinglePlayerEvent.h"

namespace game::events::path {

CHEAT_EVENT(AddCheatEventStrategyBase<SinglePlayerTierEvent>, Source::SinglePlayerLevelEvent, "SagaPath");

}  // namespace game::events::path

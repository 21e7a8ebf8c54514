#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/milestone/MilestoneEvent.h"

namespace game::events::milestone {

CHEAT_EVENT(AddCheatEventStrategyBase<MilestoneEvent>, Source::MilestoneEvent);

}  // namespace game::events::milestone

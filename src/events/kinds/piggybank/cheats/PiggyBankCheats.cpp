#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/piggybank/PiggyBankEvent.h"

namespace game::events::piggybank {

CHEAT_EVENT(AddCheatEventStrategyBase<PiggyBankEvent>, Source::PiggyBankEvent);

}  // namespace game::events::piggybank

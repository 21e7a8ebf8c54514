#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/winstreak/WinStreakEvents.h"

namespace game::events::winstreak {

CHEAT_EVENT(AddCheatEventStrategyBase<WinStreakEventRefreshed>, Source::WinStreakRefreshed, "WinStreakRefreshed");

}  // namespace game::events::winstreak

#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/progress/ProgressOfferEvent.h"

namespace game::events::progress {

CHEAT_EVENT(AddCheatEventStrategyBase<ProgressOfferEvent>, Source::ProgressOffer);

}  // namespace game::events::progress

#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/rolling/OfferChain.h"

namespace game::events::rolling {

CHEAT_EVENT(AddCheatEventStrategyBase<RollingOfferEvent>, Source::RollingOfferEvent);
CHEAT_EVENT(AddCheatEventStrategyBase<QuestOfferEvent>, Source::QuestOfferEvent);

}  // namespace game::events::rolling

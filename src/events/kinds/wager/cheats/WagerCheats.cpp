#include "events/cheats/CheatEventStrategy.h"

namespace game::events::wager {

using records::EventType;

CHEAT_EVENT(AddCollectionEventStrategyBase, Source::WagerEvent, EventType::Wager);
CHEAT_EVENT(AddCollectionEventStrategyBase, Source::WagerEvent, EventType::Wager, "NimbraCastle");

}  // namespace game::events::wager

#include "events/cheats/CheatEventStrategy.h"

namespace game::events::birdrace {

using records::EventType;

CHEAT_EVENT(AddCollectionEventStrategyBase, Source::RuskEvent, EventType::Rusk);
CHEAT_EVENT(AddCollectionEventStrategyBase, Source::QuilloEvent, EventType::Quillo);
CHEAT_EVENT(AddCollectionEventStrategyBase, Source::GuskEvent, EventType::Gusk);

}  // namespace game::events::birdrace

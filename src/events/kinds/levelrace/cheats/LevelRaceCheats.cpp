#include "events/cheats/CheatEventStrategy.h"

namespace game::events::levelrace {

CHEAT_EVENT(AddCollectionEventStrategyBase, Source::CollectionEvent, records::EventType::Level, "LevelRace");

}  // namespace game::events::levelrace

#include "events/cheats/CheatEventStrategy.h"

namespace game::events {

CHEAT_EVENT(AddCollectionEventStrategyBase, Source::CollectionEvent, records::EventType::Level, "LevelRace");

}  // namespace game::events

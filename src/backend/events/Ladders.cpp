// The plain ladders: the kinds whose points bring tier after tier, and a chest with the last one.
#include "backend/events/TierEvents.h"

namespace game::backend {

BACKEND_EVENT(TierEventKind, .name = "puzzle", .schedule = "events/puzzle/Puzzle.schedule",
              .list = "singlePlayerEvents", .source = BundleSource::SpecialEvent);
BACKEND_EVENT(TierEventKind, .name = "path", .schedule = "events/path/Path.schedule", .list = "singlePlayerEvents",
              .source = BundleSource::SinglePlayerLevelEvent);
BACKEND_EVENT(TierEventKind, .name = "journey", .schedule = "events/journey/Journey.schedule",
              .list = "singlePlayerEvents", .source = BundleSource::SinglePlayerLevelEvent);

}  // namespace game::backend

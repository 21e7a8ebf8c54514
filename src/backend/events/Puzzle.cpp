// A plain ladder: its points bring tier after tier, and a chest with the last one.
#include "backend/events/TierEvents.h"

namespace game::backend {

BACKEND_EVENT(TierEventKind, .name = "puzzle", .schedule = "events/puzzle/Puzzle.schedule",
              .list = "singlePlayerEvents", .source = BundleSource::SpecialEvent);

}  // namespace game::backend

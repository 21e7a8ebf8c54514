// A plain ladder: its points bring tier after tier, and a chest with the last one.
#include "backend/events/TierEvents.h"

namespace game::backend {

BACKEND_EVENT(TierEventKind, .name = "journey", .schedule = "events/journey/Journey.schedule",
              .list = "singlePlayerEvents", .source = BundleSource::SinglePlayerLevelEvent);

}  // namespace game::backend

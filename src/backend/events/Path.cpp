// A plain ladder: its points bring tier after tier, and a chest with the last one.
#include "backend/events/TierEvents.h"

namespace game::backend {

BACKEND_EVENT(TierEventKind, .name = "path", .schedule = "events/path/Path.schedule", .list = "singlePlayerEvents",
              .source = BundleSource::SinglePlayerLevelEvent);

}  // namespace game::backend

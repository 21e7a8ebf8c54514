// The level race is a plain leaderboard event: each won level is a point.
#include "backend/events/Calendar.h"

namespace game::backend {

BACKEND_EVENT(EventKind, .name = "levelrace", .schedule = "events/levelrace/LevelRace.schedule",
              .list = "collectionEvents", .source = BundleSource::CollectionEvent);

}  // namespace game::backend

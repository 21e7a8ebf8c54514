// The bird races differ only in their schedules. The calendar does the rest.
#include "backend/events/Calendar.h"

namespace game::backend {

BACKEND_EVENT(EventKind, .name = "rusk", .schedule = "events/birdrace/Rusk.schedule", .list = "collectionEvents",
              .source = BundleSource::RuskEvent);
BACKEND_EVENT(EventKind, .name = "quillo", .schedule = "events/birdrace/Quillo.schedule", .list = "collectionEvents",
              .source = BundleSource::QuilloEvent);
BACKEND_EVENT(EventKind, .name = "gusk", .schedule = "events/birdrace/Gusk.schedule", .list = "collectionEvents",
              .source = BundleSource::GuskEvent);

}  // namespace game::backend

// The super bomb. Its charge is a state of the game's, and no prize waits at the end.
#include "backend/events/Calendar.h"

namespace game::backend {

BACKEND_EVENT(UnscoredKind, .name = "superbomb", .schedule = "events/superbomb/SuperBomb.schedule",
              .list = "superBombEvents", .source = BundleSource::SuperBomb);

}  // namespace game::backend

// The charged birds. Their charge is in the user data, so the server only sends the rules.
#include "backend/events/Calendar.h"

namespace game::backend {

BACKEND_EVENT(UnscoredKind, .name = "charged", .schedule = "events/charged/ChargedBooster.schedule",
              .list = "chargedBoosterEvents");

}  // namespace game::backend

// The charged birds. Their charge is in the user data, so the server only sends the rules.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

class ChargedBooster : public EventKind {
public:
    bool TakesScore(PlayerEvent&) const override { return false; }
};

}  // namespace

BACKEND_EVENT(ChargedBooster, .name = "charged", .schedule = "events/charged/ChargedBooster.schedule",
              .list = "chargedBoosterEvents");

}  // namespace game::backend

// The super bomb. Its charge is a state of the game's, and no prize waits at the end.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

class SuperBomb : public EventKind {
public:
    bool TakesScore(PlayerEvent&) const override { return false; }
};

}  // namespace

BACKEND_EVENT(SuperBomb, .name = "superbomb", .schedule = "events/superbomb/SuperBomb.schedule",
              .list = "superBombEvents", .source = BundleSource::SuperBomb);

}  // namespace game::backend

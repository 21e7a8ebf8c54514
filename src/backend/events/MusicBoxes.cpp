// The music boxes. The game notes the stickers that the player has found, and the server only reports their number.
#include "backend/events/TierEvents.h"

namespace game::backend {
namespace {

class MusicBoxes : public TierEventKind {
public:
    void Decorate(PlayerEvent& event, Json& record) const override {
        TierEventKind::Decorate(event, record);
        record.Set("secondaryTokensEarned", event.StateAt("Gusks_ballet_stickers_unlocked").AsInt());
    }
};

}  // namespace

BACKEND_EVENT(MusicBoxes, .name = "musicboxes", .schedule = "events/musicboxes/MusicBoxes.schedule",
              .list = "guskBallets", .source = BundleSource::GuskBallet);

}  // namespace game::backend

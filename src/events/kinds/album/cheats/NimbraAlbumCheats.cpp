#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/album/NimbraAlbumEvent.h"

namespace game::events::album {

CHEAT_EVENT(AddCheatEventStrategyBase<NimbraAlbumEvent>, Source::NimbraAlbum, "NimbraAlbum",
            "event-nimbraalbum-wonders");

}  // namespace game::events::album

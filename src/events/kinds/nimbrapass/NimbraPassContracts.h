// The signal by which the screens of the Nimbra pass tell the home screen that the story went on.
#pragma once

namespace game::events::nimbrapass {

// The picture of the story may have changed that lies behind the home screen. Send it after pictures were viewed, and
// when the banner has been updated.
struct RefreshMetaBackground {};

}  // namespace game::events::nimbrapass

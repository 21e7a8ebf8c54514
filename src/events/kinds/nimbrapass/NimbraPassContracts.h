// The signal by which the screens of the Nimbra pass report to the home screen that the story went on.
#pragma once

namespace game::events::nimbrapass {

// The home screen may need another picture of the story behind it. Send this after pictures were viewed, and when the
// banner has been updated.
struct RefreshMetaBackground {};

}  // namespace game::events::nimbrapass

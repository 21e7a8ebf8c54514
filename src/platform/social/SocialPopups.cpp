#include "platform/social/SocialPopups.h"

#include "engine/core/Game.h"

namespace game::social {

COMPONENT(FacebookDisconnectPopup);
COMPONENT(ContinueAppleSignInPopup);

}  // namespace game::social

#include "framework/ui/popups/Banner.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game::ui {

void Banner::Close() { OwnerPtr()->SetActive(false); }

}  // namespace game::ui

/*
 * Registers the asset class that the header describes by field.
 */
#include "shared/skins/StoryBeatConfiguration.h"

#include "engine/core/Game.h"

namespace game::skins {

CONFIG_ASSET(StoryBeatConfiguration);

}  // namespace game::skins

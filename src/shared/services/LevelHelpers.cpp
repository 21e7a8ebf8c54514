/*
 * Registers MovesQualityProvider as a single object for CoreLevel, so its users share one tracker.
 */
#include "shared/services/LevelHelpers.h"

#include "engine/core/Game.h"

namespace game::services {

static void InstallMovesQuality(Container& c) { c.Single<MovesQualityProvider>(); }

INSTALLER("CoreLevel", InstallMovesQuality);

}  // namespace game::services

#include "framework/data/DateTimeProvider.h"

#include "engine/core/Game.h"

namespace game::data {

static void InstallClock(Container& c) { c.Single<DefaultDateTimeProvider, IDateTimeProvider>(); }

INSTALLER("App", InstallClock, -1000);  // It comes first, so that any other clock replaces it.

}  // namespace game::data

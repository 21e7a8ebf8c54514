#include "framework/data/DateTimeProvider.h"

#include "engine/core/Game.h"

namespace game::data {

static void InstallClock(Container& c) { c.Single<DefaultDateTimeProvider, IDateTimeProvider>(); }

INSTALLER("App", InstallClock, -1000);  // before all others: a clock that is bound later wins over it

}  // namespace game::data

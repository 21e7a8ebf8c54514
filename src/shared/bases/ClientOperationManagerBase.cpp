#include "shared/bases/ClientOperationManagerBase.h"

#include "engine/core/Game.h"
#include "framework/data/DateTime.h"

namespace game::bases {

int64_t ClientOperationManagerBase::ServerUtcTime() {
    auto milliseconds = [](double seconds) { return static_cast<int64_t>(seconds * 1000); };
    if (s_clock.UseTimeSinceStartupTracking && s_clock.LastSyncedServerTime > 0)
        return s_clock.LastSyncedServerTime + milliseconds(Time::Real() - s_clock.LastSyncRealtimeStartup);
    return milliseconds(Time::Utc()) - s_clock.ServerUtcOffset;
}

data::DateTime ClientOperationManagerBase::GetTime() {
    return data::DateTimeUtils::FromMillisSinceEpoch(ServerUtcTime());
}

struct ClockAccess : ClientOperationManagerBase {
    static void Forget() { s_clock = {}; }
};

STATIC_RESET(ForgetServerTime) { ClockAccess::Forget(); }

}  // namespace game::bases

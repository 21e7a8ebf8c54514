// The game server's notion of now. Everything that is timed goes by it, since players turn the clocks of their devices.
//   if (event->End() > ClientOperationManagerBase::ServerUtcTime()) ...
#pragma once
#include "engine/scene/Assets.h"
#include "shared/contracts/IEventServices.h"

namespace game::bases {

struct ServerClock {
    int64_t ServerUtcOffset = 0;               // The device was ahead by these milliseconds at the last answer.
    int64_t LastSyncedServerTime = 0;          // 0 before the first answer of this run
    double LastSyncRealtimeStartup = 0;        // Time::Real() at that answer
    bool UseTimeSinceStartupTracking = false;  // After an answer, the device's clock is then not asked again.
};

class ClientOperationManagerBase : public Object, public contracts::ITrustedTimeProvider {
public:
    static int64_t ServerUtcTime();  // In milliseconds since 1970.

    static int64_t ServerUtcTimeSeconds() { return ServerUtcTime() / 1000; }

    static int64_t ServerUtcTimeMinutes() { return ServerUtcTime() / MINUTE; }

    int64_t GetTimeMs() override { return ServerUtcTime(); }

    data::DateTime GetTime() override;

    int64_t GetTimeMinutes() override { return ServerUtcTimeMinutes(); }

protected:
    static inline ServerClock s_clock;  // The client of the game server sets it.
};

}  // namespace game::bases

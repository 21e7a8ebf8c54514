// The protection that keeps an attempt from being lost when a video advertisement crashes the game.
#pragma once
#include <cstdint>

namespace game::records {
struct LevelAttemptData;
}

namespace game::contracts {

class IAdsCrashProtectionAvailabilityHandler {
public:
    virtual ~IAdsCrashProtectionAvailabilityHandler() = default;
    virtual bool IsProtectionEnabled() = 0;
    // The time is in milliseconds since 1970, UTC. The attempt may be null.
    virtual bool IsProtectionAvailable(int64_t nowMs, const records::LevelAttemptData* currentAttempt) = 0;
};

}  // namespace game::contracts

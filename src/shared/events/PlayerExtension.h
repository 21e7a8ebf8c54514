// The rule that all records of players share: when a season pass is still active.
#pragma once
#include "shared/contracts/IEventServices.h"

namespace game::events {

struct PlayerExtension {
    static bool HasActiveSeasonPass(contracts::ITrustedTimeProvider& time, int64_t seasonPassExpiry) {
        return time.GetTimeMs() < seasonPassExpiry;
    }
};

}  // namespace game::events

// What the puzzle asks of the flock rush event.
#pragma once
#include "shared/Forward.h"

namespace game::contracts {

class IFlockRushEventManager {
public:
    virtual ~IFlockRushEventManager() = default;
    virtual bool HasJoined(const Ref<IEvent>& event) = 0;
};

}  // namespace game::contracts

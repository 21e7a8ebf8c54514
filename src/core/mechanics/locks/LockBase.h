// LockBase: the base of what keeps a part of the level closed until something is collected.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/ILevelServices.h"

namespace game::mechanics {

class LockBase : public runtime::SceneBehaviour, public contracts::ILockBase {
public:
    virtual bool IsActive() = 0;  // closed, and in view
};

}  // namespace game::mechanics

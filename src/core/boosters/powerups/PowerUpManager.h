// PowerUpManager: the tools that the player spends during a level, and their row of buttons.
#pragma once
#include "engine/core/Math.h"
#include "foundation/records/Items.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::boosters {

class PowerUpManager : public runtime::SceneBehaviour {
public:
    using PowerUpItemID = records::InventoryEnums::PowerUpItemID;
    virtual bool HasActivePowerUps() const = 0;  // one that has started and not yet ended: no taps meanwhile
    virtual bool HasSelectedPowerUp() const = 0;
    virtual void CancelAll() = 0;  // nothing is aimed any more
    virtual void UpdatePowerButtonsState(bool showFree) = 0;
    virtual std::vector<Ref<Entity>> GetAvailableTargets(PowerUpItemID type) = 0;  // lit up while it is aimed
    virtual const std::vector<int>& ActivatedChargedBoosterTurns() const = 0;
};

}  // namespace game::boosters

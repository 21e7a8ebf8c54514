// Power-ups: which are free just now, and how the player gets to know them.
#pragma once
#include <vector>

#include "foundation/records/Items.h"

namespace game::signals {
template <class... A> class IObservableFromEvent;
}

namespace game::contracts {

class IPowerUpFreeProvider {
public:
    using PowerUp = records::InventoryEnums::PowerUpItemID;
    virtual ~IPowerUpFreeProvider() = default;
    virtual std::vector<PowerUp> GetAvailableFreePowerUps() = 0;
    virtual bool IsPowerUpFree(PowerUp powerUp) = 0;
    virtual void SetPowerUpFreeStatus(PowerUp powerUp, bool isAvailable) = 0;
    virtual Ref<signals::IObservableFromEvent<bool>> OnPowerUpStatusChange() = 0;
};

class IPowerUpsTutorialController {
public:
    virtual ~IPowerUpsTutorialController() = default;
    // Returns -1 if no level unlocks it.
    virtual int GetPowerUpUnlockLevel(records::InventoryEnums::PowerUpItemID powerUp) = 0;
    virtual bool IsPowerUpUnlockedByLevel(records::InventoryEnums::PowerUpItemID powerUp) = 0;
};

class IPowerUpsTutorialDataContainer {  // An index is the power-up's position among the buttons.
public:
    virtual ~IPowerUpsTutorialDataContainer() = default;
    virtual bool IsPowerUpIntroductionShown(records::InventoryEnums::PowerUpItemID powerUp) = 0;
    virtual bool IsPowerUpIntroductionShown(int index) = 0;
    virtual void SetPowerIntroductionShown(int index) = 0;
    virtual void UnlockPowerUp(int index) = 0;
    virtual void UnlockAllPowerUps() = 0;
    virtual bool IsAnyPowerUpUnlocked() = 0;
    virtual void CheatLockAllPowerUps() = 0;
};

}  // namespace game::contracts

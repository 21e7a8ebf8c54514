// The timed item that doubles the tokens of passes, and what the player has seen of its countdown.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Signals.h"
#include "shared/Forward.h"
#include "shared/contracts/IEventScreens.h"

namespace game::inventory {
struct InventoryItemAdded;
}  // namespace game::inventory

namespace game::events {

class PassDoublerService : public Object, public contracts::IPassDoublerService, public IInitialize {
public:
    void Initialize() override;

    bool IsDoublerEnabled() override;  // One that runs out during a level lasts to the end of that level.
    double GetDoublerTimeLeft() override;

    bool WasDoublerEnabledAtLevelStart() override { return m_doublerActiveAtLevelStart; }

    bool HasDoublerTimeLeft() { return GetDoublerTimeLeft() > 0; }

private:
    void OnBeforeStartLevel() { m_doublerActiveAtLevelStart = HasDoublerTimeLeft(); }

    bool m_doublerActiveAtLevelStart = false;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::ICoreManager> m_coreManager;
};

class DoublerTokenHandler : public Object, public IInitialize {
public:
    void Initialize() override;

    bool GetTimerWasShown();
    bool GetTimerWasHidden();
    void SetTimerShown(bool wasShown);
    void SetTimerHidden(bool wasHidden);
    void ResetLocalDoublerTimerData();  // The countdown of a new doubler is animated in again.

private:
    void OnItemAdded(inventory::InventoryItemAdded& item);

    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace game::events

// How the screens of the garden call each other. Each is a component, and the popup's template wires them by name.
// The wheel and its buttons are in FlowerCoopWheel.h.
#pragma once
#include <optional>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game::events {
class FlowerCoopEvent;
}

namespace game::events::flowercoop {

class FlowerCoopTapAnimatorController;

struct FlowerCoopShowBadgeTooltip {
};  // Send this signal to tell a player without a team and partners how to take part.

class OfflineNotice {  // Tells the player that the garden needs the network, but not at each tap.
public:
    void Show(const std::string& messageKey, float cooldown);  // The least time between two of them, in seconds.

private:
    std::optional<double> m_lastShown;
};

ENUM(FlowerCoopEventUIState, MainScreen, PlayArea)

class IFlowerCoopPopup {  // The garden with its four flowers. The play area is its second screen.
public:
    virtual ~IFlowerCoopPopup() = default;
    virtual Ref<FlowerCoopEvent> CurrentEvent() const = 0;  // Its newest record.
    // The play area shows the flower of this index, which must have a partner.
    virtual void SwitchUIState(FlowerCoopEventUIState state, int flowerIndex = 0) = 0;
    virtual void RefreshUI() = 0;
    virtual void ReturnFromPlayArea() = 0;
    virtual void ClaimMilestones() = 0;  // Those of all flowers that the server has granted.
    virtual void ClosePopup() = 0;
};

class IFlowerCoopPlayArea {  // The close-up of one flower, with the wheel.
public:
    virtual ~IFlowerCoopPlayArea() = default;
    virtual Ref<FlowerCoopEvent> EventReference() const = 0;  // Its newest record.
    virtual int SlotIndex() const = 0;
    virtual void SetCloseButtonState(bool enabled) = 0;
    virtual void UpdateUI() = 0;
    virtual Task<> AnimateFlowerReactionAsync() = 0;
    virtual Ref<FlowerCoopTapAnimatorController> FlowerTapAnimator() const = 0;
};

class IFlowerCoopTutorial {
public:
    virtual ~IFlowerCoopTutorial() = default;
    virtual void CheckForTutorial() = 0;
    virtual void CheckForAutoSpinTutorial(int slotIndex) = 0;
    virtual void SetAutoSpinTutorialAsSeen() = 0;
    virtual bool TutorialActive() const = 0;  // Meanwhile no spin wins a super spin, unless the tutorial gives one.
    virtual bool AutoSpinTutorialActive() const = 0;
    virtual bool SpinBlockedByTutorial() const = 0;
    virtual void PlantFirstPartner() = 0;  // For a friend who accepts while the tutorial asks for a partner.
    virtual bool SkipStep() = 0;           // For the back key. Returns false if no step covers the screen.
    virtual void SecondClickStep() = 0;    // The invites popup calls it after the partner was accepted.
    virtual void ClosePopup() = 0;         // It calls this one if it was closed without a partner.
};

}  // namespace game::events::flowercoop

// How the screens of the garden call each other. Each is a component, and the popup's template wires them by name.
// The wheel and its buttons are in FlowerCoopWheel.h.
#pragma once
#include "engine/core/Task.h"

namespace game::events {
class FlowerCoopEvent;
}

namespace game::events::flowercoop {

class FlowerCoopTapAnimatorController;

struct FlowerCoopShowBadgeTooltip {
};  // Send this signal to tell a player without a team and partners how to take part.

enum class FlowerCoopEventUIState { MainScreen, PlayArea };

class IFlowerCoopPopup {  // The garden with its four flowers. The play area is its second screen.
public:
    virtual ~IFlowerCoopPopup() = default;
    virtual Ref<FlowerCoopEvent> CurrentEvent() const = 0;
    virtual void SwitchUIState(FlowerCoopEventUIState state, int slotIndex, int flowerIndex, bool waitingForServer) = 0;
    virtual void RefreshUI(bool waitingForServer) = 0;
    virtual void HandleServerSyncRefresh(const Ref<FlowerCoopEvent>& refreshedEvent) = 0;
    virtual void ReturnFromPlayArea() = 0;
    virtual void ClosePopup() = 0;
};

class IFlowerCoopPlayArea {  // The close-up of one flower, with the wheel.
public:
    virtual ~IFlowerCoopPlayArea() = default;
    virtual Ref<FlowerCoopEvent> EventReference() const = 0;
    virtual int SlotIndex() const = 0;
    virtual void SetCloseButtonState(bool enabled) = 0;
    virtual void UpdateEventReference() = 0;  // It takes the newest record, which holds the spin.
    virtual void UpdateUI() = 0;
    virtual Task<> AnimateFlowerReactionAsync() = 0;
    virtual Ref<FlowerCoopTapAnimatorController> FlowerTapAnimator() const = 0;
};

class IFlowerCoopTutorial {
public:
    virtual ~IFlowerCoopTutorial() = default;
    virtual void CheckForTutorial(const Ref<FlowerCoopEvent>& ev) = 0;
    virtual void CheckForAutoSpinTutorial(const Ref<FlowerCoopEvent>& ev, int slotIndex) = 0;
    virtual void SetAutoSpinTutorialAsSeen() = 0;
    virtual bool TutorialActive() const = 0;  // Meanwhile no spin wins a super spin, unless the tutorial gives one.
    virtual bool AutoSpinTutorialActive() const = 0;
    virtual bool SpinBlockedByTutorial() const = 0;
    virtual void SecondClickStep() = 0;  // The invites popup calls it after the partner was accepted.
    virtual void ClosePopup() = 0;       // It calls this one if it was closed without a partner.
};

class IFlowerCoopInvitesPopup {
public:
    using OnRefreshed = Action<const Ref<FlowerCoopEvent>&>;  // The server has confirmed the new partner.

    virtual ~IFlowerCoopInvitesPopup() = default;
    virtual void Setup(const Ref<FlowerCoopEvent>& ev, OnRefreshed onEventRefreshed, int flowerIndex) = 0;
    virtual void SetupWithTutorial(const Ref<FlowerCoopEvent>& ev, OnRefreshed onEventRefreshed, int flowerIndex,
                                   const Ref<IFlowerCoopTutorial>& tutorial) = 0;
};

}  // namespace game::events::flowercoop

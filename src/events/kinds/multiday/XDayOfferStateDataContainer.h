// What the plant remembers. Some of it travels with the event's state, and the rest stays on the device.
#pragma once
#include "events/hub/EventStateDataContainer.h"
#include "shared/Forward.h"
#include "shared/contracts/IXDayOffer.h"

namespace game::events::multiday {

using contracts::XDayEventStates;
using PowerUp = contracts::IPowerUpFreeProvider::PowerUp;

class XDayOfferEventDataProvider;

ENUM(FlowTimerStatus, None, ClaimingInProcess, Passed)

class XDayOfferStateDataContainer : public EventStateDataContainer {
public:
    XDayOfferStateDataContainer(XDayOfferEventDataProvider& dataProvider, const Ref<EventManager>& eventManager,
                                Ref<contracts::IUserPrefs> userData);

    // --- with the event
    bool IsPowerUpAvailable(PowerUp powerUp);
    void SetPowerUpAvailable(PowerUp powerUp, bool available);
    XDayEventStates LastShownState();
    void SetLastShownState(XDayEventStates state);
    bool NeedToShowTheTutorial();
    void SetTutorialShown();

    // --- on the device, for one offer. What an earlier offer has left there does not count.
    bool EndPopupHasBeenShown();
    void SetEndPopupShown();
    bool TransitionHasBeenShown();  // It is shown once for each day.
    void MarkTransitionShown();
    FlowTimerStatus TimerStatus();  // Of the time in which the last rewards wait.
    void SetTimerStatus(FlowTimerStatus status);

    // --- on the device, from one offer to the next
    bool IsNewOffer();  // It is true once for each offer.
    bool EventAddedBadgeActive();
    void SetEventAddedBadgeActive(bool active);
    bool ReadyForClaimBadgeActive();
    void SetReadyForClaimBadgeActive(bool active);

    // For the countdowns of the offer's end. What an earlier offer has left is deleted first.
    static constexpr const char *RETAINED_TIMER = "rewardsRetainedTimer", *RETAINED_SAVED_AT = "LastSavedTimeRetained",
                                *LINGER_TIMER = "lingerAfterConclusionTimer", *LINGER_SAVED_AT = "LastSavedTimeEndFlow";
    contracts::IUserPrefs& OwnPrefs();

private:
    XDayOfferEventDataProvider& m_dataProvider;
    Ref<contracts::IUserPrefs> m_userData;
};

}  // namespace game::events::multiday

#include "events/kinds/multiday/XDayOfferStateDataContainer.h"

#include "events/kinds/multiday/XDayOfferEventDataProvider.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events::multiday {
namespace {

// These are in the event's state.
const std::string FREE_POWER_UP_KEY = "XDAY_FREE_POWER_UP_USED_";  // The power-up's name follows.
constexpr const char *TUTORIAL_KEY = "XDAY_TUTORIAL_SHOWN", *LAST_STATE_KEY = "XDAY_LAST_STATE_SHOWN";

// These are preferences of the device.
constexpr const char *OFFER_KEY = "XDAY_OFFER_ID", *TRANSITION_KEY = "XDAY_TRANSACTION_SHOWN";
constexpr const char *END_POPUP_KEY = "XDAY_END_POPUP_SHOWN", *TIMER_STATUS_KEY = "RetainTimerPassed";
constexpr const char *NEW_EVENT_KEY = "XDayNewEventReady", *READY_KEY = "XDayRewardsReadyForClaim";
constexpr const char* ANNOUNCED_KEY = "XDayAnnouncedOfferId";

}  // namespace

XDayOfferStateDataContainer::XDayOfferStateDataContainer(XDayOfferEventDataProvider& dataProvider,
                                                         const Ref<EventManager>& eventManager,
                                                         Ref<contracts::IUserPrefs> userData)
    : EventStateDataContainer(dataProvider, eventManager),
      m_dataProvider(dataProvider),
      m_userData(std::move(userData)) {}

bool XDayOfferStateDataContainer::IsPowerUpAvailable(PowerUp powerUp) {
    return GetIntEventState(FREE_POWER_UP_KEY + ToString(powerUp)) > 0;
}

void XDayOfferStateDataContainer::SetPowerUpAvailable(PowerUp powerUp, bool available) {
    SetEventStateValue(FREE_POWER_UP_KEY + ToString(powerUp), available ? "1" : "0");
}

XDayEventStates XDayOfferStateDataContainer::LastShownState() {
    auto state = XDayEventStates::None;
    return TryParseEnum(GetStringEventState(LAST_STATE_KEY).value_or(""), state) ? state : XDayEventStates::None;
}

void XDayOfferStateDataContainer::SetLastShownState(XDayEventStates state) {
    SetEventStateValue(LAST_STATE_KEY, ToString(state));
}

bool XDayOfferStateDataContainer::NeedToShowTheTutorial() {
    auto state = m_dataProvider.GetCurrentEventState();
    return (state == XDayEventStates::ReadyToClaimTransition || state == XDayEventStates::ReadyToClaim) &&
           GetIntEventState(TUTORIAL_KEY) != 0;
}

void XDayOfferStateDataContainer::SetTutorialShown() { SetEventStateValue(TUTORIAL_KEY, "0"); }

contracts::IUserPrefs& XDayOfferStateDataContainer::OwnPrefs() {
    auto offer = m_dataProvider.CurrentEvent();
    if (offer && m_userData->GetString(OFFER_KEY) != offer->Id()) {
        for (auto* key : {TRANSITION_KEY, END_POPUP_KEY, TIMER_STATUS_KEY, RETAINED_TIMER, RETAINED_SAVED_AT,
                          LINGER_TIMER, LINGER_SAVED_AT})
            m_userData->DeleteKey(key);
        m_userData->SetString(OFFER_KEY, offer->Id());
    }
    return *m_userData;
}

bool XDayOfferStateDataContainer::EndPopupHasBeenShown() { return OwnPrefs().GetInt(END_POPUP_KEY) != 0; }

void XDayOfferStateDataContainer::SetEndPopupShown() { OwnPrefs().SetInt(END_POPUP_KEY, 1); }

bool XDayOfferStateDataContainer::TransitionHasBeenShown() {
    auto bought = m_dataProvider.Purchase();
    return bought && OwnPrefs().GetInt(TRANSITION_KEY) > bought->DayCount();
}

void XDayOfferStateDataContainer::MarkTransitionShown() {
    auto bought = m_dataProvider.Purchase();
    OwnPrefs().SetInt(TRANSITION_KEY, bought ? bought->DayCount() + 1 : 0);
}

FlowTimerStatus XDayOfferStateDataContainer::TimerStatus() {
    auto status = FlowTimerStatus::None;
    return TryParseEnum(OwnPrefs().GetString(TIMER_STATUS_KEY), status) ? status : FlowTimerStatus::None;
}

void XDayOfferStateDataContainer::SetTimerStatus(FlowTimerStatus status) {
    OwnPrefs().SetString(TIMER_STATUS_KEY, ToString(status));
    m_userData->Save();
}

bool XDayOfferStateDataContainer::IsNewOffer() {
    auto offer = m_dataProvider.CurrentEvent();
    if (!offer || m_userData->GetString(ANNOUNCED_KEY) == offer->Id()) return false;
    m_userData->SetString(ANNOUNCED_KEY, offer->Id());
    return true;
}

bool XDayOfferStateDataContainer::EventAddedBadgeActive() { return m_userData->GetInt(NEW_EVENT_KEY, -1) > 0; }

void XDayOfferStateDataContainer::SetEventAddedBadgeActive(bool active) {
    m_userData->SetInt(NEW_EVENT_KEY, active ? 1 : 0);
}

bool XDayOfferStateDataContainer::ReadyForClaimBadgeActive() { return m_userData->GetInt(READY_KEY, -1) > 0; }

void XDayOfferStateDataContainer::SetReadyForClaimBadgeActive(bool active) {
    m_userData->SetInt(READY_KEY, active ? 1 : 0);
}

}  // namespace game::events::multiday

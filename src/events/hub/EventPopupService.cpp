/*
 * Chooses and opens the popup for an event's phase: ended, running, or join for warm-up and
 * whatever remains. The configuration's popup type for that phase then selects a shared popup
 * class or a custom template, which the event's rules, a bound provider or the end strategy may
 * supply instead. Bind connects the popup with the event and passes the outcome to the caller's
 * callback, with false if nothing was shown. ShowEventPopup finally marks the event as seen and
 * counts the view.
 */
#include "events/hub/EventPopupService.h"

#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventEndStrategy.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/hub/EventRules.h"
#include "events/ui/EventInfoPopup.h"
#include "events/ui/EventLeaderboardPopup.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/events/EventViewStats.h"

namespace game::events {
namespace {

using contracts::EventPopupType;

// A popup can stay open for long, so the callback's target may be dead by the time it closes; such
// a callback and an empty one are skipped.
void Report(const Action<bool>& callback, bool wasShown) {
    if (callback && !callback.Dead()) callback(wasShown);
}

// The callback runs exactly once, whatever the class of the popup is.
void Bind(const Ref<ui::Popup>& popup, const Ref<Event>& ev, const Action<bool>& onClose) {
    if (!popup) return Report(onClose, /*wasShown=*/false);
    Action<> closed = [onClose] { Report(onClose, /*wasShown=*/true); };
    // An EventPopup receives the close callback through Setup. Returning here keeps it out of
    // OnCloseActions, where it would be run a second time.
    if (auto eventPopup = popup.As<EventPopup>()) return eventPopup->Setup(ev, closed);
    popup->OnCloseActions().push_back(closed);
    if (auto infoPopup = popup.As<EventInfoPopup>()) infoPopup->Setup(ev);
}

void ReportMissingConfig(const std::string& name, const Action<bool>& callback) {
    LogError("EventPopupService: Missing config for event " + name);
    Report(callback, /*wasShown=*/false);
}

}  // namespace

// Call this after the close actions have been added, since just those present now are postponed.
// If the popup holds A and B, they are swapped for one action that runs `next`, and A and B follow
// when `next` calls back. They run even if it reports that its popup was not shown. An action
// added later runs at this popup's own close.
void LeadOn(ui::Popup& popup, Action<const Action<bool>&> next) {
    auto afterwards = std::exchange(popup.OnCloseActions(), {});
    popup.OnCloseActions().push_back([afterwards, next] {
        next([afterwards](bool) {
            for (auto& action : afterwards) action();
        });
    });
}

void EventPopupService::ShowEventPopup(Event shown, Action<bool> onComplete, const Parameters& analytics) {
    auto ev = shown;  // A callback may destroy the caller's reference.
    if (!ev || m_eventManager->IsOffline(ev) || IsEventPopupOpen(ev)) return Report(onComplete, /*wasShown=*/false);
    Parameters merged = analytics;
    // The event's own parameters join just a set that the caller has filled; an empty set is
    // passed on empty.
    if (!merged.Empty())
        for (auto& [name, value] : ev->GetPopupOpenedAnalyticsParameters()) merged.Set(name, value);

    // Warm-up is tested ahead of the other phases, so an event that is warming up gets the join
    // popup whatever HasEventEnded or IsOnGoingEvent would say.
    bool isWarmingUp = m_eventManager->IsWarmingUp(ev);
    if (!isWarmingUp && m_eventManager->HasEventEnded(ev)) {
        auto onClose = [onComplete](bool wasShown) {
            Report(onComplete, wasShown);
            Signals::Send(RefreshEventBadgesEvent{});
        };
        ShowEndedPopup(ev, onClose, merged);
    } else if (!isWarmingUp && m_eventManager->IsOnGoingEvent(ev)) {
        ShowOngoingPopup(ev, onComplete, merged);
    } else {
        ShowJoinPopup(ev, onComplete, merged);
    }
    MarkSeen(ev);
}

void EventPopupService::MarkSeen(Event ev) {
    // This question comes before the view is recorded below, so that the first showing still
    // counts as the first and sends its analytics and tutorial step.
    if (!m_eventManager->HasEventInfoBeenShown(ev)) {
        m_eventManager->SendEventProgressAnalytics(ev, {.claimedRewardIndex = 1});
        Signals::Send(contracts::TutorialStepEvent{"MetaFeature", ToString(ev->eventType), 0});
    }
    auto config = m_eventManager->GetConfiguration(ev);
    // Without a manager for the id the seen mark is skipped, but the view is still counted.
    if (auto manager = m_managerMapping->TryGetEventManagerByEventId(ev->Id()))
        manager->EventViewStats()->SetEventSeen(*ev, (config && config->CustomInfoPopup()) || ev->HasBuiltInInfoFlow());
    m_eventManager->IncreaseViewCount(ev);
}

Ref<ui::IPopup> EventPopupService::ShowJoinPopup(Event ev, Action<bool> onDone, const Parameters& analytics) {
    auto config = m_eventManager->GetConfiguration(ev);
    if (!config) {
        ReportMissingConfig(ToString(ev->eventType), onDone);
        return nullptr;
    }
    auto popup = config->JoinPopupType() == EventPopupType::CustomPopup
                     ? ShowTemplate(JoinTemplate(ev, *config), analytics)
                     : ShowSharedPopup(config->JoinPopupType(), analytics);
    // Bind passes true when the popup closes, so the joined signal goes out then, ahead of the
    // caller's callback, and not at the opening.
    Bind(popup, ev, [onDone](bool wasShown) {
        if (wasShown) Signals::Send(contracts::EventJoinedSignal{});
        Report(onDone, wasShown);
    });
    return popup;
}

void EventPopupService::ShowOngoingPopup(Event ev, Action<bool> onClose, const Parameters& analytics) {
    auto config = m_eventManager->GetConfiguration(ev);
    if (!config) return ReportMissingConfig(ev->configuration, onClose);
    auto type = config->OnGoingPopupType();
    Bind(type == EventPopupType::CustomPopup ? ShowTemplate(OnGoingTemplate(ev, *config), analytics)
                                             : ShowSharedPopup(type, analytics),
         ev, onClose);
}

void EventPopupService::ShowEndedPopup(Event ev, Action<bool> onClose, const Parameters& analytics) {
    auto config = m_eventManager->GetConfiguration(ev);
    if (!config) return ReportMissingConfig(ev->configuration, onClose);
    auto type = config->EndedPopupType();
    // A shared popup is bound directly. Just the custom type goes through the end strategy, which
    // may take the callback over.
    if (type != EventPopupType::CustomPopup) return Bind(ShowSharedPopup(type, analytics), ev, onClose);
    auto popup = m_eventManager->CreateEndStrategy(ev)->OnEventEnd(analytics, onClose);
    if (onClose.target.GetCell()) Bind(popup, ev, onClose);  // Otherwise the strategy has moved it out.
}

// --- Choosing the template

Ref<ui::Popup> EventPopupService::ShowSharedPopup(EventPopupType type, const Parameters& analytics) {
    if (type == EventPopupType::EventInfoPopup) return m_popupService->Show<SpecialEventInfoPopup>({}, analytics);
    if (type == EventPopupType::EventLeaderboardPopup)
        return m_popupService->Show<EventLeaderboardPopup>({}, analytics);
    // A type without a shared class gives null, which Bind reports to the caller as not shown.
    return nullptr;
}

Ref<ui::Popup> EventPopupService::ShowTemplate(const Ref<Entity>& original, const Parameters& analytics) {
    return original ? m_popupService->ShowFromBundle<ui::Popup>(original, analytics) : nullptr;
}

Ref<Entity> EventPopupService::JoinTemplate(Event ev, const EventConfiguration& config) {
    if (auto own = m_eventManager->RulesOf(*ev).JoinTemplate(ev)) return *own;
    if (!config.JoinEventPopup()) LogError("JoinPopupCustomFactory: No join popup for " + ev->Id());
    return config.JoinEventPopup();
}

Ref<Entity> EventPopupService::OnGoingTemplate(Event ev, const EventConfiguration& config) {
    // The first provider with a template wins, so with several for one event their order in the
    // container decides.
    for (auto& provider : m_container->ResolveAll<IOnGoingPopupTemplateProvider>())
        if (auto original = provider->GetOnGoingPopupTemplate(ev)) return original;
    if (!config.OnGoingEventPopup()) LogError("OnGoingPopupFactory: No ongoing popup for " + ev->Id());
    return config.OnGoingEventPopup();
}

// --- Questions

bool EventPopupService::IsEventPopupOpen(Event ev) {
    auto config = m_eventManager->GetConfiguration(ev);
    if (!config) return false;
    // Open means that the Popup component of one of the configuration's three templates is known
    // to PopupHost as open. An unset template is passed over.
    for (auto& original : {config->JoinEventPopup(), config->OnGoingEventPopup(), config->EndedEventPopup()})
        if (auto popup = original ? original->Find<ui::Popup>() : nullptr; popup && ui::PopupHost::IsOpen(popup))
            return true;
    return false;
}

bool EventPopupService::IsAnyEventPopupOpen() {
    return ui::PopupHost::AnyPopupVisible() &&
           std::ranges::any_of(m_eventManager->GetAllEvents(), [&](auto& ev) { return IsEventPopupOpen(ev); });
}

bool EventPopupService::RequiresPopupVisualization(Event ev) {
    // Three sources are asked in turn. An answer from the rules is final even if it is false, then
    // the event's own answer counts if it sets `handled`, and otherwise a reward waiting for the
    // event decides.
    if (auto own = m_eventManager->RulesOf(*ev).WantsPopup(ev)) return *own;
    bool handled = false;
    bool isRequired = ev->RequiresToShowPopup(handled);
    return handled ? isRequired : m_eventRewardService->HasRewardForEvent(ev, /*includeEmpty=*/false);
}

bool EventPopupService::RequiresTutorialPopup(Event ev) { return m_eventManager->RulesOf(*ev).WantsTutorial(ev); }

void EventPopupService::ShowTutorialPopup(Event ev, const Ref<Entity>& target, BadgePosition position) {
    m_eventManager->RulesOf(*ev).ShowTutorial(ev, target, position);
}

static void InstallEventPopups(Container& c) { c.Single<EventPopupService, contracts::IEventPopupService>(); }

INSTALLER("App", InstallEventPopups);

}  // namespace game::events

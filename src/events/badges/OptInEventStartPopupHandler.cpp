// Opens the start popups of events that the player must opt in to, in the order of the landing screen's priority list.
#include "engine/scene/Scene.h"
#include "events/badges/EventBadge.h"
#include "events/badges/EventBadgeHandler.h"
#include "events/hub/EventManager.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/contracts/LandingScreenEvent.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::events {
namespace {

using contracts::LandingScreenEvent;
using contracts::LandingScreenEventTypes;

// Handles a single step: it opens the popups one after another and completes the step with the
// number shown.
class OptInEventStartPopupHandler : public Component, public contracts::ILandingScreenEventSource {
public:
    bool WantsToRun(LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) override {
        if (ui::MetaNavigationState::IsOnPlayScreen() && m_landingScreenManagement->OptInStartPopupPriorityEnabled())
            StartRoutine(ShowStartPopups(evt));
        else
            evt->Complete(/*popupOpened=*/false);
    }

private:
    std::vector<std::string> CandidateIds() {
        std::vector<std::string> ids;
        auto events = m_eventManager->GetAllParticipatingEvents(/*onlyEligible=*/true);
        // The outer loop runs over the priorities, so their order decides. Events of the same type
        // keep the manager's order, and types that aren't listed are left out.
        for (auto& type : m_landingScreenManagement->OptInEventsPriority())
            for (auto& ev : events)
                if (ToString(ev->eventType) == type) ids.push_back(ev->Id());
        return ids;
    }

    // Returns null if the event needs no popup or has no badge in either column.
    Ref<EventBadge> BadgeToOpen(const std::string& eventId) {
        auto ev = m_eventManager->GetEventById(eventId);
        bool handled = false;
        // Both answers are needed: the event must want a popup, and it must have set the flag that
        // it handled the question.
        if (!ev || !ev->IsPlayerEligible() || !ev->RequiresToShowPopup(handled) || !handled) return nullptr;
        for (auto& column : Scenes::FindAll<EventBadgeHandler>())
            if (auto badge = column->GetBadge(eventId)) return badge;
        return nullptr;
    }

    Routine ShowStartPopups(Ref<LandingScreenEvent> evt) {
        int shown = 0;
        for (auto& id : CandidateIds()) {
            // Checked before each popup, so a limit of 0 opens none. Events without a badge to
            // open don't use up the limit.
            if (shown >= m_landingScreenManagement->MaxOptInEventStartPopups()) break;
            auto badge = BadgeToOpen(id);
            if (!badge) continue;
            // Shared with the callback, which may outlive this routine. An empty value means that
            // there is no answer yet, which differs from an answer of false.
            auto wasShown = std::make_shared<std::optional<bool>>();
            badge->ShowStartEvent([wasShown](bool result) { *wasShown = result; });
            while (!wasShown->has_value() && badge) co_await Frames();
            // If the badge goes away before it answers, the popup counts as shown, so the limit
            // isn't exceeded.
            if (wasShown->value_or(true)) ++shown;
        }
        evt->CompleteWithCount(shown);
    }

    Inject<EventManager> m_eventManager;
    Inject<landing::LandingScreenManager> m_landingScreenManagement;
};

// Binds the handler to its one step, which is why it doesn't check the type of the steps it gets.
void InstallOptInEvents(Container& c) {
    landing::BindSceneLocatorRule<OptInEventStartPopupHandler>(c, LandingScreenEventTypes::OptInEventsStartPopup);
}

INSTALLER("App", InstallOptInEvents);
COMPONENT(OptInEventStartPopupHandler);

}  // namespace
}  // namespace game::events

/*
 * Runs the landing screen's event steps on the home screen's banners and badge columns. A step
 * that arrives is either completed at once, if it is of another type or the play screen isn't
 * open, or played by a routine that goes through the banners and then the columns from the left.
 * The popups they report are added up on the step, which is completed with the sum. Signals can
 * also refresh the badges, start a step that nobody waits for, or stop the routines when a level
 * begins.
 */
#include "events/badges/MetaEventBadgeListener.h"

#include "events/badges/EventBadgeDecorators.h"
#include "events/badges/EventBadgeHandler.h"
#include "events/hub/EventManager.h"
#include "server/state/UserData.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::events {

using contracts::LandingScreenEvent;
using enum contracts::LandingScreenEventTypes;

// Used both to bind the listener and to check incoming steps, so a new step must be added here and
// handled in RunFlow.
constexpr std::array STEPS = {EndedEventsProgress, EventsProgressPriority, EventsProgress};

static void InstallEventBadgeSteps(Container& c) {
    for (auto step : STEPS) landing::BindSceneLocatorRule<MetaEventBadgeListener>(c, step);
}

INSTALLER("App", InstallEventBadgeSteps);
COMPONENT(MetaEventBadgeListener);

static std::vector<Ref<EventBadgeHandler>> HandlersFromLeft() {
    auto handlers = Scenes::FindAll<EventBadgeHandler>();
    // The order follows the values of BadgePosition. The sort is stable, so columns with the same
    // position keep the order in which they were found.
    std::ranges::stable_sort(handlers, {}, [](auto& handler) { return handler->Position(); });
    return handlers;
}

void MetaEventBadgeListener::OnEnabled() {
    using Self = MetaEventBadgeListener;
    m_connections = {Signals::Connect<RefreshEventBadgesEvent>(this, &Self::OnRefreshBadges),
                     Signals::Connect<RefreshActiveEventBadgesEvent>(this, &Self::OnRefreshActiveBadges),
                     Signals::Connect<contracts::CoreLevelTransitionStart>(this, &Self::OnLevelTransition)};
}

void MetaEventBadgeListener::OnDisabled() {
    // The member is emptied before the tokens are disposed of, so a second call finds nothing to
    // dispose of.
    for (auto& connection : std::exchange(m_connections, {})) connection.Dispose();
}

void MetaEventBadgeListener::OnRefreshBadges() {
    for (auto& handler : HandlersFromLeft()) handler->RefreshEventBadges();
}

void MetaEventBadgeListener::OnRefreshActiveBadges() {
    StartLandingScreenEvent(New<LandingScreenEvent>(0, EventsProgress));  // Nobody waits for this step.
}

void MetaEventBadgeListener::OnLevelTransition() { StopAllRoutines(); }

void MetaEventBadgeListener::StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) {
    // The step must be completed even when there is nothing to do, because the landing screen is
    // told of its end only this way.
    if (std::ranges::count(STEPS, evt->Type) == 0 || !ui::MetaNavigationState::IsOnPlayScreen())
        return evt->Complete(/*popupOpened=*/false);
    if (evt->Type == EndedEventsProgress) ForgetRanksOfPastEvents();
    StartRoutine(RunFlow(evt));
}

// Each event with a rank has a key of its own, so the player's data would grow for ever.
void MetaEventBadgeListener::ForgetRanksOfPastEvents() {
    std::string prefix = EventBadgeCTA::PreviousRankKey;
    // What follows the prefix is the event's id. Ranks of events that the manager still knows are
    // kept.
    for (auto& key : m_userData->KeysWithPrefix(prefix))
        if (!m_eventManager->GetEventById(key.substr(prefix.size()))) m_userData->Delete(key);
}

Routine MetaEventBadgeListener::RunFlow(Ref<LandingScreenEvent> step) {
    Action<int> count = [step](int popups) { step->AddPopupCount += popups; };
    auto banners = Scenes::FindAll<IEventMetaBanner>();
    for (auto& banner : banners)
        if (banner) co_await banner->CoUpdateEvents(count);
    auto handlers = HandlersFromLeft();
    // Each column is awaited before the next one starts, so their flows don't overlap.
    for (auto& handler : handlers) {
        if (step->Type == EndedEventsProgress)
            co_await handler->CoUpdateEndedEvents(step->TotalOpenedPopupCount, count);
        else
            co_await handler->CoUpdateEvents(step->Type == EventsProgressPriority, step->TotalOpenedPopupCount, count);
    }
    step->CompleteWithCount(step->AddPopupCount);
}

}  // namespace game::events

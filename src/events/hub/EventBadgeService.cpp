#include "events/hub/EventBadgeService.h"

#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "events/framework/EventStates.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/hub/EventRules.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/skins/EventSkin.h"

namespace game::events {

static void InstallEventBadgeRules(Container& c) {
    c.Single<EventBadgeService>();
    c.Single<EventPrioritization>();
}

INSTALLER("App", InstallEventBadgeRules);

bool EventBadgeService::HasBadge(const Ref<Event>& ev) {
    auto config = m_eventManager->GetConfiguration(ev);
    if (!config || config->SeasonPassBanner) return false;
    return config->BadgeTemplate() || (config->Skin() && !config->Skin()->Badge.Sprites.empty());
}

bool EventBadgeService::CanShowBadge(const Ref<Event>& ev) {
    if (!HasBadge(ev) || !m_eventManager->RulesOf(*ev).CanShowBadge(*ev)) return false;
    return ev->IsPlayerEligible() || m_eventManager->GetConfiguration(ev)->ShowLevelLockedBadge();
}

bool EventBadgeService::ShowBadgeNotification(const Ref<Event>& ev) {
    auto config = m_eventManager->GetConfiguration(ev);
    if (config && config->IsSinglePlayer() && m_eventRewardService->HasRewardForEvent(ev, /*includeEmpty=*/true))
        return true;
    return ev->CanAffordAnyReward() || HasNewCollectionItem(ev);
}

bool EventBadgeService::HasNewCollectionItem(const Ref<Event>& ev) {
    return m_eventManager->GetConfiguration(ev) && m_eventManager->RulesOf(*ev).HasNews(ev);
}

void EventBadgeService::SetEventBadgeAsSeen(const Ref<Event>& ev) {
    auto state = m_eventManager->GetEventState<CoreEventState>(ev, ev->EventStateKey());
    if (!state || std::exchange(state->EventBadgeSeen, true)) return;
    m_managerMapping->TryGetEventManagerByEventId(ev->Id())->SetEventState(ev->Id(), state).Forget();
}

int EventPrioritization::Capacity(BadgePosition side) {
    auto& section = m_landingScreenConfig->Data();
    if (section.ScrollableBadgeColumnsEnabled) return INT32_MAX;
    return side == BadgePosition::Right ? section.MaxNumberOfRightSideEvents : section.MaxNumberOfLeftSideEvents;
}

bool EventPrioritization::IsAnyColumnOverfull(const EventList& events) {
    std::map<BadgePosition, int> counts;
    for (auto& ev : events)
        if (m_badgeService->CanShowBadge(ev)) ++counts[m_landingScreenManager->GetBadgePosition(ev->configuration)];
    return std::ranges::any_of(counts, [&](auto& column) { return column.second > Capacity(column.first); });
}

bool EventPrioritization::WasSeen(const Ref<Event>& ev) {
    if (ev->score > 0 || m_eventManager->GetViewCount(ev) >= 1) return true;
    auto state = m_eventManager->GetEventState<CoreEventState>(ev, ev->EventStateKey());
    return state && state->EventBadgeSeen;
}

EventList EventPrioritization::SortParticipatingEvents(EventList participatingEvents) {
    if (participatingEvents.size() < 2) return participatingEvents;
    bool seenFirst = IsAnyColumnOverfull(participatingEvents);
    std::map<const Event*, std::tuple<bool, bool, int>> ranks;
    for (auto& ev : participatingEvents)
        ranks[ev.Ptr()] = {m_eventManager->HasEventEnded(ev) && m_eventManager->GetViewCount(ev) >= 1,
                           seenFirst && WasSeen(ev), m_landingScreenManager->BadgeSortingPriority(ev->configuration)};
    std::ranges::stable_sort(participatingEvents, std::greater(), [&](auto& ev) { return ranks[ev.Ptr()]; });
    return participatingEvents;
}

EventList EventPrioritization::PruneParticipatingEvents(const EventList& participatingEvents) {
    EventList kept;
    std::map<BadgePosition, int> counts;
    for (auto& ev : participatingEvents) {
        if (!m_eventManager->GetConfiguration(ev)) continue;
        if (m_eventManager->RulesOf(*ev).NeverPruned() || !m_badgeService->HasBadge(ev)) {
            kept.push_back(ev);
            continue;
        }
        if (!m_badgeService->CanShowBadge(ev)) continue;
        auto side = m_landingScreenManager->GetBadgePosition(ev->configuration);
        if (++counts[side] <= Capacity(side))
            kept.push_back(ev);
        else if (m_pruningErrorLogged.insert(ev->Id()).second)
            LogError("More events configured to the " + ToLower(ToString(side)) +
                     " side than possible to show to the player! Event " + ev->ToString() + " excluded!");
    }
    return kept;
}

}  // namespace game::events

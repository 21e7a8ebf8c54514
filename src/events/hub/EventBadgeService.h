// Decides which events have a badge on the home screen, in which order, and which find no room there.
#pragma once
#include <set>

#include "engine/core/Container.h"
#include "shared/events/EventForwarding.h"

namespace game::landing {
class LandingScreenManagementConfig;
class LandingScreenManager;
}  // namespace game::landing

namespace game::events {

class EventManager;
class EventManagerMapping;
class EventRewardService;
enum class BadgePosition : int;

class EventBadgeService : public Object {
public:
    bool HasBadge(const Ref<Event>& ev);
    bool CanShowBadge(const Ref<Event>& ev);
    bool ShowBadgeNotification(const Ref<Event>& ev);
    bool HasNewCollectionItem(const Ref<Event>& ev);
    void SetEventBadgeAsSeen(const Ref<Event>& ev);

private:
    Inject<EventManager> m_eventManager;
    Inject<EventManagerMapping> m_managerMapping;
    Inject<EventRewardService> m_eventRewardService;
};

class EventPrioritization : public Object {
public:
    // Finished events come first. If a column is overfull, seen ones come next. Then the configured order decides.
    EventList SortParticipatingEvents(EventList participatingEvents);
    EventList PruneParticipatingEvents(const EventList& participatingEvents);

private:
    int Capacity(BadgePosition side);
    bool IsAnyColumnOverfull(const EventList& events);
    bool WasSeen(const Ref<Event>& ev);

    std::set<std::string> m_pruningErrorLogged;
    Inject<landing::LandingScreenManager> m_landingScreenManager;
    Inject<landing::LandingScreenManagementConfig> m_landingScreenConfig;
    Inject<EventManager> m_eventManager;
    Inject<EventBadgeService> m_badgeService;
};

}  // namespace game::events

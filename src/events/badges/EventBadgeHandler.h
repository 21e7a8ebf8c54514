// Fills one column of the home screen with the badges of live events. When the player comes home, it plays their
// fliers and opens their start, progress and end popups, within the landing screen's limit of popups.
#pragma once
#include "engine/core/OrderedMap.h"
#include "meta/shell/badges/MetaBadgeGroup.h"
#include "shared/Forward.h"
#include "shared/events/EventForwarding.h"

namespace game::ui {
class TrophyFlierConfig;
}

namespace game::events {

class EventBadge;
class EventBadgeService;
class EventInMemoryCache;
class EventManager;
class EventRewardService;

class EventBadgeHandler : public shell::MetaBadgeHandler {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

    void Init() override { RefreshEventBadges(); }

    void RefreshEventBadges();
    int GetActiveBadgesCount() override;

    BadgePosition Position() const { return m_badgePosition; }

    bool HasBadge(const std::string& eventId) const { return m_cachedBadges.Contains(eventId); }

    Ref<EventBadge> GetBadge(const std::string& eventId) const { return m_cachedBadges.Get(eventId); }

    std::string GetBadgeIndex(const EventBadge& badge);  // Its place for analytics, such as "l2".

    // Both report the number of popups that they opened. Only one runs at a time; another reports 0 at once.
    Routine CoUpdateEvents(bool usePriorityList, int landingScreenPopupCount, Action<int> onComplete);
    Routine CoUpdateEndedEvents(int landingScreenPopupCount, Action<int> onComplete);

private:
    struct Flow;
    struct Step;

    void SetupBadges();
    void InstantiateBadge(const Ref<Event>& ev, int index);
    Ref<EventBadge> CreateBadgeForEventType(const Ref<Event>& ev);
    void CleanupEndedBadges();
    bool CanShowBadgeOnThisPosition(const Ref<Event>& ev);
    bool IsParticipating(const std::string& eventId) const;
    bool HasUnresolvedEnd(const std::string& eventId);
    int RewardCount(const Ref<Event>& ev);

    Routine WaitForTurn(Flow* flow);
    EventList GetEventsPrioritized();
    Routine UpdateEvent(std::string eventId, Flow* flow);
    bool WillShowStartPopup(const Ref<Event>& ev, const Flow& flow);
    bool ShouldSkipOptInEventPopup(const Event& ev);
    bool WantsProgressPopup(const Ref<Event>& ev, int lastSeenScore);
    Ref<shell::ScrollableBadgeColumn> GetScrollColumnToLock(const Ref<Event>& ev, const Flow& flow);
    void ShowPopupAfterFliers(const std::string& eventId, bool isBlocked, bool requiresIntro, const Action<>& done);

    std::vector<std::string> GetEndedEventIds();
    Routine UpdateEndedEvent(std::string eventId, Flow* flow);
    void HandleEndedEvent(const Ref<Event>& ev, bool blockPopupOpening, const Action<>& done);
    void ShowEndPopup(const Ref<Event>& ev, const Action<>& done);
    void EndSilently(const Ref<Event>& ev);

    Ref<ui::TrophyFlierConfig> m_defaultTrophyFlierConfig;
    int m_badgeChildIndexStart = 0;
    BadgePosition m_badgePosition = BadgePosition::Left;
    std::string m_badgeTemplate, m_animatedEventBadgeTemplate;  // These are paths, so that nothing unused is loaded.

    bool m_updatingEvents = false;
    EventList m_participatingEvents;
    OrderedMap<std::string, Ref<EventBadge>> m_cachedBadges;
    std::vector<std::string> m_finishedEventsToClear;  // They are ended when the home screen is left.

    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
    Inject<EventBadgeService> m_eventBadgeService;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<landing::LandingScreenManager> m_landingScreenManager;
    Inject<EventInMemoryCache> m_eventInMemoryCache;
};

}  // namespace game::events

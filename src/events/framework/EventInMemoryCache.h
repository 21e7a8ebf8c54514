// What badges, banners and popups last showed of each event, so that they can animate from there. Nothing is stored.
#pragma once
#include <set>

#include "engine/core/OrderedMap.h"

namespace game::events {

class EventInMemoryCache {
public:
    struct ScoreAndPosition {
        int score = -1, position = -1;  // So the first showing always counts as a change.
    };

    void SetClearEnded(const std::string& eventId) { m_clearEndedEvents.insert(eventId); }

    bool ShouldClearEnded(const std::string& eventId) const { return m_clearEndedEvents.contains(eventId); }

    void RemoveEndedEvent(const std::string& eventId) { m_clearEndedEvents.erase(eventId); }

    void SetPendingIntroPopup(const std::string& eventId) { m_pendingIntroPopups.insert(eventId); }

    bool HasPendingIntroPopup(const std::string& eventId) const { return m_pendingIntroPopups.contains(eventId); }

    void RemovePendingIntroPopup(const std::string& eventId) { m_pendingIntroPopups.erase(eventId); }

    ScoreAndPosition GetLastShownValues(const std::string& eventId) const { return m_lastShownValues.Get(eventId); }

    void SetLastShownValues(const std::string& eventId, int score, int position) {
        m_lastShownValues.Set(eventId, {score, position});
    }

    int GetLastShownNotificationCount(const std::string& eventId) const { return m_notificationCounts.Get(eventId); }

    void SetLastShownNotificationCount(const std::string& eventId, int count) {
        m_notificationCounts.Set(eventId, count);
    }

    void Clear() { *this = {}; }

private:
    OrderedMap<std::string, ScoreAndPosition> m_lastShownValues;
    OrderedMap<std::string, int> m_notificationCounts;
    std::set<std::string> m_clearEndedEvents, m_pendingIntroPopups;
};

}  // namespace game::events

// Makes sure that the start and the end of an event are each reported once, also across restarts. Each manager of a
// kind has its own records, under keys that begin with its name.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "shared/contracts/IEventServices.h"
#include "shared/events/EventContracts.h"

namespace game::events {

// Which events were reported. The server keeps it, so nothing is recorded until the player's data is there.
class EventAnalyticsState : public Object {
public:
    struct AnalyticsState {
        std::string eventId;
        bool eventJoined = false, eventEnded = false;
        int64_t joinTime = 0;

        void Describe(Fields& f) {
            f("eventId", eventId)("eventJoined", eventJoined)("eventEnded", eventEnded)("joinTime", joinTime);
        }
    };

    explicit EventAnalyticsState(const std::string& prefsKey) : m_key(prefsKey + "_event_analytics_state") {}

    bool IsInit();
    std::optional<AnalyticsState> Find(const std::string& eventId);
    bool WasEventEnded(const std::string& eventId);
    void SetEventJoined(const std::string& eventId);
    void SetEventEnded(const std::string& eventId);
    void Prune(const Func<bool, const std::string&>& isValidId);  // Only the records of ended events are removed.

private:
    AnalyticsState& RecordOf(const std::string& eventId);
    void SaveData();

    std::string m_key;
    std::optional<std::vector<AnalyticsState>> m_states;
    Inject<IEventUserPrefsRemote> m_userPrefs;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
};

class IEntityFrameworkAnalyticsCachePublic {
public:
    virtual ~IEntityFrameworkAnalyticsCachePublic() = default;
    virtual void TrySendCachedEndAnalytics() = 0;
};

// Keeps each event's latest report of its end on the device, because the event may be gone when the report is due.
class EntityFrameworkAnalyticsCache : public Object, public IEntityFrameworkAnalyticsCachePublic {
public:
    EntityFrameworkAnalyticsCache(const std::string& prefsKey, Ref<EventAnalyticsState> state);

    void TryCacheEndAnalytics(const std::string& eventId, const contracts::Parameters& analytics, int64_t endTime);
    void TrySendCachedEndAnalytics() override;

private:
    struct EventAnalyticsCacheData {
        std::map<std::string, std::string> EventsEndCache;
        int64_t EndTime = 0;

        void Describe(Fields& f) { f("EventsEndCache", EventsEndCache)("EndTime", EndTime); }

        bool operator==(const EventAnalyticsCacheData&) const = default;
    };

    void SendEndAnalytics(const std::string& eventId, const EventAnalyticsCacheData& data);
    void Save();

    std::string m_pendingKey, m_sentKey;
    Ref<EventAnalyticsState> m_eventAnalyticsState;
    std::map<std::string, EventAnalyticsCacheData> m_eventsEndCache;
    std::map<std::string, int64_t> m_sentEvents;  // A second guard against duplicates: when each report was sent.
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
    Inject<contracts::IEventUserPrefs> m_userPrefs;
    Inject<IEventFrameworkAnalytics> m_eventAnalytics;
};

}  // namespace game::events

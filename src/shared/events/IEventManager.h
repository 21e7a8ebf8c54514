// The manager of one kind of event, as the events themselves and the screens see it.
#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Task.h"
#include "foundation/records/Events.h"
#include "shared/Forward.h"
#include "shared/events/EventEnums.h"

namespace game::contracts {
class IEventGameConfigs;
}

namespace game::events {

class IEntityFrameworkAnalyticsCachePublic;
class IEventViewStats;

struct EventStateBase {  // Each kind derives the record of what it keeps for the player.
    virtual ~EventStateBase() = default;
    virtual void Describe(Fields& f) = 0;
};

class IEventManager {
public:
    virtual ~IEventManager() = default;
    virtual Ref<IEventViewStats> EventViewStats() = 0;
    virtual records::EventType EventType() const = 0;

    // These three return null if there is no such event.
    virtual Ref<Event> TryGetEvent(const std::string& eventId) = 0;
    virtual Ref<EventStateBase> TryGetEventState(const std::string& eventId) = 0;
    virtual Ref<Event> TryGetEventWithStatus(records::EventStatus status) = 0;

    virtual std::vector<Ref<Event>> GetAllEvents() = 0;
    // Returns true if the event has every flag of the status.
    virtual bool StatusMatches(const std::string& eventId, records::EventStatus status) = 0;
    virtual int GetLastScore(const Event& event) = 0;
    virtual Task<EventRequestResponse> SetEventState(std::string eventId, Json state, bool merge,
                                                     CancelToken ct = {}) = 0;
    virtual Task<EventRequestResponse> SetEventState(std::string eventId, Ref<EventStateBase> state,
                                                     CancelToken ct = {}) = 0;

    virtual Task<EventRequestResponse> ClearState(std::string /*eventId*/, CancelToken = {}) {
        return FromResult(EventRequestResponse::NoError);
    }

    virtual bool IsOffline() = 0;
    virtual Ref<IEntityFrameworkAnalyticsCachePublic> AnalyticsCache() = 0;
    virtual bool WinStreakResetConditionsAreMet(const std::string& eventId) = 0;
    virtual void ResetWinStreak(const std::string& eventId) = 0;
    virtual Task<EventRequestResponse> RestoreWinStreak(std::string eventId, int streak, CancelToken ct = {}) = 0;
    virtual Ref<contracts::IEventGameConfigs> GameConfigs() = 0;  // It may be null.
};

}  // namespace game::events

// The contracts by which event lists, operations and scores travel from the game to the event managers.
// Every Subscribe returns a token, and disposing that token ends the subscription.
#pragma once
#include "engine/core/Delegate.h"
#include "engine/core/Json.h"
#include "engine/core/OrderedMap.h"
#include "foundation/records/Events.h"
#include "shared/Forward.h"

namespace game::events {

using EventList = std::vector<Ref<Event>>;
using EventScores = OrderedMap<std::string, int>;  // The key is the event's id.

// Takes the event's id, the operation's id and its payload. Returns true if the operation was applied.
using OperationDelegate = Func<bool, const std::string&, const std::string&, const Json&>;
using ScoreDelegate = Action<const std::string&, int>;

class IEventObserver {
public:
    virtual ~IEventObserver() = default;
    virtual void OnEventsReceived(const EventList& events) = 0;  // The list holds the events of all kinds.
};

class IEventReceiver {
public:
    virtual ~IEventReceiver() = default;
    virtual void RefreshEvents(const EventList& events) = 0;
};

class IEventSource {
public:
    virtual ~IEventSource() = default;
    virtual Token Subscribe(const Ref<IEventObserver>& observer) = 0;
};

class IEventNotificationsProvider {  // Its listeners are called after all managers have taken the list in.
public:
    virtual ~IEventNotificationsProvider() = default;
    virtual Token Subscribe(Action<const EventList&> listener) = 0;
    virtual Token SubscribeToEvent(records::EventType eventType, Action<const Ref<Event>&> listener) = 0;
};

class IOperationHandler {
public:
    virtual ~IOperationHandler() = default;
    // Returns false if no manager holds the event.
    virtual bool ApplyOperation(const std::string& eventId, const std::string& operationId, const Json& payload) = 0;
};

class IOperationSource {
public:
    virtual ~IOperationSource() = default;
    virtual Token Subscribe(const std::string& eventId, OperationDelegate listener) = 0;  // An id has one listener.
};

class IEventScoreHandler {
public:
    virtual ~IEventScoreHandler() = default;
    virtual void SetEventScores(const EventScores& scores) = 0;
};

class IScoreSource {
public:
    virtual ~IScoreSource() = default;
    virtual Token Subscribe(const std::string& eventId, ScoreDelegate listener) = 0;  // An id has one listener.
};

}  // namespace game::events

// The three forwarders connect the game to the event managers, so that neither side knows the other.
#pragma once
#include <map>

#include "engine/core/Container.h"
#include "shared/events/EventForwarding.h"

namespace game::events {

class EventForwarder : public Object,
                       public IEventReceiver,
                       public IEventSource,
                       public IEventNotificationsProvider,
                       public IDisposable {
public:
    void RefreshEvents(const EventList& events) override;
    Token Subscribe(const Ref<IEventObserver>& observer) override;
    Token Subscribe(Action<const EventList&> listener) override;
    Token SubscribeToEvent(records::EventType eventType, Action<const Ref<Event>&> listener) override;
    void Dispose() override;

private:
    void ThrowIfDisposed() const;

    std::vector<Ref<IEventObserver>> m_observers;
    Actions<const EventList&> m_eventBroker;
    bool m_disposed = false;
};

// Holds one listener for each event id.
template <class Listener> class ForwarderById : public Object, public IDisposable {
public:
    void Dispose() override;

protected:
    Token Add(const std::string& eventId, Listener listener);
    Listener Find(const std::string& eventId) const;  // Returns a null listener if the id has none.
    void ThrowIfDisposed() const;

private:
    std::map<std::string, Listener> m_observers;
    bool m_disposed = false;
};

class OperationForwarder : public ForwarderById<OperationDelegate>, public IOperationHandler, public IOperationSource {
public:
    bool ApplyOperation(const std::string& eventId, const std::string& operationId, const Json& payload) override;
    Token Subscribe(const std::string& eventId, OperationDelegate listener) override;
};

class ScoreForwarder : public ForwarderById<ScoreDelegate>, public IEventScoreHandler, public IScoreSource {
public:
    void SetEventScores(const EventScores& scores) override;
    Token Subscribe(const std::string& eventId, ScoreDelegate listener) override;
};

}  // namespace game::events

#include "shared/events/Forwarders.h"

#include "engine/core/Game.h"
#include "shared/events/Event.h"

namespace game::events {
namespace {

[[noreturn]] void ThrowDisposed(const Object& forwarder) {
    throw Error(TypeName(typeid(forwarder)) + " was used after it was disposed.");
}

void InstallForwarders(Container& c) {
    c.Single<EventForwarder, IEventReceiver, IEventSource, IEventNotificationsProvider>();
    c.Single<OperationForwarder, IOperationHandler, IOperationSource>();
    c.Single<ScoreForwarder, IEventScoreHandler, IScoreSource>();
}

INSTALLER("App", InstallForwarders);

}  // namespace

void EventForwarder::RefreshEvents(const EventList& events) {
    ThrowIfDisposed();
    // The list is copied because an observer may unsubscribe. One kind's failure must not keep the others waiting.
    for (auto& observer : std::vector(m_observers))
        if (observer) Guarded("EventForwarder", [&] { observer->OnEventsReceived(events); });
    m_eventBroker.Each([&](auto& listener) { Guarded("EventForwarder", [&] { listener(events); }); });
}

Token EventForwarder::Subscribe(const Ref<IEventObserver>& observer) {
    ThrowIfDisposed();
    if (std::ranges::count(m_observers, observer))
        throw Error("Tried to register same observer multiple times, this is not supported");
    m_observers.push_back(observer);
    return Action<>([weak = Weak(Ref(this)), removed = Weak(observer)] {
        if (auto self = weak.Lock()) std::erase(self->m_observers, removed.Lock());
    });
}

Token EventForwarder::Subscribe(Action<const EventList&> listener) {
    ThrowIfDisposed();
    return m_eventBroker.Add(std::move(listener));
}

Token EventForwarder::SubscribeToEvent(records::EventType eventType, Action<const Ref<Event>&> listener) {
    return Subscribe([eventType, listener](const EventList& events) {
        for (auto& event : events)
            if (event && event->eventType == eventType) listener(event);
    });
}

void EventForwarder::Dispose() {
    m_observers.clear();
    m_eventBroker.Clear();
    m_disposed = true;
}

void EventForwarder::ThrowIfDisposed() const {
    if (m_disposed) ThrowDisposed(*this);
}

template <class Listener> Token ForwarderById<Listener>::Add(const std::string& eventId, Listener listener) {
    ThrowIfDisposed();
    if (eventId.empty()) throw ArgumentError("eventId cannot be null or empty");
    if (!listener) throw ArgumentError("listener cannot be null");
    if (!m_observers.emplace(eventId, std::move(listener)).second)
        throw Error("Listener for event " + eventId + " already defined");
    return Action<>([weak = Weak(Ref(this)), eventId] {
        if (auto self = weak.Lock()) self->m_observers.erase(eventId);
    });
}

template <class Listener> Listener ForwarderById<Listener>::Find(const std::string& eventId) const {
    auto found = m_observers.find(eventId);
    return found == m_observers.end() || found->second.Dead() ? Listener() : found->second;
}

template <class Listener> void ForwarderById<Listener>::Dispose() {
    m_observers.clear();
    m_disposed = true;
}

template <class Listener> void ForwarderById<Listener>::ThrowIfDisposed() const {
    if (m_disposed) ThrowDisposed(*this);
}

template class ForwarderById<OperationDelegate>;
template class ForwarderById<ScoreDelegate>;

bool OperationForwarder::ApplyOperation(const std::string& eventId, const std::string& operationId,
                                        const Json& payload) {
    ThrowIfDisposed();
    if (!payload) throw ArgumentError("payload cannot be null");
    auto listener = Find(eventId);
    return listener && listener(eventId, operationId, payload);
}

Token OperationForwarder::Subscribe(const std::string& eventId, OperationDelegate listener) {
    return Add(eventId, std::move(listener));
}

void ScoreForwarder::SetEventScores(const EventScores& scores) {
    ThrowIfDisposed();
    for (auto& [eventId, score] : scores)
        if (auto listener = Find(eventId)) listener(eventId, score);
}

Token ScoreForwarder::Subscribe(const std::string& eventId, ScoreDelegate listener) {
    return Add(eventId, std::move(listener));
}

}  // namespace game::events

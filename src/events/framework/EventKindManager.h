// The manager of one kind of event. It holds the kind's events, keeps a copy of them on the device, and carries their
// states and operations to the server. A kind derives from EventManagerBase<TEvent, TState>, which adds only the types.
// Every answer of the server replaces the events: keep an event's id, and look the event up again after each wait.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/events/Event.h"
#include "shared/events/EventContracts.h"
#include "shared/events/EventForwarding.h"
#include "shared/events/IEventManager.h"

namespace game::contracts {
class ICoreSceneLifecycle;
class IPlayerProgress;
}  // namespace game::contracts

namespace game::events {

class EntityFrameworkAnalyticsCache;
class EventAnalyticsState;
class IntervalTicker;

class IJoinableEvent {  // The manager of events that the player must join by hand implements this.
public:
    virtual ~IJoinableEvent() = default;
    virtual Task<EventRequestResponse> JoinEvent(Ref<Event> evt, CancelToken ct = {}) = 0;
};

class EventKindManager : public Object, public IEventManager, public IEventObserver {
public:
    static constexpr const char* SET_EVENT_STATE_OPERATION_ID = "SetEventState";
    static constexpr int AnalyticsSkipDefault = -1;

    // The name begins the keys of everything that is stored, so it must never change.
    EventKindManager(std::string name, records::EventType eventType);
    ~EventKindManager() override;

    // The hub calls these when a player has logged in, and before another one does.
    virtual void LoadPlayer();
    virtual void DropPlayer();

    // --- events
    void OnEventsReceived(const EventList& events) override;

    records::EventType EventType() const override { return m_eventType; }

    EventList GetAllEvents() override { return m_events; }

    const EventList& Events() const { return m_events; }  // In the order of their starts.

    Ref<Event> TryGetEvent(const std::string& eventId) override;
    Ref<Event> TryGetEventWithStatus(records::EventStatus status) override;

    // --- status
    records::EventStatus GetEventStatus(const std::string& eventId);
    bool StatusMatches(const std::string& eventId, records::EventStatus status) override;
    int GetLastScore(const Event& evt) override;
    bool IsOffline() override;
    Ref<IEventViewStats> EventViewStats() override;

    Ref<contracts::IEventGameConfigs> GameConfigs() override { return m_gameConfigs; }

    // Both are false once the player has seen the start. It is only due from the second visit of the home screen on.
    bool IsStartPopupPending(const Event& evt);
    bool IsStartPopupDue(const Event& evt);

    // --- state. Reading gives a copy; a change takes effect when it is written.
    Ref<EventStateBase> TryGetEventState(const std::string& eventId) override;
    Task<EventRequestResponse> SetEventState(std::string eventId, Ref<EventStateBase> state,
                                             CancelToken ct = {}) override;
    Task<EventRequestResponse> SetEventState(std::string eventId, Json state, bool merge, CancelToken ct = {}) override;

    // --- operations. They are applied on the device before these return, and the task waits for the server.
    Task<EventRequestResponse> SendOperation(std::string eventId, std::string operationId, Json payload = {},
                                             CancelToken ct = {});
    Task<EventRequestResponse> SendOperations(std::string eventId, std::vector<OperationInfo> operationInfos,
                                              CancelToken ct = {});

    // For a choice that must count once, such as a card or a purchase with tokens. While an earlier operation of the
    // event waits for the server, it sends that one and drops the new choice. Whatever but NoError it returns, the
    // screen then shows the event as it is now.
    Task<EventRequestResponse> SendChoice(std::string eventId, std::string operationId, Json payload = {},
                                          CancelToken ct = {});

    // --- win streaks
    bool WinStreakResetConditionsAreMet(const std::string& eventId) override;

    void ResetWinStreak(const std::string&) override {}

    Task<EventRequestResponse> RestoreWinStreak(std::string eventId, int streak, CancelToken ct = {}) override;

    // --- what an event asks about its badge
    virtual std::optional<int> BundleCount(const Event&) {
        return {};
    }  // The waiting rewards, if the badge counts them.

    virtual int BadgeScore(const Event& evt) { return evt.score; }

    virtual int BadgePosition(const Event& evt) { return evt.position; }

    virtual bool ShowsFliers() const { return true; }

    virtual bool ShowsReachedEnd() const { return false; }  // If true, the popup opens once the last tier is reached.

    // --- analytics
    virtual contracts::Parameters GetEventStartAnalytics(const Event& evt);
    virtual contracts::Parameters GetEventEndAnalytics(const Event& evt);
    Ref<IEntityFrameworkAnalyticsCachePublic> AnalyticsCache() override;

protected:
    virtual bool Accepts(const Event& evt) const = 0;  // Kinds that share a class of event also test its type.
    virtual Ref<EventStateBase> GetDefaultState(const Event& evt) = 0;
    virtual Ref<EventStateBase> MakeState(const EventStateBase* copied = nullptr) const = 0;
    virtual const std::type_info& StateType() const = 0;

    virtual std::string EventStateKey() const { return ToString(m_eventType); }

    Ref<EventStateBase> ReadEventState(const Event& evt);
    Json CreateNewStatePayload(const Event& evt, EventStateBase& state, bool merge);

    virtual bool IsEventJoined(const Event& evt) { return IsEventOnTime(evt); }

    virtual bool IsEventOnTime(const Event& evt);
    virtual bool IsEventEnded(const Event& evt);
    virtual bool IsSagaLevelEligible(const Event& evt);

    virtual bool IsEventEligible(const Event&) { return true; }

    // An override handles the kind's own operations, and calls this for the others. It changes only the record and what
    // lives beside it: it runs again after each answer of the server that has not seen the operation yet, so it must
    // send nothing. The payload's "timestamp" is the time of the operation by the server's clock.
    virtual bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload);

    virtual void OnSetEventState(Event& evt, const Json& payload) { evt.SetState(payload); }

    virtual void ApplyScore(Event& evt, int score) { evt.score += score; }

    virtual void OnEventEnded(const std::string& eventId);  // Concludes the event on this device.

    void CacheEvents();  // They are written with the next save of the preferences.

    virtual std::string IsEventRequirePlayerInteraction(const Event& evt) = 0;  // It is reported as it is.

    virtual std::string GetEventAnalyticsName(const Event& evt) { return ToString(evt.eventType); }

    virtual std::string EventCompetitionType(const Event& evt);

    virtual int64_t GetEventDurationMinutesAnalytics(const Event& evt) { return (evt.end - evt.start) / MINUTE; }

    virtual int GetBotsAmount(const Event& evt);

    virtual std::string GetLeaderboardOutcome(const Event&) { return ""; }

    Inject<contracts::IEventUserPrefs> m_userPrefs;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
    Inject<contracts::IPlayerProgress> m_playerProgress;
    Inject<IEventOperationManager> m_operationManager;
    Inject<IEventPlayerProfile> m_playerProfile;

private:
    struct DecodedState {
        std::string text;
        Ref<EventStateBase> state;  // It is null if the text cannot be read.
    };

    std::string CacheKey() const { return m_name + "-" + ToString(m_eventType) + "-Events"; }

    void WriteCache();
    void HoldEvents(EventList events);
    void AddEvent(const Ref<Event>& evt);
    bool HasFlag(const Event& evt, records::EventStatus flag);
    bool OnOperation(const std::string& eventId, const std::string& operationId, const Json& payload);
    void OnScore(const std::string& eventId, int score);
    Ref<EventStateBase> Decode(const std::string& eventId, std::string_view text);

    void SubscribeAnalyticsEvents();
    void UnsubscribeAnalyticsEvents();
    void CheckEventAnalyticEvents(const EventList& events);

    void CheckHeldEvents() { CheckEventAnalyticEvents(GetAllEvents()); }

    void CheckEventAnalyticsCache();
    void DescribeStart(const Event& evt, contracts::Parameters& report);
    void DescribeEnd(const Event& evt, contracts::Parameters& report);

    const std::string m_name;
    const records::EventType m_eventType;
    EventList m_events;
    bool m_isCacheOutdated = false;
    std::map<std::string, DecodedState> m_decodedStates;  // By the event's id.
    CancelSource m_tokenSource;                           // It is cancelled when the player is dropped.
    std::vector<Token> m_subscriptions, m_eventOperations, m_analyticsSubscriptions;
    Ref<IEventViewStats> m_eventViewStats;
    Ref<EventAnalyticsState> m_eventAnalyticsState;
    Ref<EntityFrameworkAnalyticsCache> m_analyticsCache;

    Inject<Container> m_container;
    Inject<IEventSource> m_eventSource;
    Inject<IOperationSource> m_operationSource;
    Inject<IScoreSource> m_scoreSource;
    Inject<IEventFrameworkAnalytics> m_eventAnalytics;
    Inject<IntervalTicker> m_intervalTicker;
    Inject<contracts::IEventGameConfigs> m_gameConfigs;
    Inject<contracts::ICoreSceneLifecycle> m_coreSceneLifecycle;
};

template <class TEvent, class TState> class EventManagerBase : public EventKindManager {
public:
    using EventKindManager::EventKindManager;

    Ref<TEvent> FindEvent(const std::string& eventId) { return TryGetEvent(eventId).template As<TEvent>(); }

    Ref<TEvent> FindEventWithStatus(records::EventStatus status) {
        return TryGetEventWithStatus(status).template As<TEvent>();
    }

    Ref<TState> GetEventState(const Event& evt) { return ReadEventState(evt).template As<TState>(); }

    // Lets the function edit the state, and saves the result if it differs.
    template <class Edit>
    Task<EventRequestResponse> ChangeState(const std::string& eventId, Edit edit, CancelToken ct = {}) {
        auto state = TryGetEventState(eventId).template As<TState>();
        if (!state) return FromResult(EventRequestResponse::InvalidEventId);
        auto before = ToJson(*state);
        edit(*state);
        return ToJson(*state) == before ? FromResult(EventRequestResponse::NoError) : SetEventState(eventId, state, ct);
    }

protected:
    static const TEvent& Typed(const Event& evt) { return dynamic_cast<const TEvent&>(evt); }

    bool Accepts(const Event& evt) const override { return dynamic_cast<const TEvent*>(&evt) != nullptr; }

    Ref<EventStateBase> GetDefaultState(const Event&) override { return New<TState>(); }

    Ref<EventStateBase> MakeState(const EventStateBase* copied) const final {
        return copied ? New<TState>(static_cast<const TState&>(*copied)) : New<TState>();
    }

    const std::type_info& StateType() const final { return typeid(TState); }
};

}  // namespace game::events

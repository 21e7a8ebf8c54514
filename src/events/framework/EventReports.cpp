#include "events/framework/EventReports.h"

namespace game::events {
namespace {

constexpr int64_t SENT_TIME_TO_LIVE = 7 * DAY;
constexpr std::size_t MOST_SENT_EVENTS = 200;

template <class T> T ReadOrEmpty(const std::string& key, const std::string& text) {
    try {
        return text.empty() ? T() : FromJson<T>(text);
    } catch (const Error& problem) {
        LogWarning("The stored event reports " + key + " cannot be read: " + problem.what());
        return {};
    }
}

}  // namespace

bool EventAnalyticsState::IsInit() {
    if (!m_states && m_userPrefs->IsInit())
        m_states = ReadOrEmpty<std::vector<AnalyticsState>>(m_key, m_userPrefs->GetString(m_key, ""));
    return m_states.has_value();
}

std::optional<EventAnalyticsState::AnalyticsState> EventAnalyticsState::Find(const std::string& eventId) {
    if (!IsInit()) return {};
    auto record = std::ranges::find(*m_states, eventId, &AnalyticsState::eventId);
    return record == m_states->end() ? std::nullopt : std::optional(*record);
}

bool EventAnalyticsState::WasEventEnded(const std::string& eventId) {
    auto record = Find(eventId);
    return record && record->eventEnded;
}

EventAnalyticsState::AnalyticsState& EventAnalyticsState::RecordOf(const std::string& eventId) {
    auto record = std::ranges::find(*m_states, eventId, &AnalyticsState::eventId);
    return record != m_states->end() ? *record : m_states->emplace_back(AnalyticsState{.eventId = eventId});
}

void EventAnalyticsState::SetEventJoined(const std::string& eventId) {
    if (!IsInit() || std::exchange(RecordOf(eventId).eventJoined, true)) return;
    RecordOf(eventId).joinTime = m_timeProvider->GetTimeMs();
    SaveData();
}

void EventAnalyticsState::SetEventEnded(const std::string& eventId) {
    if (!IsInit()) return;
    bool wasKnown = Find(eventId).has_value();
    if (!std::exchange(RecordOf(eventId).eventEnded, true) && wasKnown) SaveData();
}

void EventAnalyticsState::Prune(const Func<bool, const std::string&>& isValidId) {
    auto isOver = [&](auto& record) { return record.eventEnded && !isValidId(record.eventId); };
    if (IsInit() && std::erase_if(*m_states, isOver) > 0) SaveData();
}

void EventAnalyticsState::SaveData() { m_userPrefs->SetString(m_key, ToJson(*m_states)); }

EntityFrameworkAnalyticsCache::EntityFrameworkAnalyticsCache(const std::string& prefsKey,
                                                             Ref<EventAnalyticsState> state)
    : m_pendingKey(prefsKey + "_event_end_analytics_cache"),
      m_sentKey(prefsKey + "_event_end_sent_analytics_cache"),
      m_eventAnalyticsState(std::move(state)) {
    if (!m_userPrefs->HasUser()) return;
    m_eventsEndCache = ReadOrEmpty<decltype(m_eventsEndCache)>(m_pendingKey, m_userPrefs->GetString(m_pendingKey));
    m_sentEvents = ReadOrEmpty<decltype(m_sentEvents)>(m_sentKey, m_userPrefs->GetString(m_sentKey));
}

void EntityFrameworkAnalyticsCache::TryCacheEndAnalytics(const std::string& eventId,
                                                         const contracts::Parameters& analytics, int64_t endTime) {
    if (endTime == 0 || m_eventAnalyticsState->WasEventEnded(eventId)) return;
    EventAnalyticsCacheData data{{analytics.begin(), analytics.end()}, endTime};
    if (std::exchange(m_eventsEndCache[eventId], data) != data) Save();
}

void EntityFrameworkAnalyticsCache::TrySendCachedEndAnalytics() {
    int64_t now = m_timeProvider->GetTimeMs();
    auto removed = std::erase_if(m_sentEvents, [&](auto& sent) { return sent.second < now - SENT_TIME_TO_LIVE; });
    for (auto& [eventId, data] : std::map(m_eventsEndCache)) {
        auto record = m_eventAnalyticsState->Find(eventId);
        bool isDone = (record && record->eventEnded) || data.EndTime == 0 || m_sentEvents.contains(eventId);
        bool isDue = now >= data.EndTime, neverJoined = record && !record->eventJoined;
        if (isDone || isDue || neverJoined) removed += m_eventsEndCache.erase(eventId);
        if (isDue && !isDone) Guarded("the report of an event's end", [&] { SendEndAnalytics(eventId, data); });
    }
    if (removed > 0) Save();
}

void EntityFrameworkAnalyticsCache::SendEndAnalytics(const std::string& eventId, const EventAnalyticsCacheData& data) {
    m_eventAnalyticsState->SetEventEnded(eventId);
    contracts::Parameters parameters;
    for (auto& [name, value] : data.EventsEndCache) parameters.Set(name, value);
    m_eventAnalytics->SendAnalytics("event_end", parameters);
    m_sentEvents[eventId] = m_timeProvider->GetTimeMs();
    if (m_sentEvents.size() > MOST_SENT_EVENTS)
        m_sentEvents.erase(std::ranges::min_element(m_sentEvents, {}, [](auto& sent) { return sent.second; }));
}

void EntityFrameworkAnalyticsCache::Save() {
    if (!m_userPrefs->HasUser()) return;
    std::erase_if(m_eventsEndCache, [&](auto& entry) { return m_eventAnalyticsState->WasEventEnded(entry.first); });
    m_userPrefs->SetString(m_pendingKey, ToJson(m_eventsEndCache));
    m_userPrefs->SetString(m_sentKey, ToJson(m_sentEvents));
}

}  // namespace game::events

#include "shared/prefs/EventUserPrefs.h"

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::prefs::legacy {

static constexpr const char* EVENT_USER_PREFS = "eventData";
static Ref<EventUserPrefs> s_instance;

STATIC_RESET(ForgetEventUserPrefs) { s_instance = nullptr; }

static void Need(bool given, const char* what) {
    if (!given) throw ArgumentError(std::string(what) + " is empty");
}

Ref<IEventUserPrefs> EventUserPrefs::Instance() {
    if (!s_instance) s_instance = New<EventUserPrefs>();
    return s_instance;
}

void EventUserPrefs::SetUserPrefs(const Ref<contracts::IUserPrefs>& userPrefs) {
    static_cast<Ref<contracts::IUserPrefs>&>(m_userPrefs) = userPrefs;
}

bool EventUserPrefs::IsReady() const {
    if (m_userPrefs && m_userPrefs->IsInit()) return true;
    LogError("Attempt to use non-initialized UserPrefs object");
    return false;
}

Json EventUserPrefs::ReadAll() const {
    auto all = data::JsonHelper::DeserializeNoThrow<Json>(m_userPrefs->GetString(EVENT_USER_PREFS));
    return all.GetKind() == Json::Object ? all : Json();
}

Json EventUserPrefs::GetEventData(const std::string& eventId) {
    Need(!eventId.empty(), "eventId");
    return IsReady() ? ReadAll()[eventId] : Json();
}

void EventUserPrefs::SetEventData(const std::string& eventId, const Json& data) {
    Need(!eventId.empty(), "eventId");
    if (!IsReady()) return;
    auto all = ReadAll();
    all.Set(eventId, data);
    m_userPrefs->SetString(EVENT_USER_PREFS, all.Write());
}

void EventUserPrefs::ResetEvent(const std::vector<Ref<contracts::IEvent>>& eventList) {
    if (!IsReady()) return;
    auto all = ReadAll();
    if (!all) return;
    Json current;
    current.MakeObject();
    for (auto& [id, data] : all.Members())
        if (std::any_of(eventList.begin(), eventList.end(), [&](auto& event) { return event->Id() == id; }))
            current.Append(id, data);
    m_userPrefs->SetString(EVENT_USER_PREFS, current.Write());
}

void EventUserPrefs::SetKeyValuePairOnEvent(const std::string& eventId, const std::string& key, const Json& value) {
    Need(!key.empty(), "key");
    Need(bool(value), "value");
    auto data = GetEventData(eventId);
    data.Set(key, value);
    SetEventData(eventId, data);
}

Json EventUserPrefs::GetValueFromKey(const std::string& eventId, const std::string& key) {
    Need(!key.empty(), "key");
    return GetEventData(eventId)[key];
}

}  // namespace game::prefs::legacy

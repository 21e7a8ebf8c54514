// What live events once kept in the player's preferences: one JSON object under one key, with a member for each event.
// Nothing new belongs here; events use contracts::IEventUserPrefs.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "shared/Forward.h"

namespace game::prefs::legacy {

class IEventUserPrefs {
public:
    virtual ~IEventUserPrefs() = default;
    virtual Json GetEventData(const std::string& eventId) = 0;  // Returns null if there is none.
    virtual void SetEventData(const std::string& eventId, const Json& data) = 0;
    virtual void ResetEvent(const std::vector<Ref<contracts::IEvent>>& eventList) = 0;  // Forgets all others.
    virtual void SetKeyValuePairOnEvent(const std::string& eventId, const std::string& key, const Json& value) = 0;
    virtual Json GetValueFromKey(const std::string& eventId, const std::string& key) = 0;

    template <class T> T GetEventData(const std::string& eventId) { return As<T>(GetEventData(eventId)); }

    template <class T> T GetValueFromKey(const std::string& eventId, const std::string& key) {
        return As<T>(GetValueFromKey(eventId, key));
    }

private:
    template <class T> static T As(const Json& json) {
        T value{};
        Fields fields(json);
        FieldTypeOf<T>::value.read(fields, json, &value);
        return value;
    }
};

class EventUserPrefs : public Object, public IEventUserPrefs {
public:
    static Ref<IEventUserPrefs> Instance();
    void SetUserPrefs(const Ref<contracts::IUserPrefs>& userPrefs);  // For a caller without a container.

    using IEventUserPrefs::GetEventData, IEventUserPrefs::GetValueFromKey;
    Json GetEventData(const std::string& eventId) override;
    void SetEventData(const std::string& eventId, const Json& data) override;
    void ResetEvent(const std::vector<Ref<contracts::IEvent>>& eventList) override;
    void SetKeyValuePairOnEvent(const std::string& eventId, const std::string& key, const Json& value) override;
    Json GetValueFromKey(const std::string& eventId, const std::string& key) override;

private:
    bool IsReady() const;
    Json ReadAll() const;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace game::prefs::legacy

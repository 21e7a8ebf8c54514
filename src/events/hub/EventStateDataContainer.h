// Keeps a feature's small values in the state of its event, so that they travel with the player and end with the event.
// A feature derives a class with typed accessors for its own keys.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Ref.h"

namespace game::contracts {
class IEventDataProvider;
}

namespace game::events {

class EventManager;

class IEventDataContainer {
public:
    virtual ~IEventDataContainer() = default;
    virtual std::optional<std::string> GetStringEventState(const std::string& key) = 0;
    virtual int GetInt(const std::string& key) = 0;  // It is -1 if no whole number is stored as text.
    virtual void SetEventStateValue(const std::string& key, const std::string& value) = 0;
};

class EventStateDataContainer : public IEventDataContainer {
public:
    // The provider owns the container. Without a current event, nothing is read or written.
    EventStateDataContainer(contracts::IEventDataProvider& eventDataProvider, const Ref<EventManager>& eventManager);

    std::optional<std::string> GetStringEventState(const std::string& key) override;
    int GetIntEventState(const std::string& key);

    int GetInt(const std::string& key) override { return GetIntEventState(key); }

    void SetEventStateValue(const std::string& key, const std::string& value) override;  // It can be read back at once.

private:
    contracts::IEventDataProvider& m_eventDataProvider;
    Ref<EventManager> m_eventManager;
};

}  // namespace game::events

// EventManagerMapping knows the managers of all kinds of event, in the order of their installers.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Events.h"

namespace game::events {

class EventKindManager;

class EventManagerMapping : public Object {
public:
    const std::vector<Ref<EventKindManager>>& Managers();

    // Both return the first manager that fits, or null.
    Ref<EventKindManager> TryGetEventManagerByEventId(const std::string& eventId);
    Ref<EventKindManager> TryGetEventMangerByEventType(records::EventType eventType);

private:
    Inject<Container> m_container;
    std::optional<std::vector<Ref<EventKindManager>>> m_eventManagers;
};

}  // namespace game::events

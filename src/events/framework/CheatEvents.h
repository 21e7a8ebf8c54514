// The live events that a developer makes on the own device, and that the server never sent. Only the developers' tools
// (src/events/cheats) bind this contract.
#pragma once
#include "shared/events/EventForwarding.h"

namespace game::events {

class ICheatEvents : public IEventReceiver {
public:
    // The hub calls these when a player has logged in, and before another one does.
    virtual void LoadPlayer() = 0;
    virtual void DropPlayer() = 0;

    virtual bool AddCheatEvent(const Ref<Event>& evt) = 0;  // Returns false if another event has its id.
    virtual void RemoveCheatEvent(const std::string& eventId) = 0;
    virtual bool IsCheatEvent(const std::string& eventId) = 0;
    virtual EventList GetCheatEvents() = 0;

    template <class T> Ref<T> CreateEventTemplate(records::EventType eventType, double seconds) {
        auto evt = New<T>();
        SetUpTemplate(*evt, eventType, seconds);
        return evt;
    }

    virtual void ForceResaveEvents() = 0;
    virtual void UpdateEvent(const Ref<Event>& evt) = 0;  // Replaces the event of the same id, if it is there.
    virtual void FlushEvents() = 0;                       // Hands all events to the managers again.

protected:
    virtual void SetUpTemplate(Event& evt, records::EventType eventType, double seconds) = 0;
};

}  // namespace game::events

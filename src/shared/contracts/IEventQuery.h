// Questions about the live events: which run, which the player takes part in, how long they last.
//   if (auto bomb = m_events->GetCurrentEvent<events::SuperBombEvent>()) ...
// Times are compared with the server's clock.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Container.h"
#include "foundation/records/Events.h"
#include "shared/Forward.h"

namespace game::contracts {

using EventClass = TypeKey;  // Identifies a class of events, even one that the caller has only declared.

class IEventQuery {
public:
    virtual ~IEventQuery() = default;

    // An event of class T, derived ones included; null when there is none.
    template <class T> Ref<T> GetEventById(const std::string& id) { return As<T>(FindEventById(&KeyName<T>, id)); }

    template <class T> Ref<T> GetActiveEvent(std::optional<records::EventType> type = {}) {
        return As<T>(FindActiveEvent(&KeyName<T>, type));
    }

    template <class T> Ref<T> GetCurrentEvent() { return As<T>(FindCurrentEvent(&KeyName<T>, false)); }

    template <class T> Ref<T> GetCurrentEventIgnoringGameMode() { return As<T>(FindCurrentEvent(&KeyName<T>, true)); }

    // T need only be declared here.
    template <class T> Ref<IEvent> GetEndedOrCurrentEvent() { return FindEndedOrCurrentEvent(&KeyName<T>); }

    template <class T> Ref<T> GetFirstEventOfType() { return As<T>(FindFirstEvent(&KeyName<T>)); }

    virtual Ref<IEvent> GetActiveEvent(std::optional<records::EventType> type = {}) = 0;
    virtual bool IsParticipatingInAnyEvent() = 0;
    virtual std::vector<Ref<events::Event>> GetAllParticipatingEvents(bool onlyEligible) = 0;
    virtual bool IsPartOfParticipatingEvents(const Ref<IEvent>& ev) = 0;
    virtual bool IsConfigurationParticipating(const std::string& configuration) = 0;
    virtual bool HasEventStarted(const Ref<IEvent>& ev) = 0;
    virtual bool HasEventEnded(const Ref<IEvent>& ev) = 0;
    virtual bool IsWarmingUp(const Ref<IEvent>& ev) = 0;
    virtual double GetTimeLeft(const Ref<IEvent>& ev) = 0;  // The unit is a second.
    virtual bool HasEventInfoBeenShown(const Ref<IEvent>& ev) = 0;
    virtual Ref<IEvent> GetNimbraPeakEventWithSpawnables() = 0;  // That event brings pieces into levels.
    virtual std::vector<Ref<IEvent>> GetAllEventsWithMovesLeft() = 0;

protected:
    // Each gives a pointer to an object of the class named, or nothing.
    virtual AnyRef FindEventById(EventClass type, const std::string& id) = 0;
    virtual AnyRef FindActiveEvent(EventClass type, std::optional<records::EventType> eventType) = 0;
    virtual AnyRef FindCurrentEvent(EventClass type, bool ignoreGameMode) = 0;
    virtual AnyRef FindFirstEvent(EventClass type) = 0;
    virtual Ref<IEvent> FindEndedOrCurrentEvent(EventClass type) = 0;

private:
    template <class T> static Ref<T> As(const AnyRef& e) { return Ref<T>(static_cast<T*>(e.Raw()), e.GetCell()); }
};

}  // namespace game::contracts

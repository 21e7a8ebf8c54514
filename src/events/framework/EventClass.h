// Every class of event registers itself in its source, so that it can be stored, and asked for where it is only
// declared.
//   EVENT_CLASS(MilestoneEvent);
#pragma once
#include "engine/core/Container.h"
#include "shared/events/Event.h"

namespace game::events {

struct EventClass {
    const char* name;  // It is stored in the cache of events.
    TypeKey key;
    const std::type_info* type;
    Ref<Event> (*make)();
    AnyRef (*cast)(const Ref<Event>&);  // The result points to this class. It is null for an event of another class.

    template <class T> static bool Register(const char* name) {
        return Add({name, &KeyName<T>, &typeid(T), []() -> Ref<Event> { return New<T>(); },
                    [](const Ref<Event>& event) -> AnyRef { return event.template As<T>(); }});
    }

    // Lets code that must not know the class ask for its interface.
    template <class Interface, class T> static bool RegisterInterface(const char* name) {
        return Add({name, &KeyName<Interface>, &typeid(Interface), []() -> Ref<Event> { return New<T>(); },
                    [](const Ref<Event>& event) -> AnyRef { return event.template As<Interface>(); }});
    }

    static AnyRef Cast(TypeKey key, const Ref<Event>& event);  // A class that is not registered matches no event.

    // The member "$type" names each event's class. Reading throws if a class is unknown or a member does not fit.
    static std::string WriteWithTypeHints(const std::vector<Ref<Event>>& events);
    static std::vector<Ref<Event>> ReadWithTypeHints(std::string_view text);

private:
    static bool Add(EventClass added);
};

}  // namespace game::events

#define EVENT_CLASS(Class) \
    [[maybe_unused]] static const bool s_eventClass##Class = ::game::events::EventClass::Register<Class>(#Class)

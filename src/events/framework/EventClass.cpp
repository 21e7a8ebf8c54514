#include "events/framework/EventClass.h"

namespace game::events {

static std::vector<EventClass>& Classes() {
    static std::vector<EventClass> s_classes;
    return s_classes;
}

EVENT_CLASS(Event);

bool EventClass::Add(EventClass added) {
    for (auto& other : Classes())
        if (std::string_view(other.name) == added.name)
            throw Error(std::string("Two classes of events are named ") + added.name + ": " + other.key() + " and " +
                        added.key());
    Classes().push_back(added);
    return true;
}

AnyRef EventClass::Cast(TypeKey key, const Ref<Event>& event) {
    auto found = std::ranges::find(Classes(), key, &EventClass::key);
    return found == Classes().end() ? AnyRef() : found->cast(event);
}

std::string EventClass::WriteWithTypeHints(const std::vector<Ref<Event>>& events) {
    std::string text = "[";  // Each record is written and freed before the next, which is faster than one large tree.
    for (auto& event : events) {
        auto& itself = *event;
        auto found = std::ranges::find_if(Classes(), [&](auto& c) { return *c.type == typeid(itself); });
        if (found == Classes().end()) throw Error(TypeName(typeid(itself)) + " is not registered by EVENT_CLASS.");
        Json record = WriteJson(itself);
        record.Append("$type", found->name);
        if (text.size() > 1) text += ',';
        text += record.Write();
    }
    text += ']';
    return text;
}

std::vector<Ref<Event>> EventClass::ReadWithTypeHints(std::string_view text) {
    std::vector<Ref<Event>> events;
    Json list = Json::Parse(text);
    for (auto& record : list.Items()) {
        auto found = std::ranges::find_if(Classes(), [&](auto& c) { return c.name == record["$type"].AsText(); });
        if (found == Classes().end()) throw JsonError("The class of a stored event is unknown.");
        ReadJson(record, *events.emplace_back(found->make()));
    }
    return events;
}

}  // namespace game::events

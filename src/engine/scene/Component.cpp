#include "engine/scene/Component.h"

#include "engine/scene/Entity.h"
#include "engine/scene/Frame.h"

namespace game {
namespace {
std::map<std::string, ComponentClass*>& Classes() {
    static std::map<std::string, ComponentClass*> all;
    return all;
}
}  // namespace

int detail::NewTypeId() {
    static int s_next = 0;
    return s_next++;
}

bool ComponentClass::Register(ComponentClass& type, const char* name, int order) {
    // Two classes may even have the same full name. The linker then takes one for the other in silence.
    if (auto taken = Classes().find(name); taken != Classes().end())
        throw Error(std::string("Two component classes are named ") + name + ": " + taken->second->Key()() + " and " +
                    type.Key()() + ". Put each into a namespace, and give one another name.");
    type.m_name = name;
    type.m_order = order;
    return Classes().emplace(name, &type).second;
}

ComponentClass* ComponentClass::Find(const std::string& name) {
    auto it = Classes().find(name);
    return it == Classes().end() ? nullptr : it->second;
}

std::vector<std::string> ComponentClass::Names() {
    std::vector<std::string> names;
    for (auto& [name, type] : Classes()) names.push_back(name);
    return names;
}

Ref<Component> ComponentClass::New(Container* services) const {
    Container::Scope scope(services, m_key);
    auto c = m_make();
    SetOwned(c.GetCell());
    c->m_class = this;
    return c;
}

void ComponentClass::Learn(std::size_t id, Component* c, void* (*cast)(Component*)) const {
    if (id >= m_places.size()) m_places.resize(id + 1, UNKNOWN);
    void* p = cast(c);
    m_places[id] = p ? static_cast<int>(static_cast<char*>(p) - reinterpret_cast<char*>(c)) : NONE;
}

void Component::SetEnabled(bool enabled) {
    if (std::exchange(m_enabled, enabled) == enabled || !m_owner || !m_owner->IsActive()) return;
    if (enabled)
        Entity::Enable(*this);
    else
        Entity::Disable(*this);
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (!m_owner || !m_owner->IsActive()) return {};
    return Start(std::move(routine), m_owner->Name() + "/" + m_class->Name());
}

CancelToken Component::DestroyToken() const {
    if (!m_destroyed) m_destroyed.emplace();
    if (GetCell()->state != Cell::Alive) m_destroyed->Cancel();
    return m_destroyed->Token();
}

static Routine SendNextFrame(Action<> send) {
    co_await Frames(1);
    send();
}

void detail::SendLater(Component* sender, Action<> send) { (void)sender->StartRoutine(SendNextFrame(std::move(send))); }

}  // namespace game

#include "engine/core/Container.h"

#include <algorithm>

namespace game {

static std::string Name(TypeKey key) {  // "const char *game::KeyName() [T = game::IShop]"
    std::string s = key();
    auto at = s.find("T = ");
    s = at == s.npos ? s : s.substr(at + 4, s.rfind(']') - at - 4);
    for (std::size_t i; (i = s.find("game::")) != s.npos;) s.erase(i, 6);
    return s;
}

Container::Container(Ref<Container> parent) : m_parent(std::move(parent)) {
    Add(&KeyName<Container>, {nullptr, nullptr, ""});  // This entry means the container itself.
}

Container::~Container() { End(); }

void Container::End() {
    for (auto& p : std::vector(m_providers))
        if (auto dispose = std::exchange(p->dispose, nullptr); dispose && p->made)
            Guarded("Dispose", [&] { dispose(p->made.Raw())->Dispose(); });
    while (!m_singles.empty()) {
        AnyRef last = std::move(m_singles.back());
        m_singles.pop_back();
        MarkDestroyed(last.GetCell());
    }
}

const Container::Binding* Container::Find(TypeKey key, const char* name, Container** where) const {
    TypeKey who = Scope::s_top ? Scope::s_top->m_who : nullptr;
    for (auto* c = this; c; c = c->m_parent.Get()) {
        auto it = c->m_bindings.find(key);
        if (it == c->m_bindings.end()) continue;
        const Binding* last = nullptr;
        for (auto b = it->second.rbegin(); b != it->second.rend(); ++b) {
            if (b->name != name || (b->provider && b->provider->into && b->provider->into != who)) continue;
            if (!last)
                last = &*b;
            else if (where && b->provider && b->provider->order && b->provider->order == last->provider->order &&
                     b->provider->into == last->provider->into)
                throw BindingError(Name(key) + " is bound twice: to " + Name(b->provider->type) + " and to " +
                                   Name(last->provider->type));
        }
        if (!last) continue;
        if (where) *where = const_cast<Container*>(c);
        return last;
    }
    return nullptr;
}

AnyRef Container::Get(TypeKey key, const char* name, bool optional, AnyRef* field) {
    Container* where = nullptr;
    if (auto* b = Find(key, name, &where)) return b->provider ? where->Make(*b, field) : AnyRef(Ref<Container>(where));
    if (optional) return {};
    for (auto* c = this; c && field; c = c->m_parent.Get())
        if (c->m_allowsMissing) return {};
    std::string who;
    for (Scope* s = Scope::s_top; s; s = s->m_outer)
        who += (who.empty() ? ", needed by " : ", made for ") + Name(s->m_who);
    throw BindingError("nothing is bound to " + Name(key) + (*name ? " \"" + std::string(name) + "\"" : "") + who);
}

AnyRef Container::Make(const Binding& binding, AnyRef* field) {
    Ref<Provider> p = binding.provider;  // The binding may move while the object is made.
    auto cast = binding.cast;
    auto as = [cast](const AnyRef& r) { return r.GetCell() ? AnyRef(cast(r.Raw()), r.GetCell()) : AnyRef(); };
    if (p->single && p->made.GetCell()) return as(p->made);
    if (p->building) {
        if (!field) throw BindingError(Name(p->type) + " is needed while it is being made");
        p->waiting.push_back({field, cast});
        return {};
    }
    Scope scope(this, p->type);
    p->building = p->single;

    struct Reset {
        Provider& p;

        ~Reset() {
            p.building = false;
            p.waiting.clear();
        }
    } reset{*p};

    AnyRef made = p->make(*this);
    if (!p->single) return as(made);
    p->made = made;
    if (made.GetCell()) {
        SetOwned(made.GetCell());
        m_singles.push_back(made);
    }
    for (auto& w : p->waiting) *w.field = AnyRef(w.cast(made.Raw()), made.GetCell());
    if (m_started && made && p->initialize) p->initialize(made.Raw())->Initialize();  // It was bound after the start.
    return as(made);
}

std::vector<AnyRef> Container::GetAll(TypeKey key) {
    std::vector<AnyRef> all;
    if (m_parent) all = m_parent->GetAll(key);
    if (auto it = m_bindings.find(key); it != m_bindings.end())
        for (std::size_t i = 0; i < it->second.size(); ++i)
            if (it->second[i].provider) all.push_back(Make(Binding(it->second[i]), nullptr));
    return all;
}

void Container::Fill(AnyRef& field, TypeKey key, const char* name, bool optional) {
    if (Scope::s_top && Scope::s_top->m_container) field = Scope::s_top->m_container->Get(key, name, optional, &field);
}

static void* Itself(void* object) { return object; }

void Container::Start() {
    for (std::size_t i = 0; i < m_providers.size(); ++i)
        if (auto p = m_providers[i]; p->atStart && p->single)
            Guarded(Name(p->type).c_str(), [&] { Make({p, &Itself, ""}, nullptr); });
    auto providers = m_providers;
    m_started = true;
    for (auto& p : providers)
        if (p->initialize && p->made)
            Guarded((Name(p->type) + ".Initialize").c_str(), [&] { p->initialize(p->made.Raw())->Initialize(); });
}

std::vector<Ref<Object>> Container::MakeAll() {
    std::vector<Ref<Object>> all;
    for (auto& p : std::vector(m_providers))
        if (auto made = Make({p, &Itself, ""}, nullptr); made && p->object) all.emplace_back(p->object(made.Raw()));
    return all;
}

void Container::Tick() {
    for (std::size_t i = 0; i < m_ticking.size(); ++i)
        if (auto p = m_ticking[i]; p->tick && p->made) Guarded("Tick", [&] { p->tick(p->made.Raw())->Tick(); });
}

void Container::LateTick() {
    for (std::size_t i = 0; i < m_ticking.size(); ++i)
        if (auto p = m_ticking[i]; p->lateTick && p->made)
            Guarded("LateTick", [&] { p->lateTick(p->made.Raw())->LateTick(); });
}

struct Registered {
    std::string context;
    void (*install)(Container&);
    int order;
};

static std::vector<Registered>& Installers() {
    static std::vector<Registered> all;
    return all;
}

Installer::Installer(const char* context, void (*install)(Container&), int order) {
    auto& all = Installers();
    auto place =
        std::upper_bound(all.begin(), all.end(), order, [](int o, const Registered& r) { return o < r.order; });
    all.insert(place, {context, install, order});
}

void Installer::Run(const std::string& context, Container& container) {
    for (auto& i : Installers()) {
        if (i.context != context) continue;
        container.m_installerOrder = i.order;
        i.install(container);
    }
    container.m_installerOrder.reset();
}

}  // namespace game

/*
 * Keeps lists of handlers and calls them, for typed channels and for plain string names. Add and
 * Remove don't change a published Items but put a new one in its place, so a send walks the list
 * it read while its handlers connect or disconnect others. The tokens handed out undo a connection
 * by HandlerId. A reset empties each channel that was ever listed, and the map of names.
 */
#include "engine/core/Signals.h"

#include <unordered_map>

#include "engine/core/Log.h"
#include "engine/core/Statics.h"

namespace game {

void HandlerList::Add(const DelegateBase& d) {
    if (!d) return;
    auto next = New<Items>();
    if (m_items) {
        next->all.reserve(m_items->all.size() + 1);
        for (auto& handler : m_items->all)
            if (!handler.Dead()) next->all.push_back(handler);  // Destroyed receivers would otherwise pile up.
    }
    next->all.push_back(d);
    m_items = next;
}

// Searches from the back and drops one match: removing A from [A, B, A] leaves [A, B]. Add doesn't
// reject duplicates, so each Add needs its own Remove.
void HandlerList::Remove(const HandlerId& id) {
    if (!m_items) return;
    auto& old = m_items->all;
    for (std::size_t i = old.size(); i-- > 0;) {
        if (!id.Is(old[i])) continue;
        if (old.size() == 1) {
            m_items = nullptr;
            return;
        }
        auto next = New<Items>();
        next->all = old;
        next->all.erase(next->all.begin() + static_cast<std::ptrdiff_t>(i));
        m_items = next;
        return;
    }
}

bool HandlerList::Contains(const HandlerId& id) const {
    if (m_items)
        for (auto& x : m_items->all)
            if (id.Is(x)) return true;
    return false;
}

Token Subscribe(Ref<HandlerList>& list, const DelegateBase& d) {
    if (!list) list = New<HandlerList>();
    list->Add(d);
    // The token shares ownership of the list, so it may be used after the owner has let go of it.
    return Token([list, id = HandlerId(d)] { list->Remove(id); });
}

namespace {
std::vector<detail::Channel*>& Used() {
    static std::vector<detail::Channel*> all;
    return all;
}

std::unordered_map<std::string, HandlerList>& Named() {
    static std::unordered_map<std::string, HandlerList> all;
    return all;
}

// Uses find, so that an unknown name doesn't create an entry. An emptied entry is erased, or
// unused names would pile up.
void RemoveNamed(const std::string& name, const HandlerId& id) {
    auto it = Named().find(name);
    if (it == Named().end()) return;
    it->second.Remove(id);
    if (it->second.Empty()) Named().erase(it);
}
}  // namespace

STATIC_RESET(DisconnectAll) {
    // This also sets known back to false. Otherwise the next Connected would not list the channel
    // again, and later resets would miss it.
    for (auto* channel : Used()) *channel = {};
    Used().clear();
    Named().clear();
}

namespace detail {
// The second list is read only after the data handlers have run, so a handler without data that
// one of them connects is already called in this send.
void SendTo(Channel& c, void* payload) {
    if (auto items = c.data.Read())
        for (auto& d : items->all) static_cast<const DataHandler&>(d)(payload);
    if (auto items = c.noData.Read())
        for (auto& d : items->all) static_cast<const Action<>&>(d)();
}

void SendGuarded(Channel& c, void* payload, const std::type_info& type) {
    // Built before the loops because Guarded gets only a pointer into it.
    auto where = "a handler of " + TypeName(type);
    if (auto items = c.data.Read())
        for (auto& d : items->all) Guarded(where.c_str(), [&] { static_cast<const DataHandler&>(d)(payload); });
    if (auto items = c.noData.Read())
        for (auto& d : items->all) Guarded(where.c_str(), [&] { static_cast<const Action<>&>(d)(); });
}

Token Connected(Channel& c, const DelegateBase& d, bool data) {
    if (!std::exchange(c.known, true)) Used().push_back(&c);
    HandlerList* list = data ? &c.data : &c.noData;
    list->Add(d);
    return Token([list, id = HandlerId(d)] { list->Remove(id); });
}
}  // namespace detail

Token Signals::Connect(const std::string& name, Action<> handler) {
    if (name.empty() || !handler) throw ArgumentError("Signals::Connect needs a name and a handler");
    Named()[name].Add(handler);
    // Captures the name and looks it up again, because the entry may have been erased and made
    // anew since.
    return Token([name, id = HandlerId(handler)] { RemoveNamed(name, id); });
}

void Signals::Disconnect(const std::string& name, const Action<>& handler) { RemoveNamed(name, handler); }

void Signals::Send(const std::string& name) {
    if (name.empty()) throw ArgumentError("Signals::Send needs a name");
    auto it = Named().find(name);
    if (it == Named().end()) return;
    // The iterator isn't used after Read, since a handler may erase the entry.
    if (auto items = it->second.Read())
        for (auto& d : items->all) static_cast<const Action<>&>(d)();
}

}  // namespace game

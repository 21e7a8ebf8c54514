// An AuthoredEvent calls the operations named in content files and the listeners added by code.
//   AuthoredEvent<> m_onClick;     f("onClick", m_onClick);      "onClick": [ "Popup.Close", "#Tabs.TabBar.Show(2)" ]
//   m_onClick.Add(this, &X::F);    m_onClick();
// An operation without an argument of its own gets the event's value: "onChanged": [ "Settings.SetVolume" ].
// "Class.Operation" means the nearest component of that class on the object or its parents; "#Name." names an object of
// the file.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Game.h"

namespace game {

struct AuthoredCall {
    Ref<Component> target;
    std::string operation;
    Json argument;
    void Run(const Json& told = {}) const;
    // Resolves "Popup.Close" or "TabBar.Show(2)" on the nearest such component on the object or its parents. Derived
    // classes count. Throws if there is none.
    static AuthoredCall Find(const Ref<Entity>& at, std::string_view text);
};

namespace detail {
extern const FieldType authoredCallsType;
}

template <class... A>
class AuthoredEvent : public Actions<A...> {  // Clear drops the listeners added by code and keeps the authored calls.
public:
    void operator()(A... a) const {
        for (auto& call : std::vector(m_calls)) {
            if constexpr (sizeof...(A) == 1)
                call.Run(WriteJson(a...));
            else
                call.Run();
        }
        Actions<A...>::operator()(a...);
    }

    const std::vector<AuthoredCall>& Calls() const { return m_calls; }

private:
    friend struct FieldTypeOf<AuthoredEvent>;
    std::vector<AuthoredCall> m_calls;
};

template <class... A> struct FieldTypeOf<AuthoredEvent<A...>> {
    using E = AuthoredEvent<A...>;
    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) { detail::authoredCallsType.read(f, j, &static_cast<E*>(p)->m_calls); },
        [](Fields&, Json&, const void*) {},
        [](void* to, const void* from) { static_cast<E*>(to)->m_calls = static_cast<const E*>(from)->m_calls; },
        [](Fields& f, void* p) { detail::authoredCallsType.remap(f, &static_cast<E*>(p)->m_calls); }};
};

}  // namespace game

// Delegate<R(A...)>: a callable that compares by receiver and function.
//   Action<int> a(this, &Hud::OnMoves);   Action<> b = [this] { Close(); };   Action<> c = &FreeFunction;
// Two made from the same object and member function are equal; a lambda equals only copies of itself.
#pragma once
#include <cstring>
#include <vector>

#include "engine/core/Ref.h"

namespace game {

struct DelegateBase {
    using AnyFunction = void (*)();
    AnyRef target;  // Holds the receiver or the boxed lambda, and keeps a plain object alive.
    AnyFunction thunk = nullptr;
    alignas(8) unsigned char function[16] = {};  // Holds the member function or free function to call.

    explicit operator bool() const { return thunk; }

    bool Equals(const DelegateBase& o) const {
        return thunk == o.thunk && target.SameAs(o.target) && !std::memcmp(function, o.function, sizeof function);
    }

    friend bool operator==(const DelegateBase& a, const DelegateBase& b) { return a.Equals(b); }

    bool Dead() const { return target.GetCell() && target.GetCell()->state != Cell::Alive; }

protected:
    template <class F> void Store(F f) {
        static_assert(sizeof f <= sizeof function);
        std::memcpy(function, &f, sizeof f);
    }

    template <class F> static F Load(const DelegateBase& d) {
        F f;
        std::memcpy(&f, d.function, sizeof f);
        return f;
    }
};

template <class Signature> class Delegate;

template <class R, class... A> class Delegate<R(A...)> : public DelegateBase {
    using Thunk = R (*)(const DelegateBase&, A...);

public:
    Delegate() = default;

    Delegate(std::nullptr_t) {}

    template <class T, class C, class... B> Delegate(T* self, R (C::*f)(B...)) { Member(self, f); }

    template <class T, class C, class... B> Delegate(T* self, R (C::*f)(B...) const) { Member(self, f); }

    template <class T, class F> Delegate(const Ref<T>& self, F f) : Delegate(self.operator->(), f) {}

    Delegate(R (*f)(A...)) {
        if (!f) return;
        Store(f);
        Set([](const DelegateBase& d, A... a) -> R { return Load<R (*)(A...)>(d)(std::forward<A>(a)...); });
    }

    template <class F>
        requires(std::is_class_v<F> && std::is_invocable_r_v<R, F&, A...> && !std::is_base_of_v<DelegateBase, F>)
    Delegate(F f) {
        struct Box {
            F f;
        };

        target = New<Box>(std::move(f));
        Set([](const DelegateBase& d, A... a) -> R {
            return static_cast<Box*>(d.target.Raw())->f(std::forward<A>(a)...);
        });
    }

    // Throws if the delegate is null. Does nothing if the receiver is destroyed.
    R operator()(A... a) const {
        if (!thunk) [[unlikely]]
            ThrowNull(typeid(Delegate), nullptr);
        if constexpr (std::is_void_v<R>) {
            if (Dead()) return;
        } else if (Dead()) {
            ThrowNull(typeid(Delegate), target.GetCell());
        }
        DelegateBase keep(*this);  // The handler may remove or replace this delegate.
        return reinterpret_cast<Thunk>(thunk)(keep, std::forward<A>(a)...);
    }

private:
    void Set(Thunk t) { thunk = reinterpret_cast<AnyFunction>(t); }

    template <class T, class C, class F> void Member(T* self, F C::* f) {
        target = AnyRef(const_cast<std::remove_const_t<C>*>(static_cast<const C*>(self)), CellOf(self));
        Store(f);
        Set(&CallMember<C, F>);  // Equality relies on there being one thunk per function type, whatever T is.
    }

    template <class C, class F> static R CallMember(const DelegateBase& d, A... a) {
        return (static_cast<C*>(d.target.Raw())->*Load<F C::*>(d))(std::forward<A>(a)...);
    }
};
template <class... A> using Action = Delegate<void(A...)>;
template <class R, class... A> using Func = Delegate<R(A...)>;  // The result type comes first.

// A HandlerId is enough to find an equal handler, and does not keep the receiver alive.
struct HandlerId {
    AnyWeak target;
    DelegateBase::AnyFunction thunk;
    unsigned char function[16];

    HandlerId(const DelegateBase& d) : target(d.target), thunk(d.thunk) {
        std::memcpy(function, d.function, sizeof function);
    }

    bool Is(const DelegateBase& d) const {
        return thunk == d.thunk && target.GetCell() == d.target.GetCell() &&
               !std::memcmp(function, d.function, sizeof function);
    }
};

// Every change makes a new array, so a call that is running never sees the list change.
class HandlerList {
public:
    struct Items {
        std::vector<DelegateBase> all;
    };

    void Add(const DelegateBase&);
    void Remove(const HandlerId&);  // Removes the last equal handler.
    bool Contains(const HandlerId&) const;

    void Clear() { m_items = nullptr; }

    Ref<Items> Read() const { return m_items; }

    bool Empty() const { return !m_items; }

private:
    Ref<Items> m_items;
};

// Undoes a subscription at most once; dropping it undoes nothing.
class Token {
public:
    Token() = default;

    Token(Action<> undo) : m_undo(std::move(undo)) {}

    void Dispose() {
        if (auto undo = std::exchange(m_undo, {})) undo();
    }

private:
    Action<> m_undo;
};

Token Subscribe(Ref<HandlerList>& list, const DelegateBase& handler);

// Actions<int> onChanged;  onChanged.Add(this, &X::F);  onChanged.Remove(this, &X::F);  onChanged(5);
template <class... A> class Actions {
public:
    template <class... F> Token Add(F... f) { return Subscribe(m_list, Action<A...>(std::move(f)...)); }

    template <class... F> void Remove(F... f) {
        if (m_list) m_list->Remove(Action<A...>(std::move(f)...));
    }

    void Clear() {
        if (m_list) m_list->Clear();
    }

    bool Empty() const { return !m_list || m_list->Empty(); }

    void operator()(A... a) const {
        Each([&](const Action<A...>& handler) { handler(a...); });
    }

    // Lets the caller invoke each handler itself, for example to guard it against failures.
    template <class F> void Each(F call) const {
        if (!m_list) return;
        if (auto items = m_list->Read())
            for (auto& d : items->all) call(static_cast<const Action<A...>&>(d));
    }

private:
    Ref<HandlerList> m_list;  // It is shared with the tokens, which may outlive the event.
};

}  // namespace game

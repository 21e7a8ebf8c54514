// The typed signal bus connects features that do not know each other.
//   Signals::Connect<MoveCountEvent>(this, &Hud::OnMoveCount);    void OnMoveCount(MoveCountEvent& e)  or  ()
//   Signals::Send(MoveCountEvent{.moves = 3});  Signals::Send<MoveCountEvent>();  Signals::Disconnect<...>(this, ...);
// Handlers with data run before those without, each in connection order, inside the call. A handler that throws
// ends the send, unless the payload type declares `static constexpr bool GUARDED = true;`. Then the failure is logged
// and the other handlers still run.
#pragma once
#include <string>

#include "engine/Forward.h"
#include "engine/core/Delegate.h"

namespace game {

namespace detail {
struct Channel {
    HandlerList data, noData;
    bool known = false;  // True once the channel is listed for the reset between runs.
};
template <class T> inline Channel channel;
void SendTo(Channel&, void* payload);
void SendGuarded(Channel&, void* payload, const std::type_info& type);
Token Connected(Channel&, const DelegateBase&, bool data);
void SendLater(Component* sender, Action<> send);
using DataHandler = Action<void*>;  // A data list stores this type, whatever the payload type is.

// A handler takes T*, T& or const T& (a null payload throws for the last two), or nothing.
template <class T> struct Adapt {
    template <class P> static P Pass(void* p) {
        if constexpr (std::is_pointer_v<P>) {
            return static_cast<P>(p);
        } else {
            if (!p) ThrowNull(typeid(T), nullptr);
            return *static_cast<std::remove_reference_t<P>*>(p);
        }
    }

    struct Handler : DataHandler {
        template <class C, class D, class P> Handler(C* self, void (D::*f)(P)) { Take<P, D>(self, CellOf(self), f); }

        template <class P> Handler(void (*f)(P)) {
            this->Store(f);
            Put([](const DelegateBase& d, void* p) { DelegateBase::Load<void (*)(P)>(d)(Pass<P>(p)); });
        }

        void Put(void (*t)(const DelegateBase&, void*)) { this->thunk = reinterpret_cast<AnyFunction>(t); }

        template <class P, class C, class F> void Take(C* self, Cell* cell, F f) {
            this->target = AnyRef(self, cell);
            this->Store(f);
            Put([](const DelegateBase& d, void* p) {
                (static_cast<C*>(d.target.Raw())->*DelegateBase::Load<F>(d))(Pass<P>(p));
            });
        }
    };
};

template <class F> struct LambdaArgs : LambdaArgs<decltype(&F::operator())> {};

template <class C> struct LambdaArgs<void (C::*)() const> {
    static constexpr bool data = false;
};

template <class C> struct LambdaArgs<void (C::*)()> {
    static constexpr bool data = false;
};

template <class C, class P> struct LambdaArgs<void (C::*)(P) const> {
    static constexpr bool data = true;
    using Arg = P;
};

template <class C, class P> struct LambdaArgs<void (C::*)(P)> {
    static constexpr bool data = true;
    using Arg = P;
};
}  // namespace detail

class Signals {
    template <class T> static detail::Channel& Ch() { return detail::channel<T>; }
    template <class T> static constexpr bool IsPayload = std::is_class_v<T> && !std::is_convertible_v<T, std::string>;
    template <class T> using Data = typename detail::Adapt<T>::Handler;

    template <class T> static void Dispatch(T* payload) {
        if constexpr (requires { requires T::GUARDED; })
            detail::SendGuarded(Ch<T>(), payload, typeid(T));
        else
            detail::SendTo(Ch<T>(), payload);
    }

public:
    template <class T, class C, class D> static Token Connect(C* self, void (D::*f)()) {
        return detail::Connected(Ch<T>(), Action<>(self, f), false);
    }

    template <class T, class C, class D, class P> static Token Connect(C* self, void (D::*f)(P)) {
        return detail::Connected(Ch<T>(), Data<T>(self, f), true);
    }

    template <class T, class F> static Token Connect(F f) {
        if constexpr (!detail::LambdaArgs<F>::data) {
            return detail::Connected(Ch<T>(), Action<>(std::move(f)), false);
        } else {
            using P = typename detail::LambdaArgs<F>::Arg;
            return detail::Connected(Ch<T>(), detail::DataHandler([f = std::move(f)](void* p) mutable {
                                         f(detail::Adapt<T>::template Pass<P>(p));
                                     }),
                                     true);
        }
    }

    template <class T, class C, class D> static void Disconnect(C* self, void (D::*f)()) {
        Ch<T>().noData.Remove(Action<>(self, f));
    }

    template <class T, class C, class D, class P> static void Disconnect(C* self, void (D::*f)(P)) {
        Ch<T>().data.Remove(Data<T>(self, f));
    }

    template <class T, class C, class D> static bool CheckConnected(C* self, void (D::*f)()) {
        return Ch<T>().noData.Contains(Action<>(self, f));
    }

    template <class T, class C, class D, class P> static bool CheckConnected(C* self, void (D::*f)(P)) {
        return Ch<T>().data.Contains(Data<T>(self, f));
    }

    template <class T>
        requires IsPayload<T>
    static void Send(T& payload) {
        Dispatch(const_cast<std::remove_const_t<T>*>(&payload));
    }

    template <class T>
        requires(!std::is_reference_v<T> && IsPayload<T>)
    static void Send(T&& payload) {
        Dispatch(&payload);
    }

    template <class T> static void Send() { Dispatch<T>(nullptr); }

    // Sends one frame later, unless the sender is gone by then.
    template <class T> static void SendOnNextUpdate(Component* sender, T payload) {
        detail::SendLater(sender, [p = New<T>(std::move(payload))] { Signals::Send(*p); });
    }

    static Token Connect(const std::string& name, Action<> handler);
    static void Disconnect(const std::string& name, const Action<>& handler);
    static void Send(const std::string& name);
};

}  // namespace game

// RadioChannel<T>: the signal bus of the sound side. Game code says what happened; a radio session decides what plays.
//   RadioChannel<JourneyRadioSession::OnNodeAppear>::Send({.Index = 2, .Max = 5});
//   RadioChannel<JourneyRadioSession::OnBirdsMove>::Send();
// Handlers run inside the call, in the order in which they were connected. A send catches nothing.
#pragma once
#include "engine/core/Delegate.h"

namespace game::audio {

// Knows every channel that has been used, so that all of them can be emptied at once.
class RadioBus {
public:
    static void Register(void (*clear)());
    static void Clear();
};

// What a handler receives: a plain signal by value, a packet or another asset by reference.
template <class T> using RadioSignal = std::conditional_t<std::is_base_of_v<Object, T>, Ref<T>, T>;
template <class T> using RadioHandler = Action<const RadioSignal<T>&>;

template <class T> class RadioChannel {
public:
    static void Send(const RadioSignal<T>& signal = {}) { s_handlers(signal); }

    // Disposing the token disconnects the handler.
    static Token Connect(RadioHandler<T> handler) {
        [[maybe_unused]] static const bool s_registered = (RadioBus::Register(&Clear), true);
        return s_handlers.Add(std::move(handler));
    }

    // Removes one registration of the handler.
    static void Disconnect(RadioHandler<T> handler) { s_handlers.Remove(std::move(handler)); }

private:
    static void Clear() { s_handlers = {}; }

    static inline Actions<const RadioSignal<T>&> s_handlers;
};

}  // namespace game::audio

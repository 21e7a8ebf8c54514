// Bindable: connects handlers to radio channels and releases all of them with one call.
//   Bind<OnGateOpen>(this, &Session::HandleGateOpen);      The handler takes the signal or nothing.
//   Bind<OnToken>(Mod()->Events.Token);                    Each signal posts this audio event.
#pragma once
#include "audio/radio/RadioPacket.h"

namespace game::audio {

class Bindable {
public:
    const std::vector<Token>& Listeners() const { return m_listeners; }

    template <class T> void Bind(RadioHandler<T> handler) {
        m_listeners.push_back(RadioChannel<T>::Connect(std::move(handler)));
    }

    template <class T, class C, class D> void Bind(C* self, void (D::*handler)(const RadioSignal<T>&)) {
        Bind<T>(RadioHandler<T>(self, handler));
    }

    template <class T, class C, class D> void Bind(C* self, void (D::*handler)()) {
        BindIgnoringSignal<T>(Action<>(self, handler));
    }

    template <class T> void Bind(const std::string& eventName) {
        if (auto post = MakePoster(eventName)) BindIgnoringSignal<T>(post);
    }

    template <class T> void Bind(const Ref<RadioChannelAsset<T>>& asset, RadioHandler<T> handler) {
        m_listeners.push_back(RadioChannelAssetExtensions::Connect<T>(asset, std::move(handler)));
    }

    // Each signal sends the packet, when it is set.
    template <class T> void BindPacket(const Ref<IRadioPacket>& packet) {
        BindIgnoringSignal<T>([packet] { Packet::Send(packet); });
    }

    void Unbind();

private:
    template <class T> void BindIgnoringSignal(Action<> action) {
        Bind<T>(RadioHandler<T>([action](const RadioSignal<T>&) { action(); }));
    }

    static Action<> MakePoster(const std::string& eventName);  // Warns and gives nothing for an empty name.

    std::vector<Token> m_listeners;
};

}  // namespace game::audio

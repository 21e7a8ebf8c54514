// Packets are signals that designers author as assets. Channel assets are channels that exist once for each file.
//   Packet::Send(m_openPacket);      A packet that is not set is not sent.
#pragma once
#include "audio/radio/RadioChannel.h"
#include "engine/scene/Assets.h"

namespace game::audio {

class IRadioPacket {
public:
    virtual ~IRadioPacket() = default;
    virtual void Send() = 0;
};

// T is the packet's own class. Handlers receive the asset itself.
template <class T> class RadioPacket : public ConfigAsset, public IRadioPacket {
public:
    void Send() override { RadioChannel<T>::Send(Ref<T>(static_cast<T*>(this))); }
};

struct Packet {
    static void Send(const Ref<IRadioPacket>& packet) {
        if (packet) packet->Send();
    }
};

template <class T> class RadioChannelAsset : public ConfigAsset {
public:
    Actions<const RadioSignal<T>&> OnSend;
};

// The operations of a channel asset. Each accepts an asset that is not set or was destroyed.
struct RadioChannelAssetExtensions {
    template <class T> static void Send(const Ref<RadioChannelAsset<T>>& asset, const RadioSignal<T>& data) {
        if (asset) asset->OnSend(data);
    }

    template <class T> static Token Connect(const Ref<RadioChannelAsset<T>>& asset, RadioHandler<T> action) {
        if (asset) return asset->OnSend.Add(std::move(action));
        return Action<>([] { LogWarning("Connect: This callback is empty because the asset is null"); });
    }

    template <class T> static void Disconnect(const Ref<RadioChannelAsset<T>>& asset, RadioHandler<T> action) {
        if (asset) asset->OnSend.Remove(std::move(action));
    }
};

}  // namespace game::audio

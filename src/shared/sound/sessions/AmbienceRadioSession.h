// AmbienceRadioSession: keeps one ambience playing, that of the active world or of the world that the map shows.
#pragma once
#include "audio/radio/RadioSession.h"
#include "foundation/records/enums/AudioEnums.h"

namespace game::audio {
class PostResult;
}

namespace game::sound {

// The audio events of one world's ambience. An empty name means the default ambience.
class WorldRadioPacket : public audio::RadioPacket<WorldRadioPacket> {
public:
    void Describe(Fields& f) override;

    std::string CoreAmbience, MetaAmbience, MapAmbience;
};

class AmbienceRadioModule : public audio::RadioModule {
public:
    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    std::string DefaultAmbience = "event/default_enter_menu";
};

class AmbienceRadioSession : public audio::RadioSession<AmbienceRadioModule> {
public:
    struct OnMapVisualsUpdated {
        Ref<WorldRadioPacket> Packet;
    };

    using RadioSession::RadioSession;

private:
    void Connect() override;
    void Disconnect() override;
    void HandleMapVisualsUpdated(const OnMapVisualsUpdated& signal);
    void HandleMapOpened();
    void HandleMapClosed();
    void HandleWorld(const Ref<WorldRadioPacket>& packet);
    void PlayAmbience();

    // A change of scene is heard with the next world packet, which follows when the scene's skin is chosen.
    void HandleCoreLoaded() { m_context = records::AudioWorldContext::Core; }

    void HandleMetaLoaded() { m_context = records::AudioWorldContext::Meta; }

    Ref<audio::PostResult> m_postResult;
    records::AudioWorldContext m_context = records::AudioWorldContext::Meta;
    Ref<WorldRadioPacket> m_activeWorldData;
};

}  // namespace game::sound

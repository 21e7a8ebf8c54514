/*
 * The ambience follows from two pieces of state, the context and the active world's packet.
 * Handlers change one of them, and PlayAmbience works out the name, while the loading of a scene
 * changes the context without a sound. Every change of sound goes through m_postResult, which
 * Disconnect stops.
 */
#include "shared/sound/sessions/AmbienceRadioSession.h"

#include "audio/radio/PostResultExtensions.h"
#include "engine/core/Game.h"
#include "shared/sound/AudioSignals.h"

namespace game::sound {

using audio::IRadioSession, audio::PostResultExtensions;
using records::AudioWorldContext;

void WorldRadioPacket::Describe(Fields& f) {
    f("CoreAmbience", CoreAmbience)("MetaAmbience", MetaAmbience)("MapAmbience", MapAmbience);
}

void AmbienceRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("DefaultAmbience", DefaultAmbience);
}

Ref<IRadioSession> AmbienceRadioModule::InstantiateSession() {
    return New<AmbienceRadioSession>(Ref<AmbienceRadioModule>(this));
}

void AmbienceRadioSession::Connect() {
    Bind<OnMapVisualsUpdated>(this, &AmbienceRadioSession::HandleMapVisualsUpdated);
    Bind<AudioSignals::OnMapOpened>(this, &AmbienceRadioSession::HandleMapOpened);
    Bind<AudioSignals::OnMapClosed>(this, &AmbienceRadioSession::HandleMapClosed);
    Bind<WorldRadioPacket>(this, &AmbienceRadioSession::HandleWorld);
    Bind<AudioSignals::OnCoreLoaded>(this, &AmbienceRadioSession::HandleCoreLoaded);
    Bind<AudioSignals::OnMetaLoaded>(this, &AmbienceRadioSession::HandleMetaLoaded);
}

// The loop would otherwise play for ever under the ambience of the next session.
void AmbienceRadioSession::Disconnect() { PostResultExtensions::StopAndClear(m_postResult); }

void AmbienceRadioSession::HandleMapVisualsUpdated(const OnMapVisualsUpdated& signal) {
    // The shown world is not stored as the active one, so closing the map brings back the active
    // world's ambience.
    if (signal.Packet) PostResultExtensions::TrySwap(m_postResult, signal.Packet->MapAmbience);
}

void AmbienceRadioSession::HandleMapOpened() {
    // PlayAmbience treats View like Meta, so the map starts with the active world's MetaAmbience
    // until a map packet arrives.
    m_context = AudioWorldContext::View;
    PlayAmbience();
}

void AmbienceRadioSession::HandleMapClosed() {
    // A level may load while the map is open. The context is then already Core and has to stay so,
    // or the level would get the MetaAmbience.
    if (m_context == AudioWorldContext::View) m_context = AudioWorldContext::Meta;
    PlayAmbience();
}

void AmbienceRadioSession::HandleWorld(const Ref<WorldRadioPacket>& packet) {
    m_activeWorldData = packet;
    PlayAmbience();
}

void AmbienceRadioSession::PlayAmbience() {
    std::string name;
    if (auto& world = m_activeWorldData)
        name = m_context == AudioWorldContext::Core ? world->CoreAmbience : world->MetaAmbience;
    // The name is still empty when there is no active world or its packet leaves the field blank,
    // and both cases fall back to the module's default.
    PostResultExtensions::TrySwap(m_postResult, name.empty() ? Mod()->DefaultAmbience : name);
}

CONFIG_ASSET(WorldRadioPacket);
CONFIG_ASSET(AmbienceRadioModule);

}  // namespace game::sound

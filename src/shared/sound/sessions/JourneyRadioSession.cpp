/*
 * Simple map sounds are bound straight to event names, and handlers cover the cases that need
 * more. The two story scenes share StartCutscene, which sends a snapshot packet and keeps the
 * playback in m_cutscenePostResult until HandleCutsceneEnd or Disconnect stops it. Nodes get a
 * pitch that depends on their place in the row.
 */
#include "shared/sound/sessions/JourneyRadioSession.h"

#include "audio/Core.h"
#include "audio/radio/PostResultExtensions.h"
#include "audio/radio/SnapshotRadioPacket.h"
#include "engine/core/Game.h"

namespace game::sound {

using audio::Core, audio::FloatParameter, audio::IRadioSession, audio::Packet, audio::PostResultExtensions;

void JourneyRadioModule::Strings::Describe(Fields& f) {
    f("CutsceneVortex", CutsceneVortex)("CutsceneCloud", CutsceneCloud)("VortexHighlight", VortexHighlight);
    f("VortexClose", VortexClose)("VortexOpen", VortexOpen)("NodeAppear", NodeAppear)("BirdsMove", BirdsMove);
}

void JourneyRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("NodePitchStep", NodePitchStep)("CutscenePacket", CutscenePacket);
    f("DefaultPacket", DefaultPacket)("Events", Events);
}

Ref<IRadioSession> JourneyRadioModule::InstantiateSession() {
    return New<JourneyRadioSession>(Ref<JourneyRadioModule>(this));
}

void JourneyRadioSession::Connect() {
    auto& events = Mod()->Events;
    Bind<OnCutsceneVortex>(this, &JourneyRadioSession::HandleCutsceneVortex);
    Bind<OnCutsceneCloud>(this, &JourneyRadioSession::HandleCutsceneCloud);
    Bind<OnCutsceneEnd>(this, &JourneyRadioSession::HandleCutsceneEnd);
    Bind<OnNodeAppear>(this, &JourneyRadioSession::HandleNodeAppear);
    Bind<OnVortexHighlight>(events.VortexHighlight);
    Bind<OnVortexOpen>(events.VortexOpen);
    Bind<OnVortexClose>(events.VortexClose);
    Bind<OnBirdsAppear>(this, &JourneyRadioSession::HandleBirdsAppear);
    Bind<OnBirdsMove>(events.BirdsMove);
}

void JourneyRadioSession::Disconnect() { PostResultExtensions::StopAndClear(m_cutscenePostResult); }

void JourneyRadioSession::HandleCutsceneVortex() { StartCutscene(Mod()->Events.CutsceneVortex); }

void JourneyRadioSession::HandleCutsceneCloud() { StartCutscene(Mod()->Events.CutsceneCloud); }

// Only one scene sounds at a time. A vortex scene that starts during a cloud scene first stops the
// cloud's playback, whose handle would otherwise be lost.
void JourneyRadioSession::StartCutscene(const std::string& eventName) {
    Packet::Send(Mod()->CutscenePacket);
    PostResultExtensions::StopAndClear(m_cutscenePostResult);
    m_cutscenePostResult = Core::PostEvent(eventName);
}

void JourneyRadioSession::HandleCutsceneEnd() {
    // This one packet ends both kinds of scene, so neither needs an end signal of its own.
    Packet::Send(Mod()->DefaultPacket);
    PostResultExtensions::StopAndClear(m_cutscenePostResult);
}

void JourneyRadioSession::HandleNodeAppear(const OnNodeAppear& signal) {
    // The last node gets no raise and the earlier ones get more. With a step of 0.1 and Max 5,
    // Index 0 is raised by 0.4, Index 3 by 0.1 and Index 4 by 0.
    float raise = Mod()->NodePitchStep * static_cast<float>(signal.Max - signal.Index - 1);
    // Only the instances launched by this post are changed, so nodes that are still sounding keep
    // their pitch. The raise is added to the pitch an instance already has, which keeps any
    // variation set elsewhere.
    for (auto& instance : Core::PostEvent(Mod()->Events.NodeAppear)->GetLaunchedPlaybackInstances())
        instance->SetPitch(instance->GetCombinedValue(FloatParameter::Pitch) + raise);
}

// The birds' appearance has no event of its own: it posts the same one as OnBirdsMove, but with a
// delay.
void JourneyRadioSession::HandleBirdsAppear() { Core::PostEvent(Mod()->Events.BirdsMove, nullptr, /*delay=*/0.3f); }

CONFIG_ASSET(JourneyRadioModule);

}  // namespace game::sound

/*
 * A start signal stops the regular music, sends the start snapshot, sets up the video's own sound
 * and posts the cutscene's music. The end signal restarts the regular music, sends the end
 * snapshot and stops the cutscene's music. Both handlers share m_musicPostResult.
 */
#include "shared/sound/sessions/CutsceneRadioSession.h"

#include "audio/Core.h"
#include "audio/radio/PostResultExtensions.h"
#include "audio/radio/SnapshotRadioPacket.h"
#include "engine/core/Game.h"
#include "shared/sound/sessions/MusicRadioSession.h"

namespace game::sound {

using audio::Core, audio::IRadioSession, audio::Packet, audio::PostResultExtensions, audio::RadioChannel;

void CutsceneRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("CutsceneStartSnapshot", CutsceneStartSnapshot)("CutsceneEndSnapshot", CutsceneEndSnapshot);
}

Ref<IRadioSession> CutsceneRadioModule::InstantiateSession() {
    return New<CutsceneRadioSession>(Ref<CutsceneRadioModule>(this));
}

void CutsceneRadioSession::Connect() {
    Bind<OnCutsceneStarted>(this, &CutsceneRadioSession::HandleCutsceneStarted);
    Bind<OnCutsceneEnded>(this, &CutsceneRadioSession::HandleCutsceneEnded);
}

void CutsceneRadioSession::Disconnect() { PostResultExtensions::StopAndClear(m_musicPostResult); }

void CutsceneRadioSession::HandleCutsceneStarted(const OnCutsceneStarted& signal) {
    constexpr float VIDEO_VOLUME = 0.8f;
    // This check comes before any change, so a start without a player leaves the regular music
    // running.
    if (!signal.VideoPlayer) return LogError("HandleCutsceneStarted: VideoPlayer was null");
    RadioChannel<MusicRadioSession::OnStop>::Send();
    Packet::Send(Mod()->CutsceneStartSnapshot);
    // The music switch is copied to the video once, at the start. This session does not pass on a
    // change made during the video.
    signal.VideoPlayer->SetDirectAudioMute(/*track=*/0, Core::IsMusicMuted());
    signal.VideoPlayer->SetDirectAudioVolume(/*track=*/0, VIDEO_VOLUME);
    // If a second cutscene starts before the first has ended, the old music must stop before its
    // handle is overwritten.
    PostResultExtensions::StopAndClear(m_musicPostResult);
    m_musicPostResult = Core::PostEvent(signal.MusicEvent);
}

void CutsceneRadioSession::HandleCutsceneEnded() {
    RadioChannel<MusicRadioSession::OnPlay>::Send();
    Packet::Send(Mod()->CutsceneEndSnapshot);
    PostResultExtensions::StopAndClear(m_musicPostResult);
}

CONFIG_ASSET(CutsceneRadioModule);

}  // namespace game::sound

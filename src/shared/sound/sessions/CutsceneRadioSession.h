// CutsceneRadioSession: replaces the music with that of a story video while it plays.
#pragma once
#include "audio/radio/RadioSession.h"
#include "shared/contracts/IVideoAudio.h"

namespace game::audio {
class PostResult;
class SnapshotRadioPacket;
}  // namespace game::audio

namespace game::sound {

class CutsceneRadioModule : public audio::RadioModule {
public:
    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    // This is sent at the start, after the regular music is told to stop.
    Ref<audio::SnapshotRadioPacket> CutsceneStartSnapshot;
    // This is sent at the end, after the regular music is told to play.
    Ref<audio::SnapshotRadioPacket> CutsceneEndSnapshot;
};

class CutsceneRadioSession : public audio::RadioSession<CutsceneRadioModule> {
public:
    struct OnCutsceneStarted {
        std::string MusicEvent;
        // A start signal needs this: with a null player it is logged and ignored, MusicEvent
        // included.
        Ref<contracts::IVideoAudio> VideoPlayer;
    };

    struct OnCutsceneEnded {};

    using RadioSession::RadioSession;

private:
    void Connect() override;
    void Disconnect() override;
    void HandleCutsceneStarted(const OnCutsceneStarted& signal);
    void HandleCutsceneEnded();

    // The playback of MusicEvent, held until the end signal, another start or a disconnect.
    Ref<audio::PostResult> m_musicPostResult;
};

}  // namespace game::sound

// VideoAdRadioSession: silences the game while a video advertisement plays.
#pragma once
#include "audio/radio/RadioSession.h"

namespace game::audio {
class SnapshotRadioPacket;
}

namespace game::sound {

class VideoAdRadioModule : public audio::RadioModule {
public:
    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    Ref<audio::SnapshotRadioPacket> AdStartSnapshot;
    Ref<audio::SnapshotRadioPacket> AdEndSnapshot;
};

class VideoAdRadioSession : public audio::RadioSession<VideoAdRadioModule> {
public:
    struct OnVideoAdStarted {};

    struct OnVideoAdEnded {};

    using RadioSession::RadioSession;

private:
    void Connect() override;
};

}  // namespace game::sound

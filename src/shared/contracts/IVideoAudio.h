// The sound tracks of a video player, which play beside the game's mixer.
#pragma once

namespace game::contracts {

class IVideoAudio {
public:
    virtual ~IVideoAudio() = default;
    virtual void SetDirectAudioMute(int track, bool muted) = 0;
    virtual void SetDirectAudioVolume(int track, float volume) = 0;  // From 0 to 1.
};

}  // namespace game::contracts

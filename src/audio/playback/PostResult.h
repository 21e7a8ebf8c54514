// PostResult: what one post of an audio event has started. Keep it to stop or adjust the sound later.
#pragma once
#include "audio/playback/PlaybackInstance.h"

namespace game::audio {

class PostResult {
public:
    PostResult() = default;

    explicit PostResult(Ref<PlaybackInstance> instance) : m_launched{std::move(instance)} {}

    bool HasPlayback() const;

    bool HasEnded() const { return !HasPlayback(); }

    void StopAllPlayback();
    void SetPitch(float pitch);
    void SetVolume(float volume);

    std::vector<Ref<PlaybackInstance>> GetLaunchedPlaybackInstances() const { return m_launched; }

    Ref<PlaybackInstance> GetFirstLaunchedPlaybackInstance() const;  // Null when nothing was launched.

private:
    std::vector<Ref<PlaybackInstance>> m_launched;
};

}  // namespace game::audio

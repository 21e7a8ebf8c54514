#include "audio/playback/PostResult.h"

namespace game::audio {

bool PostResult::HasPlayback() const {
    return std::ranges::any_of(m_launched, [](auto& instance) { return instance->HasPlayback(); });
}

void PostResult::StopAllPlayback() {
    for (auto& instance : m_launched) instance->Stop();
}

void PostResult::SetPitch(float pitch) {
    for (auto& instance : m_launched) instance->SetPitch(pitch);
}

void PostResult::SetVolume(float volume) {
    for (auto& instance : m_launched) instance->SetVolume(volume);
}

Ref<PlaybackInstance> PostResult::GetFirstLaunchedPlaybackInstance() const {
    return m_launched.empty() ? nullptr : m_launched.front();
}

}  // namespace game::audio

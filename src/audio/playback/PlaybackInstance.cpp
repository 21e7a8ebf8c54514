#include "audio/playback/PlaybackInstance.h"

#include "audio/nodes/AudioNode.h"

namespace game::audio {

PlaybackInstance::PlaybackInstance(std::string audioEventName, SoundHandle sound)
    : m_audioEventName(std::move(audioEventName)), m_sound(sound), m_instanceNode(New<AudioNode>(sound)) {}

Ref<AudioNode> PlaybackInstance::PlaybackNode() const { return HasPlayback() ? m_instanceNode : nullptr; }

float PlaybackInstance::GetCombinedValue(FloatParameter parameter) const {
    return m_instanceNode->GetCombinedValue(parameter);
}

void PlaybackInstance::Stop(std::optional<float> fade) { fade ? m_sound.Stop(*fade) : m_sound.Stop(); }

void PlaybackInstance::Pause(std::optional<float> fade) {
    for (auto& voice : m_sound.Voices()) voice->Pause(fade.value_or(0));
}

void PlaybackInstance::Resume(std::optional<float> fade) {
    for (auto& voice : m_sound.Voices()) voice->Resume(fade.value_or(0));
}

void PlaybackInstance::SetVolume(float volumeFactor) { m_sound.SetVolume(volumeFactor); }

void PlaybackInstance::SetPitch(float pitchFactor) { m_sound.SetPitch(pitchFactor); }

void PlaybackInstance::SetPan(float pan) {
    for (auto& voice : m_sound.Voices()) voice->SetPan(pan);
}

}  // namespace game::audio

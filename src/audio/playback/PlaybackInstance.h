// PlaybackInstance: one playing clip of a posted event. Every operation is harmless once the clip has ended.
#pragma once
#include "audio/parameters/ParameterKind.h"
#include "engine/core/Game.h"
#include "engine/sound/Audio.h"

namespace game::audio {

class AudioNode;

class PlaybackInstance : public Object {
public:
    PlaybackInstance(std::string audioEventName, SoundHandle sound);

    const std::string& AudioEventName() const { return m_audioEventName; }

    // The playback's own node. Parameters set on it apply to this playback only.
    const Ref<AudioNode>& InstanceNode() const { return m_instanceNode; }

    Ref<AudioNode> PlaybackNode() const;  // The instance node while the playback lasts, otherwise null.

    bool HasPlayback() const { return m_sound.IsPlaying(); }

    float GetCombinedValue(FloatParameter parameter) const;

    // Without an override, these fade for as long as the audio tree says.
    void Stop(std::optional<float> fadeDurationOverride = {});
    void Pause(std::optional<float> fadeDurationOverride = {});
    void Resume(std::optional<float> fadeDurationOverride = {});

    void SetVolume(float volumeFactor);  // Multiplies the volume of the tree.
    void SetPitch(float pitchFactor);    // Replaces the pitch of the tree.
    void SetPan(float pan);              // Replaces the pan of the tree.

    Actions<> OnPlaybackEnded;
    bool HasStopped = false;

private:
    std::string m_audioEventName;
    SoundHandle m_sound;
    Ref<AudioNode> m_instanceNode;
};

}  // namespace game::audio

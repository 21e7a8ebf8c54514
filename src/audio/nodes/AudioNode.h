// AudioNode: a node of the audio tree. For now it only carries the run-time parameters of one playback.
#pragma once
#include "audio/parameters/ParameterKind.h"
#include "engine/sound/Audio.h"

namespace game::audio {

class AudioNode : public Object {
public:
    explicit AudioNode(SoundHandle sound) : m_sound(std::move(sound)) {}

    void SetParameterValueAndEnable(FloatParameter parameter, float value, bool runtimeOnly);
    float GetCombinedValue(FloatParameter parameter) const;

private:
    SoundHandle m_sound;
    std::map<FloatParameter, float> m_values{{FloatParameter::Volume, 1}, {FloatParameter::Pitch, 1}};
};

}  // namespace game::audio

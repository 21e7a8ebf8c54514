#include "audio/nodes/AudioNode.h"

namespace game::audio {

void AudioNode::SetParameterValueAndEnable(FloatParameter parameter, float value, bool) {
    m_values[parameter] = value;
    if (parameter == FloatParameter::Volume) m_sound.SetVolume(value);
    if (parameter == FloatParameter::Pitch) m_sound.SetPitch(value);
}

float AudioNode::GetCombinedValue(FloatParameter parameter) const {
    auto found = m_values.find(parameter);
    return found == m_values.end() ? 0 : found->second;
}

}  // namespace game::audio

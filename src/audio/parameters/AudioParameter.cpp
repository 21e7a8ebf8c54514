/*
 * Both copies start from the kind's defaults; the setters write the run-time copy and, unless told
 * otherwise, the stored one too.
 */
#include "audio/parameters/AudioParameter.h"

namespace game::audio {

// m_defaults is declared first, so it is set before the other members read it.
AudioParameter::AudioParameter(ParameterKind kind)
    : m_defaults(&ParameterDefaults::GetDefaultsFor(kind)),
      m_storedValue(m_defaults->DefaultValue),
      m_runtimeValue(m_defaults->DefaultValue),
      m_storedEnabled(m_defaults->EnabledByDefault),
      m_runtimeEnabled(m_defaults->EnabledByDefault) {}

bool AudioParameter::SetEnabled(bool isEnabled, bool applyToRuntimeOnly) {
    if (!applyToRuntimeOnly) m_storedEnabled = isEnabled;
    // Compares with the old run-time flag; a change to the stored flag alone gives false.
    return std::exchange(m_runtimeEnabled, isEnabled) != isEnabled;
}

bool AudioParameter::SetValue(const ParameterValue& value, bool applyToRuntimeOnly) {
    // Checked before any write, so a rejected value leaves both copies as they were.
    if (value.index() != m_defaults->GetValueType())
        throw ArgumentError("The value has the wrong type for the parameter " + ToString(Kind()) + ".");
    if (!applyToRuntimeOnly) m_storedValue = value;
    if (value == m_runtimeValue) return false;
    m_runtimeValue = value;
    return true;
}

void AudioParameter::DeserializeStoredValue(std::string_view serialData) {
    DeserializeValue(m_storedValue, serialData);
    UpdateAfterDeserialize();
}

void AudioParameter::UpdateAfterDeserialize() {
    m_runtimeValue = m_storedValue;
    m_runtimeEnabled = m_storedEnabled;
}

}  // namespace game::audio

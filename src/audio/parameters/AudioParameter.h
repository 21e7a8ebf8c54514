// AudioParameter: the value and enabled flag of one parameter kind, each with a stored and a run-time copy.
// The run-time copy is the one that is heard. It is reset from the stored copy whenever stored data is read.
#pragma once
#include "audio/parameters/ParameterDefaults.h"

namespace game::audio {

class AudioParameter {
public:
    explicit AudioParameter(ParameterKind kind);

    ParameterKind Kind() const { return m_defaults->Kind; }

    const DefaultValues& Defaults() const { return *m_defaults; }

    const ParameterValue& Value() const { return m_runtimeValue; }

    const ParameterValue& StoredValue() const { return m_storedValue; }

    bool IsEnabled() const { return m_runtimeEnabled; }

    bool IsStoredEnabled() const { return m_storedEnabled; }

    // Both return whether the run-time copy changed. A value of another type than the kind's throws.
    bool SetEnabled(bool isEnabled, bool applyToRuntimeOnly);
    bool SetValue(const ParameterValue& value, bool applyToRuntimeOnly);

    std::string SerializeStoredValue() const { return SerializeValue(m_storedValue); }

    void DeserializeStoredValue(std::string_view serialData);
    void UpdateAfterDeserialize();

private:
    const DefaultValues* m_defaults;
    ParameterValue m_storedValue, m_runtimeValue;
    bool m_storedEnabled, m_runtimeEnabled;
};

}  // namespace game::audio

// Describer: explains to a sound designer what a node's parameter is worth, and where that value comes from.
#pragma once
#include "audio/parameters/AudioParameter.h"
#include "audio/parameters/ControlModes.h"

namespace game::audio {

class AudioNode;

struct Describer {
    // These take a kind of any value type. The value is the node's combined one.
    static std::string GetDescriptionBoxTextFor(const AudioNode& node, const ControlModes& modes, ParameterKind kind,
                                                const ParameterValue& value);
    static std::string GetToolTipFor(const AudioNode& node, const ControlModes& modes, ParameterKind kind,
                                     const ParameterValue& value);
    static std::string GetValueOriginText(const AudioNode& node, const ControlModes& modes, ParameterKind kind,
                                          const ParameterValue& value);
    // With the appendix, pitches and volumes carry their unit.
    static std::string GetDescriptionForValue(const ControlModes& modes, ParameterKind kind,
                                              const ParameterValue& value, bool appendix = true);

    // These are for the kinds whose values are enumerations or records.
    static std::string GetDescriptionBoxTextForEnumParameter(const AudioNode& node, const AudioParameter& parameter);
    static std::string GetValueOriginTextForEnum(const AudioNode& node, const AudioParameter& parameter);
    static std::string GetDescriptionForEnumValue(const ParameterValue& value);

    static float GetModeValueForVolume(float volumeFactor, VolumeControlMode volumeControlMode);
    static float GetModeValueForPitch(float pitchFactor, PitchControlMode pitchControlMode);
    static std::string GetStringForVolume(float volumeFactor, VolumeControlMode volumeControlMode, bool appendix);
    static std::string GetStringForPitch(float pitchFactor, PitchControlMode pitchControlMode, bool appendix);
    static std::string GetModifierOriginDescription(ParameterModifier::Origin origin);
    static std::string GetCombineFunctionActionDescription(const DefaultValues& defaults);
};

}  // namespace game::audio

// ControlModes: the units in which tools show pitch, volume and ranges.
#pragma once
#include "audio/nodes/ParameterModifier.h"

namespace game::audio {

// The order matters: ShortName picks its label by the numeric value.
ENUM(PitchControlMode, Semitones, Cents, SpeedFactor)
ENUM(VolumeControlMode, GainInDecibels, GainFactor)
ENUM(RangeControlMode, SingleValue, MinimumAndMaximum)

class ControlModes {
public:
    // A parameter without an entry counts as SingleValue.
    RangeControlMode GetRangeControlMode(RangeParameter parameter) const;

    // Adds an entry or replaces the one already there.
    void SetRangeControlMode(RangeParameter parameter, RangeControlMode mode) { m_rangeControlModes[parameter] = mode; }

    // The audio:: prefix is needed because these members have the same names as their types.
    audio::PitchControlMode PitchControlMode = audio::PitchControlMode::Cents;
    audio::VolumeControlMode VolumeControlMode = audio::VolumeControlMode::GainInDecibels;
    audio::PitchControlMode PitchRandomizationControlMode = audio::PitchControlMode::Cents;
    audio::VolumeControlMode VolumeRandomizationControlMode = audio::VolumeControlMode::GainInDecibels;

private:
    // Holds just the parameters whose mode was set.
    std::map<RangeParameter, RangeControlMode> m_rangeControlModes;
};

// The label lists behind these must be kept in step with the enums.
std::string ShortName(PitchControlMode mode);
std::string ShortName(VolumeControlMode mode);
std::string ShortName(RangeControlMode mode);
std::string ShortName(ParameterModifier::ModificationType type);

}  // namespace game::audio

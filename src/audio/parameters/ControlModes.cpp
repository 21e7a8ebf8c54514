/*
 * Answers which mode a range is shown in, and turns modes and modifier types into short labels
 * through one shared lookup.
 */
#include "audio/parameters/ControlModes.h"

namespace game::audio {
namespace {

template <class E> std::string Label(E value, std::initializer_list<const char*> labels) {
    auto index = static_cast<std::size_t>(value);
    // A value past the end of the labels falls back to its enum name.
    return index < labels.size() ? labels.begin()[index] : ToString(value);
}

}  // namespace

// Uses find because operator[] would insert an entry and cannot be called on a const map.
RangeControlMode ControlModes::GetRangeControlMode(RangeParameter parameter) const {
    auto found = m_rangeControlModes.find(parameter);
    return found == m_rangeControlModes.end() ? RangeControlMode::SingleValue : found->second;
}

std::string ShortName(PitchControlMode mode) { return Label(mode, {"Semitones", "Cents", "Speed"}); }

std::string ShortName(VolumeControlMode mode) { return Label(mode, {"Decibels", "Factor"}); }

std::string ShortName(RangeControlMode mode) { return Label(mode, {"Value", "Random"}); }

std::string ShortName(ParameterModifier::ModificationType type) { return Label(type, {"Direct", "Curve", "Switch"}); }

}  // namespace game::audio

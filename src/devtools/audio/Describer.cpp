#include "devtools/audio/Describer.h"

#include <cstdio>

#include "audio/Core.h"
#include "audio/nodes/AudioNode.h"
#include "engine/core/Game.h"

namespace game::audio {
namespace {

using Kind = ParameterKind;
using Origin = ParameterModifier::Origin;
using Formatter = std::function<std::string(const ParameterValue&)>;

// Writes at most this many decimals, without zeros at the end.
std::string Decimal(float value, int decimals) {
    char digits[64];
    std::snprintf(digits, sizeof digits, "%.*f", decimals, static_cast<double>(value));
    std::string text = digits;
    if (text.find('.') != text.npos) text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text == "-0" ? "0" : text;
}

std::string Signed(float value, int decimals) { return (value >= 0 ? "+" : "") + Decimal(value, decimals); }

std::string DescribeFloat(const ControlModes& modes, Kind kind, float value, bool appendix) {
    switch (kind) {
        case Kind::Pitch: return Describer::GetStringForPitch(value, modes.PitchControlMode, appendix);
        case Kind::Volume: return Describer::GetStringForVolume(value, modes.VolumeControlMode, appendix);
        default: return Decimal(value, 4);
    }
}

std::string DescribeBound(const ControlModes& modes, Kind kind, float value, bool appendix) {
    switch (kind) {
        case Kind::PitchRandomization:
            return Describer::GetStringForPitch(value, modes.PitchRandomizationControlMode, appendix);
        case Kind::VolumeRandomization:
            return Describer::GetStringForVolume(value, modes.VolumeRandomizationControlMode, appendix);
        default: return Decimal(value, 3);
    }
}

std::string DescribeBool(Kind kind, bool value) {
    switch (kind) {
        case Kind::LoopClip:
        case Kind::LoopBranch: return value ? "Loop" : "Don't loop";
        case Kind::BypassEffects:
        case Kind::BypassListenerEffects:
        case Kind::BypassReverbZones: return value ? "Bypass" : "Don't bypass";
        default: return value ? "True" : "False";
    }
}

// Describes what the node would have without a value of its own.
std::string BaseText(const AudioNode& node, const DefaultValues& defaults, bool standsAlone, const Formatter& format) {
    std::string defaultText = "\nDefault value: " + format(defaults.DefaultValue);
    if (standsAlone) return defaultText;
    if (auto parent = node.Parent()) return "\nInherited value: " + format(parent->GetCombinedValue(defaults.Kind));
    return defaultText + "\nIdentity value: " + format(defaults.IdentityValue);
}

std::string OwnFloatText(const AudioNode& node, const DefaultValues& defaults, const ParameterValue& combined,
                         const Formatter& format) {
    std::string boxText, tooltipText;
    for (auto& modifier : node.ParameterModifiers) {
        if (KindOf(modifier->ParameterToModify()) != defaults.Kind) continue;
        auto origin = modifier->GetOrigin() == Origin::Editor
                          ? "by \"" + modifier->TriggerName() + "\""
                          : Describer::GetModifierOriginDescription(modifier->GetOrigin());
        auto change = origin + " " + Describer::GetCombineFunctionActionDescription(defaults) + ": " +
                      format(modifier->DirectModifier());
        boxText += "\nInstances can be modified " + change;
        tooltipText += "\nModified " + change;
    }
    auto& own = node.GetNodeParameterValue(defaults.Kind, /*getRuntimeValue=*/boxText.empty());
    return "\nValue from this node: " + format(own) + tooltipText + "\nCombined value: " + format(combined) +
           (boxText.empty() ? "" : "\n" + boxText);
}

}  // namespace

std::string Describer::GetDescriptionBoxTextFor(const AudioNode& node, const ControlModes& modes, Kind kind,
                                                const ParameterValue& value) {
    return ParameterDefaults::GetDefaultsFor(kind).Description + GetValueOriginText(node, modes, kind, value);
}

std::string Describer::GetToolTipFor(const AudioNode& node, const ControlModes& modes, Kind kind,
                                     const ParameterValue& value) {
    return ParameterDefaults::GetDefaultsFor(kind).Description + ("\n" + GetValueOriginText(node, modes, kind, value));
}

std::string Describer::GetValueOriginText(const AudioNode& node, const ControlModes& modes, Kind kind,
                                          const ParameterValue& value) {
    auto& defaults = ParameterDefaults::GetDefaultsFor(kind);
    Formatter format = [&](const ParameterValue& v) { return GetDescriptionForValue(modes, kind, v); };
    bool isFloat = std::holds_alternative<float>(value), isBool = std::holds_alternative<bool>(value);
    bool standsAlone = defaults.Combine == CombineFunction::DoNotCombine && !isFloat && !isBool;
    auto text = BaseText(node, defaults, standsAlone, format);
    if (!node.GetParameterEnabled(kind)) return text;
    if (isFloat) return text + OwnFloatText(node, defaults, value, format);
    return text + "\nOverride from this node: " + format(node.GetNodeParameterValue(kind));
}

std::string Describer::GetDescriptionForValue(const ControlModes& modes, Kind kind, const ParameterValue& value,
                                              bool appendix) {
    if (auto* number = std::get_if<float>(&value)) return DescribeFloat(modes, kind, *number, appendix);
    if (auto* flag = std::get_if<bool>(&value)) return DescribeBool(kind, *flag);
    if (auto* count = std::get_if<int>(&value)) return std::to_string(*count);
    if (auto* text = std::get_if<std::string>(&value)) return text->empty() ? "null" : "\"" + *text + "\"";
    auto* range = std::get_if<Range<float>>(&value);
    if (!range) return GetDescriptionForEnumValue(value);
    auto lower = DescribeBound(modes, kind, range->LowerBound, appendix);
    if (range->UpperBound <= range->LowerBound) return lower;
    return lower + " ... " + DescribeBound(modes, kind, range->UpperBound, appendix);
}

std::string Describer::GetDescriptionBoxTextForEnumParameter(const AudioNode& node, const AudioParameter& parameter) {
    return parameter.Defaults().Description + GetValueOriginTextForEnum(node, parameter);
}

std::string Describer::GetValueOriginTextForEnum(const AudioNode& node, const AudioParameter& parameter) {
    auto& defaults = parameter.Defaults();
    auto text =
        BaseText(node, defaults, defaults.Combine == CombineFunction::DoNotCombine, &GetDescriptionForEnumValue);
    if (parameter.IsEnabled()) text += "\nOverride from this node: " + GetDescriptionForEnumValue(parameter.Value());
    return text;
}

std::string Describer::GetDescriptionForEnumValue(const ParameterValue& value) {
    auto* group = std::get_if<AudioMixerGroup>(&value);
    return group && !*group ? "" : DisplayString(value);
}

float Describer::GetModeValueForVolume(float volumeFactor, VolumeControlMode volumeControlMode) {
    if (volumeControlMode == VolumeControlMode::GainFactor) return volumeFactor;
    if (volumeControlMode == VolumeControlMode::GainInDecibels) return Core::GetVolumeChangeInDB(volumeFactor);
    throw ArgumentError("volumeControlMode: Unsupported VolumeControlMode.");
}

float Describer::GetModeValueForPitch(float pitchFactor, PitchControlMode pitchControlMode) {
    // nearbyint sends a half to the even neighbour.
    switch (pitchControlMode) {
        case PitchControlMode::Cents: return std::nearbyint(Core::GetDeltaCentsForPitchFactor(pitchFactor));
        case PitchControlMode::Semitones:
            return std::nearbyint(Core::GetDeltaCentsForPitchFactor(pitchFactor) / 10) / 10;
        default: return pitchFactor;
    }
}

std::string Describer::GetStringForVolume(float volumeFactor, VolumeControlMode volumeControlMode, bool appendix) {
    float value = GetModeValueForVolume(volumeFactor, volumeControlMode);
    if (volumeControlMode == VolumeControlMode::GainFactor) return "* " + Decimal(value, 4);
    return (volumeFactor <= 0 ? "-inf" : Signed(value, 0)) + (appendix ? " dB" : "");
}

std::string Describer::GetStringForPitch(float pitchFactor, PitchControlMode pitchControlMode, bool appendix) {
    float value = GetModeValueForPitch(pitchFactor, pitchControlMode);
    switch (pitchControlMode) {
        case PitchControlMode::Semitones: return Signed(value, 2) + (appendix ? " semitones" : "");
        case PitchControlMode::Cents: return Signed(value, 0) + (appendix ? " cents" : "");
        default: return "*" + Decimal(value, 4);
    }
}

std::string Describer::GetModifierOriginDescription(Origin origin) {
    switch (origin) {
        case Origin::NodeMixerUserMute: return "to mute this branch";
        case Origin::NodeMixerSoloMute: return "to solo another branch";
        case Origin::NodeMixerSoloedNode: return "to solo this branch";
        case Origin::NodeMixerMixLevel: return "for mixing";
        default: return "due to " + ToString(origin);
    }
}

std::string Describer::GetCombineFunctionActionDescription(const DefaultValues& defaults) {
    if (defaults.Kind == Kind::Volume) return "change";
    if (defaults.Kind == Kind::Pitch) return "pitch shift";
    switch (defaults.Combine) {
        case CombineFunction::Multiply: return "multiplication by";
        case CombineFunction::Add: return "adding";
        case CombineFunction::ChildOverrides: return "overriding with";
        default: return "modification with";
    }
}

}  // namespace game::audio

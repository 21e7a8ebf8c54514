// The kinds of parameters that an audio node can set, and typed views of them. The numbers are part of stored content.
#pragma once
#include <cstddef>
#include <string>

#include "engine/core/Enum.h"

namespace game::audio {

// A declaration is enough here, because the view of RangeParameter only names Range<float>. Code
// that creates or reads a range needs Range.h.
template <class T> struct Range;

// A name's position is its number, from Volume at 0 to AudioMixerGroupPathAndGuid at 84. Add a new
// kind at the end and let PARAMETER_KIND_COUNT name it. A kind inserted or removed further up
// shifts the ones after it, which changes the meaning of stored numbers and breaks the match with
// the explicit numbers in the views below, such as EchoDecayRatio = 47.
ENUM(ParameterKind, Volume, Pitch, PanStereo, Probability, ReverbZoneMix, DopplerLevel, MinDistance, MaxDistance,
     SpatialBlend, Spread, FadeIn, FadeOut, BeatsPerMinute, LowPassCutoff, LowPassResonanceQ, HighPassCutoff,
     HighPassResonanceQ, RandomWeight, Delay, LeafNodeCooldown, VolumeRandomization, PitchRandomization,
     PanRandomization, NodeActionCooldown, LoopClip, BypassEffects, BypassListenerEffects, BypassReverbZones,
     Spatialize, LowPassFilter, HighPassFilter, Indestructible, LoopBranch, SmoothFading, Priority, MaxActionInstances,
     MaxBranchInstances, NodeName, SoundBankName, AudioClipPresetPath, RolloffMode, CustomReverbZoneMix,
     CustomSpatialBlend, CustomSpread, OutputAudioMixerGroup, DefaultLimitMode, EchoFilter, EchoDecayRatio, EchoDelay,
     EchoDryMix, EchoWetMix, DistortionFilter, DistortionLevel, ReverbFilter, ReverbDryLevel, ReverbRoom, ReverbRoomHF,
     ReverbRoomLF, ReverbDecayTime, ReverbDecayHFRatio, ReverbReflectionsLevel, ReverbReflectionsDelay, ReverbLevel,
     ReverbDelay, ReverbHFReference, ReverbLFReference, ReverbDiffusion, ReverbDensity, ChorusFilter, ChorusDryMix,
     ChorusWetMix1, ChorusWetMix2, ChorusWetMix3, ChorusDelay, ChorusRate, ChorusDepth, BranchCooldown,
     MaxCountOfDiscardedInstancesFading, FadeOutForDiscardedInstances, PreloadableSoundBanks, AudioGroup,
     MaxActionInstancesPerSceneObject, StereoDelayPanning, ControlType, AudioMixerGroupPathAndGuid)

constexpr std::size_t PARAMETER_KIND_COUNT = static_cast<std::size_t>(ParameterKind::AudioMixerGroupPathAndGuid) + 1;

// Each view lists the kinds of one value type, under the same names and numbers.
ENUM(FloatParameter, Volume, Pitch, PanStereo, Probability, ReverbZoneMix, DopplerLevel, MinDistance, MaxDistance,
     SpatialBlend, Spread, FadeIn, FadeOut, BeatsPerMinute, LowPassCutoff, LowPassResonanceQ, HighPassCutoff,
     HighPassResonanceQ, RandomWeight, EchoDecayRatio = 47, EchoDelay, EchoDryMix, EchoWetMix, DistortionLevel = 52,
     ReverbDryLevel = 54, ReverbRoom, ReverbRoomHF, ReverbRoomLF, ReverbDecayTime, ReverbDecayHFRatio,
     ReverbReflectionsLevel, ReverbReflectionsDelay, ReverbLevel, ReverbDelay, ReverbHFReference, ReverbLFReference,
     ReverbDiffusion, ReverbDensity, ChorusDryMix = 69, ChorusWetMix1, ChorusWetMix2, ChorusWetMix3, ChorusDelay,
     ChorusRate, ChorusDepth, FadeOutForDiscardedInstances = 78, StereoDelayPanning = 82)

ENUM(RangeParameter, Delay = 18, LeafNodeCooldown, VolumeRandomization, PitchRandomization, PanRandomization,
     NodeActionCooldown, BranchCooldown = 76)

ENUM(BoolParameter, LoopClip = 24, BypassEffects, BypassListenerEffects, BypassReverbZones, Spatialize, LowPassFilter,
     HighPassFilter, Indestructible, LoopBranch, SmoothFading, EchoFilter = 46, DistortionFilter = 51,
     ReverbFilter = 53, ChorusFilter = 68, PreloadableSoundBanks = 79)

ENUM(IntParameter, Priority = 34, MaxActionInstances, MaxBranchInstances, MaxCountOfDiscardedInstancesFading = 77,
     MaxActionInstancesPerSceneObject = 81)

ENUM(StringParameter, NodeName = 37, SoundBankName, AudioClipPresetPath, AudioGroup = 80,
     AudioMixerGroupPathAndGuid = 84)

// clang-format off
template <class P> struct ParameterView;
// Each specialization ties a view to the alternative of ParameterValue that its kinds hold, and
// ParameterDefaults::DefaultValue passes that type to std::get. The kinds 40 to 45 and 83 belong
// to no view, because they stand for curves, a mixer group or enumerations.
template <> struct ParameterView<FloatParameter> { using Value = float; };
template <> struct ParameterView<RangeParameter> { using Value = Range<float>; };
template <> struct ParameterView<BoolParameter> { using Value = bool; };
template <> struct ParameterView<IntParameter> { using Value = int; };
template <> struct ParameterView<StringParameter> { using Value = std::string; };

// clang-format on

template <class P> using ValueOf = typename ParameterView<P>::Value;

// True for the views specialized above. The primary template has no body, so for another type,
// ParameterKind included, the test gives false instead of a compile error. A plain kind therefore
// goes to the ordinary overload of GetDefaultsFor.
template <class P>
concept TypedParameter = requires { typename ParameterView<P>::Value; };

// The cast keeps the number, so it is right only while view and kind agree: EchoDelay follows 47
// in FloatParameter, which makes it 48, and ParameterKind::EchoDelay is 48 too.
template <TypedParameter P> constexpr ParameterKind KindOf(P parameter) {
    return static_cast<ParameterKind>(parameter);
}

}  // namespace game::audio

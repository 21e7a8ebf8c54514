/*
 * Describes each parameter kind in one table: its default, identity, combine rule, ranges and
 * texts. Plain fills the fields that entries share, and Float, Ranged and Curved build on it for
 * values that need more. MakeTable lists the entries and sorts them by kind, DefaultsLookup builds
 * the table on first use and keeps it, and GetDefaultsFor takes the number of a kind as its index.
 * This holds only while the kinds from 0 up to PARAMETER_KIND_COUNT have exactly one entry each.
 * AudioParameter keeps a pointer into the table, so the entries must stay where they are.
 */
#include "audio/parameters/ParameterDefaults.h"

#include "audio/parameters/CombineParameters.h"

namespace game::audio {
namespace {

// The largest finite float means no practical upper limit in the ranges below. Negated, it does
// the same for the lower end, as in the absolute range of Spread.
constexpr float MAX = std::numeric_limits<float>::max();

// The type of the value given here fixes the type of the parameter, because SetValue later accepts
// only values that hold the same alternative. So false makes a boolean parameter and a bare 0 an
// integer one. A float parameter has to go through Float, whose signature converts a number such
// as 120 first.
DefaultValues Plain(ParameterKind kind, ParameterValue value, CombineFunction combine, const char* name,
                    const char* description) {
    // One value serves as default and identity until a caller replaces either. Ranges, step and
    // curve type keep what DefaultValues gives them. NodeName is the one kind that starts enabled:
    // its rule is DoNotCombine, and for a disabled parameter Combine would return the default
    // instead of the name that was set.
    return {.Kind = kind,
            .DefaultValue = value,
            .IdentityValue = value,
            .Combine = combine,
            .DisplayName = name,
            .Description = description,
            .EnabledByDefault = kind == ParameterKind::NodeName};
}

// Default and identity are separate because they can differ. The identity leaves a fold unchanged:
// 1 for Multiply, 0 for Add. DopplerLevel has default 0 and identity 1, so a fold that starts at
// the identity and meets a node with 3 gives 3 * 1 = 3, while a start at the default would give 0.
// Under ChildOverrides the first enabled parameter replaces the starting value, so there the
// identity does not reach the result.
DefaultValues Float(ParameterKind kind, float value, float identity, CombineFunction combine, Range<float> absolute,
                    Range<float> common, float snap, const char* name, const char* description) {
    auto defaults = Plain(kind, value, combine, name, description);
    defaults.IdentityValue = identity;
    // In this table the common range lies within the absolute one, or equals it: BeatsPerMinute
    // has 1 to MAX and 10 to 300. AudioParameter::SetValue compares types and does not apply
    // either range.
    defaults.AbsoluteRange = absolute;
    defaults.CommonRange = common;
    defaults.SnapSize = snap;
    return defaults;
}

// For parameters that hold a lower and an upper end instead of one number. Default and identity
// are the same here, so the value must be neutral for its rule: the Add entries pass 0 and the
// Multiply entries pass 1.
DefaultValues Ranged(ParameterKind kind, float value, CombineFunction combine, Range<float> absolute,
                     Range<float> common, float snap, const char* name, const char* description) {
    auto defaults = Float(kind, value, value, combine, absolute, common, snap, name, description);
    // Replaces the floats that Float has just set. Both ends are equal, so VolumeRandomization
    // starts as 1 to 1, a factor that changes nothing. The type matters as well: Combine reads
    // these parameters as Range<float>, and std::get would throw if a plain float were left here.
    defaults.DefaultValue = defaults.IdentityValue = Range<float>(value, value);
    return defaults;
}

// The kind is derived from the curve type, so the two cannot be paired wrongly in the table. A
// type passed here must have a kind, since the result is dereferenced at once.
DefaultValues Curved(AudioSourceCurveType type, const char* name, const char* description) {
    auto defaults = Plain(*KindOf(type), AudioSourceCurve(), CombineFunction::ChildOverrides, name, description);
    // Only the default is marked as disabled. The identity keeps the plain curve that was handed
    // to Plain.
    defaults.DefaultValue = AudioSourceCurve{.Disabled = true};
    // Leads from the entry back to its curve type, the reverse of the KindOf call above.
    defaults.CurveType = type;
    return defaults;
}

// A new kind needs one entry here, made by the builder that fits its value type. Its place in the
// list is free, as the sort at the end sets the order. The using lines bring in the names of the
// kinds, and ParameterKind::ControlType then hides the enum of that name, which is why the last
// entry has to write audio::ControlType.
std::vector<DefaultValues> MakeTable() {
    using enum ParameterKind;
    using enum CombineFunction;
    // The rule decides how far a value reaches. With Multiply, a Volume of 0.5 on a node and 0.8
    // on its parent gives 0.4. With Add, a PanStereo of 0.3 and -0.1 gives 0.2. With
    // ChildOverrides the first node that has the parameter enabled settles it, so a child's FadeIn
    // hides its parent's. With DoNotCombine the node's own value counts, or the default if it is
    // disabled, and ancestors are not asked. Combine itself does not clamp: two pans of 0.8 add up
    // to 1.6, past the absolute range.
    std::vector<DefaultValues> table = {
        // The columns are: kind, default, identity, combine rule, absolute range, common range, step, name, help.
        Float(Volume, 1, 1, Multiply, {0, MAX}, {0, 1}, 0, "Volume", "The amplitude factor of the playback."),
        Float(Pitch, 1, 1, Multiply, {0, MAX}, {0, 2}, 0, "Pitch", "The speed factor. 0.5 plays one octave lower."),
        Float(PanStereo, 0, 0, Add, {-1, 1}, {-1, 1}, 0.01f, "Stereo Pan",
              "The position between left (-1) and right (1)."),
        Float(Probability, 1, 1, ChildOverrides, {0, 1}, {0, 1}, 0.01f, "Probability",
              "The chance that a posted clip plays."),
        Float(ReverbZoneMix, 1, 1, Multiply, {0, MAX}, {0, 1}, 0.01f, "Reverb Zone Mix",
              "The share of the signal that goes to reverb zones."),
        Float(DopplerLevel, 0, 1, Multiply, {0, MAX}, {0, 10}, 0.01f, "Doppler Factor",
              "The strength of the doppler effect."),
        Float(MinDistance, 1, 0, ChildOverrides, {0, MAX}, {0, 10}, 0.1f, "Min Distance",
              "Within this distance the sound grows no louder."),
        Float(MaxDistance, 500, 0, ChildOverrides, {0, MAX}, {1, 10000}, 1, "Max Distance",
              "Beyond this distance the sound grows no quieter."),
        Float(SpatialBlend, 0, 1, ChildOverrides, {0, 1}, {0, 1}, 0.01f, "Spatial Blend",
              "How much the position of the tracked object is heard."),
        Float(Spread, 0, 0, ChildOverrides, {-MAX, MAX}, {0, 360}, 0.1f, "Spread",
              "The spread angle of a positioned sound, in degrees."),
        Float(FadeIn, 0, 0, ChildOverrides, {0, MAX}, {0, 60}, 0.01f, "Fade-In",
              "Seconds of fade-in when a clip starts."),
        Float(FadeOut, 0, 0, ChildOverrides, {0, MAX}, {0, 60}, 0.01f, "Fade-Out",
              "Seconds of fade-out when a clip is stopped."),
        Float(BeatsPerMinute, 120, 0, ChildOverrides, {1, MAX}, {10, 300}, 1, "Beats Per Minute",
              "The tempo of the branch, for information only."),
        Float(LowPassCutoff, 5000, 0, ChildOverrides, {0, 22000}, {0, 22000}, 0, "Low-pass Cutoff",
              "The low-pass cutoff frequency in Hz."),
        Float(LowPassResonanceQ, 1, 0, ChildOverrides, {1, 10}, {1, 10}, 0, "Low-pass Resonance Q",
              "The resonance of the low-pass filter."),
        Float(HighPassCutoff, 5000, 0, ChildOverrides, {10, 22000}, {10, 22000}, 0, "High-pass Cutoff",
              "The high-pass cutoff frequency in Hz."),
        Float(HighPassResonanceQ, 1, 0, ChildOverrides, {1, 10}, {1, 10}, 0, "High-pass Resonance Q",
              "The resonance of the high-pass filter."),
        Float(RandomWeight, 1, 1, DoNotCombine, {0, MAX}, {0, 10}, 0.01f, "Random Weight",
              "The weight among siblings in a random choice."),
        Float(EchoDecayRatio, 0.5f, 0, ChildOverrides, {0, 1}, {0, 1}, 0.001f, "Echo Decay",
              "The share that each repeat keeps of the last one."),
        Float(EchoDelay, 0.5f, 0, ChildOverrides, {0.01f, 5}, {0.01f, 5}, 0.001f, "Echo Delay",
              "Seconds between echoes."),
        Float(EchoDryMix, 1, 0, ChildOverrides, {0, MAX}, {0, 1}, 0.01f, "Echo Dry Mix",
              "The volume of the unprocessed signal."),
        Float(EchoWetMix, 1, 0, ChildOverrides, {0, MAX}, {0, 1}, 0.01f, "Echo Wet Mix", "The volume of the echoes."),
        Float(DistortionLevel, 0.5f, 0, ChildOverrides, {0, 1}, {0, 1}, 0.001f, "Distortion Level",
              "The amount of distortion."),
        Float(ReverbDryLevel, 0, 0, ChildOverrides, {-MAX, 0}, {-10000, 0}, 1, "Reverb Dry Level",
              "The level of the unprocessed signal in mB."),
        Float(ReverbRoom, 0, 0, ChildOverrides, {-MAX, 0}, {-10000, 0}, 1, "Reverb Room",
              "The level of the room effect in mB."),
        Float(ReverbRoomHF, 0, 0, ChildOverrides, {-MAX, 0}, {-10000, 0}, 1, "Reverb Room HF",
              "The high-frequency level of the room in mB."),
        Float(ReverbRoomLF, 0, 0, ChildOverrides, {-MAX, 0}, {-10000, 0}, 1, "Reverb Room LF",
              "The low-frequency level of the room in mB."),
        Float(ReverbDecayTime, 1, 0, ChildOverrides, {0, 20}, {0.1f, 20}, 0.001f, "Reverb Decay Time",
              "Seconds of decay at low frequencies."),
        Float(ReverbDecayHFRatio, 0.5f, 0, ChildOverrides, {0, 2}, {0.1f, 2}, 0.01f, "Reverb Decay HF Ratio",
              "The ratio of high- to low-frequency decay time."),
        Float(ReverbReflectionsLevel, -10000, 0, ChildOverrides, {-10000, 1000}, {-10000, 1000}, 1,
              "Reverb Reflections Level", "The level of early reflections in mB, relative to the room."),
        Float(ReverbReflectionsDelay, 0, 0, ChildOverrides, {0, 0.3f}, {0, 0.3f}, 0.001f, "Reverb Reflections Delay",
              "Seconds until the early reflections."),
        Float(ReverbLevel, 0, 0, ChildOverrides, {-10000, 2000}, {-10000, 2000}, 1, "Reverb Level",
              "The level of late reverberation in mB, relative to the room."),
        Float(ReverbDelay, 0.04f, 0, ChildOverrides, {0, 0.1f}, {0, 0.1f}, 0.001f, "Reverb Delay",
              "Seconds from the first reflection to the late reverberation."),
        Float(ReverbHFReference, 5000, 0, ChildOverrides, {1000, 20000}, {1000, 20000}, 1, "Reverb HF Reference",
              "The reference high frequency in Hz."),
        Float(ReverbLFReference, 250, 0, ChildOverrides, {20, 1000}, {20, 1000}, 1, "Reverb LF Reference",
              "The reference low frequency in Hz."),
        Float(ReverbDiffusion, 100, 0, ChildOverrides, {0, 100}, {0, 100}, 0.1f, "Reverb Diffusion",
              "The echo density in percent."),
        Float(ReverbDensity, 100, 0, ChildOverrides, {0, 100}, {0, 100}, 0.1f, "Reverb Density",
              "The modal density in percent."),
        Float(ChorusDryMix, 0.5f, 0, ChildOverrides, {0, 1}, {0, 1}, 0.001f, "Chorus Dry Mix",
              "The volume of the unprocessed signal."),
        Float(ChorusWetMix1, 0.5f, 0, ChildOverrides, {0, 1}, {0, 1}, 0.001f, "Chorus Wet Mix 1",
              "The volume of the first tap."),
        Float(ChorusWetMix2, 0.5f, 0, ChildOverrides, {0, 1}, {0, 1}, 0.001f, "Chorus Wet Mix 2",
              "The volume of the second tap, a quarter cycle later."),
        Float(ChorusWetMix3, 0.5f, 0, ChildOverrides, {0, 1}, {0, 1}, 0.001f, "Chorus Wet Mix 3",
              "The volume of the third tap, half a cycle later."),
        Float(ChorusDelay, 40, 0, ChildOverrides, {0, 100}, {0.1f, 100}, 0.1f, "Chorus Delay",
              "The delay of the taps in ms."),
        Float(ChorusRate, 0.8f, 0, ChildOverrides, {0, 20}, {0, 20}, 0.01f, "Chorus Rate",
              "The modulation rate in Hz."),
        Float(ChorusDepth, 0.03f, 0, ChildOverrides, {0, 1}, {0, 1}, 0.001f, "Chorus Depth", "The modulation depth."),
        Float(FadeOutForDiscardedInstances, 0, 0, ChildOverrides, {0, MAX}, {0, 60}, 0.01f, "Discard Fade-Out",
              "Seconds of fade-out for playback that a limit discards."),
        Float(StereoDelayPanning, 0, 0, ChildOverrides, {-1, 1}, {-0.1001f, 0.1f}, 0.001f, "Stereo Delay Panning",
              "Seconds by which the right (positive) or left (negative) channel is delayed."),

        Ranged(Delay, 0, Add, {0, MAX}, {0, 10}, 0.1f, "Delay", "Seconds to wait before the playback starts."),
        Ranged(LeafNodeCooldown, 0, Add, {0, MAX}, {0, 120}, 0.1f, "Clip Cooldown",
               "Seconds before the same clip may play again."),
        Ranged(VolumeRandomization, 1, Multiply, {0, MAX}, {0, 2}, 0.01f, "Volume Randomization",
               "A random factor on the volume of each playback."),
        Ranged(PitchRandomization, 1, Multiply, {0, MAX}, {0, 2}, 0.01f, "Pitch Randomization",
               "A random factor on the pitch of each playback."),
        Ranged(PanRandomization, 0, ChildOverrides, {-MAX, MAX}, {-1, 1}, 0.01f, "Pan Randomization",
               "A random offset on the pan of each playback."),
        Ranged(NodeActionCooldown, 0, Add, {0, MAX}, {0, 120}, 0.1f, "Action Cooldown",
               "Seconds before the same event action may play again."),
        Ranged(BranchCooldown, 0, DoNotCombine, {0, MAX}, {0, 120}, 0.1f, "Branch Cooldown",
               "Seconds before anything in this branch may start again."),

        Plain(LoopClip, false, ChildOverrides, "Loop Clip", "The clip restarts when it reaches its end."),
        Plain(BypassEffects, false, ChildOverrides, "Bypass Effects",
              "Without a mixer group, the filters are bypassed."),
        Plain(BypassListenerEffects, false, ChildOverrides, "Bypass Listener Effects",
              "The global effects of the listener are bypassed."),
        Plain(BypassReverbZones, false, ChildOverrides, "Bypass Reverb Zones", "Reverb zones are bypassed."),
        Plain(Spatialize, false, ChildOverrides, "Spatialize", "The spatializer is used, where the platform has one."),
        Plain(LowPassFilter, false, ChildOverrides, "LowPassFilter", "A low-pass filter is applied."),
        Plain(HighPassFilter, false, ChildOverrides, "High-pass Filter", "A high-pass filter is applied."),
        Plain(Indestructible, false, ChildOverrides, "Indestructible",
              "The sound plays on when its tracked object is destroyed."),
        Plain(LoopBranch, false, DoNotCombine, "Loop Branch",
              "The branch restarts when all of its children have completed."),
        Plain(SmoothFading, false, ChildOverrides, "Smooth Fading", "Fades are applied on the audio thread."),
        Plain(EchoFilter, false, ChildOverrides, "Echo Filter", "An echo is applied."),
        Plain(DistortionFilter, false, ChildOverrides, "Distortion Filter", "Distortion is applied."),
        Plain(ReverbFilter, false, ChildOverrides, "Reverb Filter", "A reverb is applied."),
        Plain(ChorusFilter, false, ChildOverrides, "Chorus Filter", "A chorus is applied."),
        Plain(PreloadableSoundBanks, false, ChildOverrides, "Preload Sound Banks",
              "The banks of the active clips in this branch are preloaded."),

        Plain(Priority, 0, ChildOverrides, "Priority",
              "0 is the highest and 255 the lowest. The lowest fall silent first."),
        Plain(MaxActionInstances, -1, ChildOverrides, "Max Events Per Node",
              "The limit for each event action. A negative value means none."),
        Plain(MaxBranchInstances, 1, DoNotCombine, "Max Events", "The limit for all events in this branch together."),
        Plain(MaxCountOfDiscardedInstancesFading, 0, ChildOverrides, "Max Discard Fade Count",
              "How many discarded instances may fade out at once."),
        Plain(MaxActionInstancesPerSceneObject, -1, ChildOverrides, "Max Events Per SceneObject",
              "The limit for each event action and object. A negative value means none."),

        Plain(NodeName, std::string(), DoNotCombine, "Node Name", "The name of the node."),
        Plain(SoundBankName, std::string(), ChildOverrides, "Sound Bank Name",
              "The sound bank that holds the clips of this branch."),
        Plain(AudioClipPresetPath, std::string(), ChildOverrides, "AudioClip Preset",
              "The import preset for the clips of this branch."),
        Plain(AudioGroup, std::string(), ChildOverrides, "Audio Group File",
              "The audio group file that holds this branch."),
        Plain(AudioMixerGroupPathAndGuid, std::string(), DoNotCombine, "AudioMixerGroup Path and Guid",
              "A mixer group as text, so that downloaded bundles can name one."),

        Plain(RolloffMode, AudioRolloff(), ChildOverrides, "Rolloff Mode", "How the volume falls with the distance."),
        Curved(AudioSourceCurveType::ReverbZoneMix, "Custom Reverb Zone Mix", "The reverb zone mix by distance."),
        Curved(AudioSourceCurveType::SpatialBlend, "Custom Spatial Blend", "The spatial blend by distance."),
        Curved(AudioSourceCurveType::Spread, "Custom Spread", "The spread by distance."),
        Plain(OutputAudioMixerGroup, AudioMixerGroup(), ChildOverrides, "Engine Mixer Group",
              "The bus that the sound is routed to."),
        Plain(DefaultLimitMode, LimitMode::DiscardOldest, ChildOverrides, "Limit Mode",
              "Which playback gives way when an instance limit is reached."),
        Plain(ControlType, audio::ControlType::Default, ChildOverrides, "Control Type",
              "Whether the playback is tracked and can be changed while it runs."),
    };
    // GetDefaultsFor relies on this order, since it indexes instead of searching. If kind 1 had no
    // entry, kind 2 would move to index 1 and be returned for kind 1. A second entry for kind 1
    // would push kind 2 to index 3. Either mistake also shifts the kinds behind it.
    std::ranges::sort(table, {}, &DefaultValues::Kind);
    return table;
}

}  // namespace

// Modifiers follow the rule that also combines nodes. Volume has Multiply, so a base of 0.5 and a
// modifier of 0.5 give 0.25. FadeIn has ChildOverrides, so the modifier's value replaces the base.
ModifiersFunctions::Function DefaultValues::ModifierFunction() const {
    // The alternative held by the default tells the type of the parameter. Delay is turned away
    // here although its rule is Add, because it holds a range and the functions take single
    // floats.
    if (!std::holds_alternative<float>(DefaultValue))
        throw Error("Modifier function not implemented for non-float parameters");
    auto function = ModifiersFunctions::For(Combine);
    // Reached by float parameters whose rule has no function. RandomWeight is one: it passes the
    // type test, but its rule is DoNotCombine.
    if (!function) throw Error("Modifier function not implemented for combine function");
    return function;
}

const std::vector<DefaultValues>& ParameterDefaults::DefaultsLookup() {
    // Built on the first call, so static objects elsewhere can create parameters before main
    // without depending on the order of initialization. If several threads come first, one builds
    // the table and the others wait. MakeTable must not lead back here, for instance by creating
    // an AudioParameter, because re-entering the initialization of a static is undefined. The
    // vector is const, so pointers to its entries stay valid while it lives.
    static const auto table = MakeTable();
    return table;
}

const DefaultValues& ParameterDefaults::GetDefaultsFor(ParameterKind kind) {
    // A negative number would turn into a huge index, so the single comparison below covers both
    // ends.
    auto index = static_cast<std::size_t>(kind);
    // Catches numbers that are no real kind, such as one cast from an integer. The bound is the
    // number of kinds, not the size of the table, so it counts on MakeTable to cover them all.
    if (index >= PARAMETER_KIND_COUNT) [[unlikely]]
        throw Error("AudioParameter " + ToString(kind) + " has no defaults mapping defined");
    // Each AudioParameter constructor comes through here, so a direct index is used in place of a
    // search. The reference points into the shared table, which callers may keep but cannot
    // change.
    return DefaultsLookup()[index];
}

}  // namespace game::audio

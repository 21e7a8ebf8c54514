/*
 * Sorts parameter kinds into groups for tools, copies and pastes parameters between nodes, and
 * stores a node's parameters in a compact vector ordered by kind. The groups come from one static
 * table that is searched in key order. Copies are built anew from a kind and a value, and pasting
 * goes through the setters, then tells the target node and swaps its modifiers. In NodeParameters
 * a bit mask records which kinds are present, and counting its lower bits gives the position in
 * the vector, so mask and vector must change together.
 */
#include "audio/parameters/NodeParameter.h"

#include <bit>

#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"

namespace game::audio {
namespace {

using Group = NodeParameter::ParameterGroup;

// A kind may stand in several groups: DistortionFilter is in Effects and in EffectsDistortion. The
// map is walked in enum order, so GetParameterGroup reports Effects for it.
const std::map<Group, std::vector<ParameterKind>>& KnownGroups() {
    using enum ParameterKind;
    static const std::map<Group, std::vector<ParameterKind>> groups = {
        {Group::General,
         {Volume, Pitch, LowPassFilter, LowPassCutoff, HighPassFilter, HighPassCutoff, FadeIn, FadeOut, SmoothFading}},
        {Group::Playback, {Delay, LoopClip, Probability, LeafNodeCooldown, Priority, Indestructible}},
        {Group::Event,
         {LoopBranch, RandomWeight, DefaultLimitMode, ControlType, MaxCountOfDiscardedInstancesFading,
          FadeOutForDiscardedInstances, MaxBranchInstances, MaxActionInstances, MaxActionInstancesPerSceneObject,
          NodeActionCooldown, BranchCooldown}},
        {Group::Spatial,
         {PanStereo, Spread, SpatialBlend, Spatialize, StereoDelayPanning, DopplerLevel, MinDistance, MaxDistance,
          RolloffMode, CustomReverbZoneMix, CustomSpatialBlend, CustomSpread}},
        {Group::Effects,
         {DistortionFilter, EchoFilter, ReverbFilter, ReverbZoneMix, ChorusFilter, BypassEffects, BypassListenerEffects,
          BypassReverbZones}},
        {Group::EffectsDistortion, {DistortionFilter, DistortionLevel}},
        {Group::EffectsEcho, {EchoFilter, EchoDryMix, EchoDelay, EchoDecayRatio}},
        {Group::EffectsReverb,
         {ReverbFilter, ReverbDryLevel, ReverbLevel, ReverbDecayHFRatio, ReverbDecayTime, ReverbDelay, ReverbDensity,
          ReverbDiffusion, ReverbHFReference, ReverbLFReference, ReverbReflectionsDelay, ReverbReflectionsLevel,
          ReverbRoom, ReverbRoomHF, ReverbRoomLF, ReverbZoneMix}},
        {Group::EffectsChorus,
         {ChorusFilter, ChorusDryMix, ChorusDepth, ChorusDelay, ChorusRate, ChorusWetMix1, ChorusWetMix2,
          ChorusWetMix3}},
        {Group::Music, {BeatsPerMinute}},
    };
    return groups;
}

// Writes both the stored and the run-time copy. SetValue throws if the value's type does not fit
// the kind.
NodeParameter EnabledWith(ParameterKind kind, const ParameterValue& value) {
    NodeParameter parameter(kind);
    parameter.SetEnabled(true, /*applyToRuntimeOnly=*/false);
    parameter.SetValue(value, /*applyToRuntimeOnly=*/false);
    return parameter;
}

// Takes the list by value, so erasing here leaves the node's own list as it is.
std::vector<Ref<ParameterModifier>> OfKind(std::vector<Ref<ParameterModifier>> modifiers, ParameterKind kind) {
    std::erase_if(modifiers, [&](auto& modifier) { return KindOf(modifier->ParameterToModify()) != kind; });
    return modifiers;
}

}  // namespace

Group NodeParameter::GetParameterGroup(ParameterKind kind) {
    for (auto& [group, kinds] : KnownGroups())
        if (std::ranges::count(kinds, kind)) return group;
    // Kinds that no group lists, such as NodeName, end up here.
    return Group::Other;
}

std::vector<ParameterKind> NodeParameter::GetKnownParameterGroupParameters(Group group) {
    auto found = KnownGroups().find(group);
    return found == KnownGroups().end() ? std::vector<ParameterKind>() : found->second;
}

std::vector<ParameterKind> NodeParameter::GetParameterGroupParameters(Group group) {
    if (group != Group::Other) return GetKnownParameterGroupParameters(group);
    std::vector<ParameterKind> others;
    for (auto& defaults : ParameterDefaults::DefaultsLookup())
        if (GetParameterGroup(defaults.Kind) == Group::Other) others.push_back(defaults.Kind);
    // The lookup table is in enum order; tools get this group by name instead.
    std::ranges::sort(others, {}, [](ParameterKind kind) { return ToString(kind); });
    return others;
}

// The run-time value becomes both copies of the result, so a change made at run time only is
// stored in it. Modifiers are not taken along.
NodeParameter NodeParameter::GetCopy() const {
    return IsEnabled() ? EnabledWith(Kind(), Value()) : NodeParameter(Kind());
}

// Only the kind is taken from this parameter. The value is the node's combined one, and the copy
// is enabled even if this parameter is not.
NodeParameter NodeParameter::GetCombinedCopy(const AudioNode& sourceNode) const {
    auto copy = EnabledWith(Kind(), sourceNode.GetCombinedValue(Kind()));
    copy.ParameterModifiers = OfKind(sourceNode.ParameterModifiers, Kind());
    return copy;
}

std::string NodeParameter::GetDisplayString(const AudioNode& sourceNode) const {
    return DisplayString(sourceNode.GetCombinedValue(Kind()));
}

void NodeParameter::Paste(AudioNode& targetNode, const NodeParameter& pasted) {
    // Types are compared, not kinds, so a Volume can be pasted onto a Pitch. Without this test
    // SetValue would throw on a mismatch.
    if (Defaults().GetValueType() != pasted.Defaults().GetValueType()) return;
    SetValue(pasted.Value(), /*applyToRuntimeOnly=*/false);
    SetEnabled(pasted.IsEnabled(), /*applyToRuntimeOnly=*/false);
    targetNode.InvalidateCombinedValues();
    // OfKind returns a separate list, so removing modifiers from the node does not disturb this
    // loop.
    for (auto& modifier : OfKind(targetNode.ParameterModifiers, Kind()))
        RealtimeParameters::RemoveParameterModifier(targetNode, modifier);
    for (auto& modifier : OfKind(pasted.ParameterModifiers, Kind()))
        RealtimeParameters::AddParameterModifierCopy(targetNode, *modifier);
}

// Counts the present kinds below this one. With bits 2, 5 and 9 set, kind 5 keeps only bit 2 and
// gets index 1. An absent kind 7 gets 2, the place where it would be inserted. popcount takes at
// most 64 bits here, hence the two halves.
std::size_t NodeParameters::IndexOf(ParameterKind kind) const {
    Mask lower = m_mask & (Bit(kind) - 1);
    return static_cast<std::size_t>(std::popcount(static_cast<uint64_t>(lower)) +
                                    std::popcount(static_cast<uint64_t>(lower >> 64)));
}

NodeParameter& NodeParameters::FindOrAdd(ParameterKind kind) {
    auto index = IndexOf(kind);
    if (!Has(kind)) {
        m_entries.emplace(m_entries.begin() + static_cast<std::ptrdiff_t>(index), kind);
        // Set after the insertion, so that a throwing emplace does not leave a bit without an
        // entry.
        m_mask |= Bit(kind);
    }
    return m_entries[index];
}

void NodeParameters::Remove(ParameterKind kind) {
    // For an absent kind IndexOf points at another kind's entry or at the end, which must not be
    // erased.
    if (!Has(kind)) return;
    m_entries.erase(m_entries.begin() + static_cast<std::ptrdiff_t>(IndexOf(kind)));
    m_mask &= ~Bit(kind);
}

void NodeParameters::Clear() {
    m_entries.clear();
    m_mask = 0;
}

}  // namespace game::audio

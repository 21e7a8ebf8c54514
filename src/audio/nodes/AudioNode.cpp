/*
 * Changes a node's clip key, parent link and parameters, and passes parameter changes on to the
 * playbacks that are active in its branch. The lower setters write the parameter and drop the
 * cached combined values. The upper ones build on them, compare the run-time state before and
 * after, and then update each listed playback. The clip methods also register or unregister the
 * key when AttachedHierarchy() returns a hierarchy.
 */
#include "audio/nodes/AudioNode.h"

#include "audio/nodes/Hierarchy.h"
#include "audio/playback/PlaybackInstance.h"

namespace game::audio {

AudioNode::AudioNode() { CreateNodeParameter(ParameterKind::NodeName, /*runtimeOnly=*/false); }

void AudioNode::SetParentOverride(const Ref<AudioNode>& parent) {
    InvalidateCombinedValues();
    m_parent = Ref<AudioNodeBase>(parent);
}

bool AudioNode::ComesBefore(const Ref<AudioNode>& a, const Ref<AudioNode>& b) {
    if (a->ParentGUID != b->ParentGUID) return a->ParentGUID < b->ParentGUID;
    // Only ASCII letters are folded. Folding to upper case places '_' (95) after the letters (65
    // to 90), so "abc" comes before "a_b".
    auto upper = [](unsigned char c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; };
    return std::ranges::lexicographical_compare(a->Name(), b->Name(), {}, upper, upper);
}

void AudioNode::SetAudioClipKey(const std::string& newAudioClipKey) {
    auto key = newAudioClipKey;  // The argument may be the key that is removed next.
    RemoveAudioClip();
    SetNewAudioClipKeyForDuplicate(key);
}

void AudioNode::SetNewAudioClipKeyForDuplicate(const std::string& newAudioClipKey) {
    AudioClipKey = newAudioClipKey;
    AudioClipEnabled = true;
    if (auto hierarchy = AttachedHierarchy()) hierarchy->RegisterNodeAudioClip(AudioClipKey, this);
}

void AudioNode::RemoveAudioClip() {
    // Unregistering needs the old key, so it comes before the key is cleared.
    if (auto hierarchy = AttachedHierarchy()) hierarchy->UnregisterNodeAudioClip(AudioClipKey, this);
    AudioClipEnabled = false;
    AudioClipKey.clear();
}

NodeParameter& AudioNode::CreateNodeParameter(ParameterKind kind, bool runtimeOnly) {
    InvalidateCombinedValues();
    auto& parameter = m_parameters.FindOrAdd(kind);
    parameter.SetEnabled(true, runtimeOnly);
    return parameter;
}

bool AudioNode::SetNodeParameterEnabled(ParameterKind kind, bool enabled, bool runtimeOnly) {
    InvalidateCombinedValues();
    bool wasEnabled = GetParameterEnabled(kind);
    // A run-time disable keeps the entry, because its stored state has to survive. A stored
    // disable drops the entry together with its value.
    if (enabled || runtimeOnly)
        m_parameters.FindOrAdd(kind).SetEnabled(enabled, runtimeOnly);
    else
        m_parameters.Remove(kind);
    return wasEnabled != enabled;
}

bool AudioNode::SetNodeParameterValue(ParameterKind kind, const ParameterValue& value, bool runtimeOnly) {
    return CreateNodeParameter(kind, runtimeOnly).SetValue(value, runtimeOnly);
}

void AudioNode::SetParameterValueAndEnable(ParameterKind kind, const ParameterValue& value, bool runtimeOnly) {
    // Writing the value also enables the parameter, so the old state is read first. An unchanged
    // value must still reach the playbacks if the parameter was off before.
    bool wasEnabled = GetParameterEnabled(kind);
    if (!SetNodeParameterValue(kind, value, runtimeOnly) && wasEnabled) return;
    if (std::holds_alternative<float>(value))
        UpdateParameterInHierarchy(static_cast<FloatParameter>(kind));
    else
        UpdateParametersForActiveAudioSources();
}

void AudioNode::SetParameterEnabled(ParameterKind kind, bool isEnabled, bool runtimeOnly) {
    if (SetNodeParameterEnabled(kind, isEnabled, runtimeOnly)) UpdateParametersForActiveAudioSources();
}

void AudioNode::SetCustomCurve(AudioSourceCurveType curveType, const Curve& customCurve, bool runtimeOnly) {
    auto kind = KindOf(curveType);
    // The rolloff curve is held inside AudioRolloff, next to its mode. A curve type without a kind
    // changes nothing.
    if (kind == ParameterKind::RolloffMode)
        SetParameterValueAndEnable(*kind, AudioRolloff{AudioRolloffMode::Custom, customCurve}, runtimeOnly);
    else if (kind)
        SetParameterValueAndEnable(*kind, AudioSourceCurve{.CustomCurve = customCurve}, runtimeOnly);
}

void AudioNode::SetParameterEnabledCustomCurve(AudioSourceCurveType curveType, bool isEnabled, bool runtimeOnly) {
    if (auto kind = KindOf(curveType)) SetParameterEnabled(*kind, isEnabled, runtimeOnly);
}

void AudioNode::UpdateParameterInHierarchy(FloatParameter parameter) {
    InvalidateCombinedValues();
    for (auto* instance : m_activePlaybackInstances) instance->UpdateEmitterParameterValue(parameter);
}

// This does not drop cached values. The setters above have already done so when they call it.
void AudioNode::UpdateParametersForActiveAudioSources() {
    for (auto* instance : m_activePlaybackInstances) instance->UpdateAllParametersForAudioEmitter();
}

void AudioNode::ResetForRecycling() {
    m_parent = {};
    Category = AudioCategory::Undefined;
    OverridePitch = OverridePanStereo = OverrideReverbZoneMix = OverrideDopplerLevel = OverrideSpread = false;
    RemoveParameterModifierTriggers();
    ParameterModifiers.clear();
    // The NodeName entry from the constructor goes too, so Name() returns the default until a name
    // is set again.
    m_parameters.Clear();
}

}  // namespace game::audio

// OldAudioNode: a node in the legacy layout, which stores a field for every parameter kind whether it is used or not.
// It cannot join a hierarchy and never plays. Its container converts it as soon as it is loaded.
#pragma once
#include "audio/nodes/AudioNodeBase.h"

namespace game::audio {

class OldAudioNode : public AudioNodeBase {
public:
    static constexpr const char* DEFAULT_NODE_NAME = "OldAudioNode";

    OldAudioNode();

    void Describe(Fields& f);
    void OnBeforeSerialize();
    void OnAfterDeserialize();  // Throws for a value that the conversion could not use.
    Ref<AudioNode> ConvertToSparseNode() const;

    Ref<OldAudioNode> Parent() const { return m_parent.Lock().As<OldAudioNode>(); }

    void SetParent(const Ref<OldAudioNode>& parent) { LinkToParent(parent); }

    // This throws for the two kinds that are newer than the layout.
    NodeParameter& GetNodeParameter(ParameterKind kind);

    void SetParameterEnabled(ParameterKind kind, bool isEnabled, bool runtimeOnly);
    void SetParameterEnabledCustomCurve(AudioSourceCurveType curveType, bool isEnabled, bool runtimeOnly);

    template <TypedParameter P> void SetParameterEnabled(P parameter, bool isEnabled, bool runtimeOnly) {
        SetParameterEnabled(KindOf(parameter), isEnabled, runtimeOnly);
    }

    template <TypedParameter P> void SetParameterValueAndEnable(P parameter, ValueOf<P> value, bool runtimeOnly) {
        SetParameterEnabled(parameter, /*isEnabled=*/true, runtimeOnly);
        GetNodeParameter(KindOf(parameter)).SetValue(std::move(value), runtimeOnly);
    }

    // Unlike those of a current node, these three do not enable the parameter.
    void SetParameterValueOutputAudioMixerGroup(const AudioMixerGroup& group, bool runtimeOnly);
    void SetRolloffMode(AudioRolloffMode mode, const Curve& customCurve, bool runtimeOnly);
    void SetCustomCurve(AudioSourceCurveType curveType, const Curve& customCurve, bool runtimeOnly);

    // A legacy node ignores its modifiers, and clamps a float to the absolute range of its kind.
    float GetCombinedValue(FloatParameter parameter) const;
    using AudioNodeBase::GetCombinedValue;

    Ref<OldAudioNode> GetCopy() const;  // The copy has a new GUID.
    void ResetForRecycling();

    bool ChildNamingNumbering = false;  // It is part of the layout, but nothing reads it.
};

}  // namespace game::audio

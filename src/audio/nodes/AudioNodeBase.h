// AudioNodeBase: what current and legacy audio nodes share. That is their identity, their link to a parent, their own
// parameters, and the values that result from combining those with the parameters of all ancestors.
#pragma once
#include "audio/nodes/NodeAction.h"
#include "audio/nodes/ParameterModifier.h"
#include "audio/nodes/SparseFields.h"
#include "audio/parameters/NodeParameter.h"

namespace game::audio {

class AudioBundle;
class AudioNodeComponent;
class BranchSwitch;

class AudioNodeBase : public Object, public SparseFields {
public:
    static constexpr int DATA_VERSION = 2;

    // --- Identity and place in the tree.
    const std::string& Name() const;
    void SetNodeNameAndSceneObjectName(const std::string& newName);
    void CreateNodeGUID();
    void CreateNodeGUIDIfEmpty();

    bool HasParentGUID() const { return !ParentGUID.empty(); }

    bool IsRootNode() const { return ParentGUID.empty(); }

    bool IsDescendantOf(const AudioNodeBase& node) const;
    bool IsActiveNode() const;    // The node has no switch, or its switch is active.
    bool IsActiveBranch() const;  // The same holds for all of its ancestors.
    Ref<AudioBundle> CombinedSourceAudioBundle() const;
    AudioCategory GetCombinedCategory() const;
    bool IsMutedNode() const;

    bool HasAudioGroup(const std::string& branchName) const;
    void RemoveAudioGroup(const std::string& branchName);

    // --- The node's own parameters.
    const NodeParameters& Parameters() const { return m_parameters; }

    NodeParameter* TryGetNodeParameter(ParameterKind kind) { return m_parameters.Find(kind); }

    bool GetParameterEnabled(ParameterKind kind, bool getRuntimeValue = true) const;
    bool GetEnabledForCustomCurve(AudioSourceCurveType curveType) const;
    // Returns the held value whether it is enabled or not, or the kind's default when the node has none.
    const ParameterValue& GetNodeParameterValue(ParameterKind kind, bool getRuntimeValue = true) const;

    template <TypedParameter P> bool GetParameterEnabled(P parameter) const {
        return GetParameterEnabled(KindOf(parameter));
    }

    template <TypedParameter P> ValueOf<P> GetParameterValue(P parameter, bool getRuntimeValue = true) const {
        return std::get<ValueOf<P>>(GetNodeParameterValue(KindOf(parameter), getRuntimeValue));
    }

    static bool CanBeOverriddenByNode(ParameterKind kind);
    bool IsOverriddenByNode(ParameterKind kind) const;
    void SetOverriddenByNode(ParameterKind kind, bool overrideValue);

    // --- The values in effect, combined from this node up to the root. They are not clamped.
    template <class T> T GetCombinedValueForNodeParameter(ParameterKind kind) const;

    template <TypedParameter P> ValueOf<P> GetCombinedValue(P parameter) const {
        return GetCombinedValueForNodeParameter<ValueOf<P>>(KindOf(parameter));
    }

    ParameterValue GetCombinedValue(ParameterKind kind) const;
    AudioMixerGroup GetCombinedValueForOutputAudioMixerGroup() const;
    AudioRolloff GetCombinedValueForRolloffMode() const;
    ControlType GetCombinedValueForControlType() const;
    AudioSourceCurve GetCombinedValueForCustomCurve(AudioSourceCurveType curveType) const;
    float GetModifiedRuntimeValue(FloatParameter parameter, float nodeParameterValue) const;

    // --- Node actions and modifiers.
    static NodeAction::ActionType GetNodeActionForPlayType(PlayType playType);
    Ref<NodeAction> GetPrimaryNodeAction() const;  // The action named like the node, or else the first one.
    bool HasParameterModifier(const ParameterModifier& modifier) const;
    void ResetTimers();

    // On an attached node, change these two lists through the operations of AudioNode.
    std::vector<Ref<NodeAction>> NodeActions;
    std::vector<Ref<ParameterModifier>> ParameterModifiers;
    std::vector<std::string> AudioGroups;  // The audio groups whose branches hang below this node.
    int StoredDataVersion = 0;

    // A current node never stores these. The switch is created with the scene mirror of an audio group.
    std::string SwitchGroup, SwitchLabel;
    bool SwitchIsTogglable = false;
    Ref<BranchSwitch> Switch;

    int PlaybackIndex = 0;  // The child that was chosen last.
    int NestingLevel = 0;
    double LastPostTimeInBranch = std::numeric_limits<float>::lowest();
    Weak<AudioBundle> SourceAudioBundle;
    Weak<AudioNodeComponent> Inspector;

protected:
    const AudioNodeBase* ParentBase() const { return m_parent.Lock().Ptr(); }

    void LinkToParent(const Ref<AudioNodeBase>& parent);  // This also sets the parent GUID and moves the inspector.
    template <class T> T CombineChain(const DefaultValues& defaults, bool withModifiers) const;
    void RemoveRuntimeModifiers();
    void ValidateStoredFields() const;
    void CopySerializedFieldsFrom(const AudioNodeBase& source);  // Nothing is shared with the source afterwards.

    Weak<AudioNodeBase> m_parent;
    NodeParameters m_parameters;
};

}  // namespace game::audio

// AudioNodeBase: what current and legacy audio nodes share. That is their identity, their link to a parent, their own
// parameters, and the values that result from combining those with the parameters of all ancestors.
#pragma once
#include "audio/nodes/CombinedValueCache.h"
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

    bool IsActiveNode() const { return !Switch || IsSwitchActive(); }

    bool IsActiveBranch() const;  // The node and all of its ancestors are active.
    Ref<AudioBundle> CombinedSourceAudioBundle() const;
    AudioCategory GetCombinedCategory() const;
    bool IsMutedNode() const;

    bool HasAudioGroup(const std::string& branchName) const;
    void RemoveAudioGroup(const std::string& branchName);

    // --- The node's own parameters.
    const NodeParameters& Parameters() const { return m_parameters; }

    NodeParameter* TryGetNodeParameter(ParameterKind kind);  // Change it at once, before the next value is combined.

    bool GetParameterEnabled(ParameterKind kind, bool getRuntimeValue = true) const;
    bool GetEnabledForCustomCurve(AudioSourceCurveType curveType) const;
    // Returns the held value whether it is enabled or not, or the kind's default when the node has none.
    const ParameterValue& GetNodeParameterValue(ParameterKind kind, bool getRuntimeValue = true) const;

    template <TypedParameter P> bool GetParameterEnabled(P parameter) const {
        return m_parameters.Has(KindOf(parameter)) && GetParameterEnabled(KindOf(parameter));
    }

    template <TypedParameter P> ValueOf<P> GetParameterValue(P parameter, bool getRuntimeValue = true) const {
        return std::get<ValueOf<P>>(GetNodeParameterValue(KindOf(parameter), getRuntimeValue));
    }

    static bool CanBeOverriddenByNode(ParameterKind kind);
    bool IsOverriddenByNode(ParameterKind kind) const;
    void SetOverriddenByNode(ParameterKind kind, bool overrideValue);

    // --- The values in effect, combined from this node up to the root. They are not clamped.
    template <class T> [[gnu::always_inline]] T GetCombinedValueForNodeParameter(ParameterKind kind) const {
        if (kind == ParameterKind::Volume && IsMutedNode()) return T();
        if constexpr (CombinedValueCache::HOLDS<T>)
            if (auto* cache = CombiningNode(kind).m_cache.get())
                if (const T* value = cache->Find<T>(kind)) return *value;
        return CombiningNode(kind).CombineAndCache<T>(kind);
    }

    // With a constant kind, the inlined lookup is only a few instructions.
    template <TypedParameter P> [[gnu::always_inline]] ValueOf<P> GetCombinedValue(P parameter) const {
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
    void InvalidateCombinedValues() const;  // Call it after changing a parameter or a modifier directly.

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
    bool IsPlaybackInstance = false;  // The node belongs to an emitter, and not to the content.

protected:
    // Every post walks to the root several times, so these walks do without counting references.
    struct ParentLink : Weak<AudioNodeBase> {
        using Weak::Weak;

        AudioNodeBase* Get() const {
            return m_cell && m_cell->state == Cell::Alive ? static_cast<AudioNodeBase*>(m_ptr) : nullptr;
        }
    };

    AudioNodeBase* ParentBase() const { return m_parent.Get(); }

    void LinkToParent(const Ref<AudioNodeBase>& parent);  // This also sets the parent GUID and moves the inspector.
    template <class T> T CombineChain(const DefaultValues& defaults, bool withModifiers) const;
    void RemoveRuntimeModifiers();
    void ValidateStoredFields() const;
    void CopySerializedFieldsFrom(const AudioNodeBase& source);  // Nothing is shared with the source afterwards.

    ParentLink m_parent;
    NodeParameters m_parameters;
    bool m_isAttachedToHierarchy = false;

private:
    // An emitter's node is reused too often for a cache of its own, but it inherits most kinds unchanged.
    [[gnu::always_inline]] const AudioNodeBase& CombiningNode(ParameterKind kind) const {
        bool inherits = IsPlaybackInstance && !m_parameters.Has(kind) && ParameterModifiers.empty();
        auto* parent = inherits ? ParentBase() : nullptr;
        return parent ? *parent : *this;
    }

    template <class T> T CombineAndCache(ParameterKind kind) const;
    bool IsSwitchActive() const;

    mutable std::unique_ptr<CombinedValueCache> m_cache;  // Only an attached node has one, from its first use on.
};

}  // namespace game::audio

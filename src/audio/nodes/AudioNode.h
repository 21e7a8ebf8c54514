// AudioNode: one node of the audio tree. Inner nodes group and configure their branch, and leaves name a clip.
// A parameter that a node does not set is inherited. Reading values is in AudioNodeBase.h.
//   instance->InstanceNode()->SetParameterValueAndEnable(FloatParameter::Pitch, 1.5f, /*runtimeOnly=*/true);
#pragma once
#include "audio/nodes/AudioNodeBase.h"
#include "engine/Forward.h"

namespace game::audio {

class AudioCoreSettings;
class Hierarchy;
class PostedAction;

class AudioNode : public AudioNodeBase {
public:
    static constexpr const char* DEFAULT_NODE_NAME = "AudioNode";

    struct SerializedParameter {  // One stored entry, such as "Volume: 0.5".
        std::string P;

        // Both throw for an entry that has no separator.
        std::string_view GetName() const;
        std::string_view GetSerializedData() const;

        void Describe(Fields& f) { f("P", P); }
    };

    AudioNode();

    // --- The tree and the clip. A node owns its children, but not its parent.
    Ref<AudioNode> Parent() const {
        auto parent = m_parent.Lock();
        return {static_cast<AudioNode*>(parent.Ptr()), parent.GetCell()};
    }

    AudioNode* ParentPtr() const { return static_cast<AudioNode*>(ParentBase()); }  // For walks that change no links.

    void SetParent(const Ref<AudioNode>& parent) { LinkToParent(parent); }

    void SetParentOverride(const Ref<AudioNode>& parent);  // This sets only the link.

    const std::vector<Ref<AudioNode>>& Children() const { return m_children; }  // They are sorted by name.

    // Orders nodes by their parent's GUID, and siblings by name, ignoring case.
    static bool ComesBefore(const Ref<AudioNode>& a, const Ref<AudioNode>& b);

    void SetAudioClipKey(const std::string& newAudioClipKey);
    void SetNewAudioClipKeyForDuplicate(const std::string& newAudioClipKey);  // The old key stays registered.
    void RemoveAudioClip();

    // --- Parameters. These three leave playing sounds as they are, and return whether the run-time copy changed.
    NodeParameter& CreateNodeParameter(ParameterKind kind, bool runtimeOnly);
    bool SetNodeParameterEnabled(ParameterKind kind, bool enabled, bool runtimeOnly);
    bool SetNodeParameterValue(ParameterKind kind, const ParameterValue& value, bool runtimeOnly);

    // The remaining setters also update the sounds that play in this branch.
    void SetParameterValueAndEnable(ParameterKind kind, const ParameterValue& value, bool runtimeOnly);
    void SetParameterEnabled(ParameterKind kind, bool isEnabled, bool runtimeOnly);
    void SetCustomCurve(AudioSourceCurveType curveType, const Curve& customCurve, bool runtimeOnly);
    void SetParameterEnabledCustomCurve(AudioSourceCurveType curveType, bool isEnabled, bool runtimeOnly);

    template <TypedParameter P> void SetParameterValueAndEnable(P parameter, ValueOf<P> value, bool runtimeOnly) {
        SetParameterValueAndEnable(KindOf(parameter), ParameterValue(std::move(value)), runtimeOnly);
    }

    template <TypedParameter P> void SetParameterEnabled(P parameter, bool isEnabled, bool runtimeOnly) {
        SetParameterEnabled(KindOf(parameter), isEnabled, runtimeOnly);
    }

    void UpdateParameterInHierarchy(FloatParameter parameter);
    void UpdateParametersForActiveAudioSources();

    // --- The stored form (AudioNodeStorage.cpp).
    void Describe(Fields& f);
    void OnBeforeSerialize();
    void OnAfterDeserialize();  // Throws for an entry that cannot be used.
    void AddSerializedParameter(std::string_view name, std::string_view serialization);
    void AddOldNodeParameterIfEnabled(const NodeParameter& parameter);
    void UpdateNode();  // Finishes a load by looking up the stored mixer group.
    void UpdateOutputAudioMixerGroup(const AudioCoreSettings& settings);
    Ref<AudioNode> GetCopy() const;  // The copy has a new GUID.

    const std::vector<SerializedParameter>& SerializedParameters() const { return m_serializedParameters; }

    // --- The hierarchy (AudioNodeLinks.cpp).
    Ref<Hierarchy> GetHierarchy() const { return m_hierarchy.Lock(); }

    bool IsAttachedToHierarchy() const { return m_isAttachedToHierarchy; }

    void AttachToHierarchy(const Ref<Hierarchy>& hierarchy);
    void DetachFromHierarchy();  // This stops all playback in the branch.
    void OnBranchSwitchUpdated();

    Ref<NodeAction> AddNewNodeAction();
    void RenameNodeAction(const Ref<NodeAction>& nodeAction, const std::string& newName);
    void RemoveNodeAction(Ref<NodeAction> nodeAction);

    void AddParameterModifier(const Ref<ParameterModifier>& modifier);
    void RemoveParameterModifier(Ref<ParameterModifier> modifier);
    void OnParameterModifiersChanged();
    void RemoveParameterModifierTriggers();
    bool HasChangingModifiers() const;
    void UpdateNodeModifiers(double clockNow);

    // --- What plays in this branch. Each playback registers with its own node and all ancestors.
    const std::vector<PlaybackInstance*>& GetBranchPlaybackInstances() const { return m_activePlaybackInstances; }

    const std::vector<PostedAction*>& GetBranchPostedActions() const { return m_activePostedActions; }

    std::vector<Ref<PostedAction>> GetPostedActionsForNodeAction(const NodeAction& nodeAction) const;
    std::vector<Ref<PostedAction>> GetPostedNodeActions() const;  // Those of this node's own actions.
    void RegisterNodePlaybackInstance(PostedAction& postedAction, PlaybackInstance& instance);
    void UnregisterNodePlaybackInstance(PostedAction& postedAction, PlaybackInstance& endedInstance);

    // Whether an active post takes up one of the places that this limit offers to the new post.
    static bool CountsTowardsLimit(IntParameter limit, const PostedAction& active, const PostedAction& nowPosted);
    // When the limit is reached, this returns by how many instances it is already exceeded.
    std::optional<int> IsNodePlaybackInstanceLimitReached(IntParameter limit, const PostedAction& nowPosted) const;

    void StopAllPostedActions(std::optional<float> fadeDurationOverride);
    void StopAllPlayback();
    void ResetForRecycling();

    std::string AudioMixerGroupName;  // The stored form of the parameter OutputAudioMixerGroup: the name of a bus.
    bool NodeUpdateNeeded = false;

private:
    void ReadSerializedParameter(const SerializedParameter& entry);
    Ref<Hierarchy> AttachedHierarchy() const;
    void AddParameterModifierTriggers();

    std::vector<SerializedParameter> m_serializedParameters;
    Weak<Hierarchy> m_hierarchy;
    std::vector<Ref<AudioNode>> m_children;
    // An emitter owns each of these, and it always reports its stop, which unlists them, before it lets them go.
    std::vector<PostedAction*> m_activePostedActions;
    std::vector<PlaybackInstance*> m_activePlaybackInstances;
    std::vector<Ref<AudioNode>> m_spareNodeList;  // An emitter's node lends this memory to the post that it plays.
};

}  // namespace game::audio

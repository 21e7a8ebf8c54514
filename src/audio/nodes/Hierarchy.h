// Hierarchy: the index of one player's node tree. It finds node actions by event name and sound banks by clip key.
#pragma once
#include "audio/nodes/BranchSwitch.h"
#include "audio/nodes/NodeMixer.h"
#include "audio/nodes/RealtimeParameters.h"

namespace game::audio {

class NodeAction;

class Hierarchy : public Object {
public:
    using EventTable = std::unordered_map<std::string, std::vector<Ref<NodeAction>>>;

    Hierarchy();

    const std::vector<Ref<AudioNode>>& Nodes() const { return m_nodes; }  // They are in load order.

    const Ref<AudioNode>& RootNode() const { return m_rootNode; }

    const EventTable& NamedNodeActions() const { return m_namedNodeActions; }

    void SetNodes(const Ref<AudioNode>& rootNode, std::vector<Ref<AudioNode>> nodes);
    void AddNode(const Ref<AudioNode>& node, const Ref<AudioNode>& parent);  // Without a parent it becomes the root.
    void RemoveNode(Ref<AudioNode> node);

    void AddNodeAction(const Ref<NodeAction>& nodeAction, const Ref<AudioNode>& node);
    void RemoveNodeAction(const Ref<NodeAction>& nodeAction);
    const std::vector<Ref<NodeAction>>& GetNodeActionsForAudioEvent(const std::string& audioEventName) const;
    std::vector<Ref<AudioNode>> GetNodesForEventName(const std::string& audioEventName) const;  // One for each action.

    void RegisterNodeAudioClip(const std::string& audioClipKey, const Ref<AudioNode>& node);
    void UnregisterNodeAudioClip(const std::string& audioClipKey, const Ref<AudioNode>& removedNode);
    std::string GetAudioContentSoundBankName(const std::string& audioClipKey) const;  // Empty for an unknown key.
    std::vector<Ref<AudioNode>> FindNodeForAudioClip(const std::string& audioClipKey) const;

    void RequestHierarchyUpdate() { m_hierarchyUpdateNeeded = true; }

    void UpdateHierarchy();
    void ForceUpdateHierarchy();

    void MarkInspectorDeletion(AudioNode& node);

    void ResetInspectorsDeleted() { InspectorsDeleted = 0; }

    HierarchyBranchSwitches BranchSwitches;
    audio::RealtimeParameters RealtimeParameters;
    audio::NodeMixer NodeMixer;
    int InspectorsDeleted = 0;

private:
    struct ClipUse {
        std::vector<Ref<AudioNode>> nodes;
        std::string soundBankName;
    };

    void Release(AudioNode& node);

    std::vector<Ref<AudioNode>> m_nodes;
    Ref<AudioNode> m_rootNode;
    EventTable m_namedNodeActions;
    std::unordered_map<std::string, ClipUse> m_audioClips;
    bool m_hierarchyUpdateNeeded = true;
    std::size_t m_loggedNodeCount = 0;
};

}  // namespace game::audio

#include "audio/nodes/Hierarchy.h"

#include <fmt/format.h>

#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"

namespace game::audio {

Hierarchy::Hierarchy() : m_rootNode(New<AudioNode>()) {}

// A node that has left must not come back through its switch. One that has moved to another hierarchy stays there.
void Hierarchy::Release(AudioNode& node) {
    if (node.Switch) BranchSwitches.UnregisterBranchSwitch(node.Switch);
    if (node.GetHierarchy().Ptr() == this) node.DetachFromHierarchy();
}

void Hierarchy::SetNodes(const Ref<AudioNode>& rootNode, std::vector<Ref<AudioNode>> nodes) {
    for (auto& node : std::exchange(m_nodes, {})) Release(*node);
    m_nodes = std::move(nodes);
    m_rootNode = rootNode;
    for (auto& node : m_nodes) node->AttachToHierarchy(this);
    RequestHierarchyUpdate();
}

void Hierarchy::AddNode(const Ref<AudioNode>& node, const Ref<AudioNode>& parent) {
    m_nodes.push_back(node);
    node->SetParent(parent);
    if (!parent) m_rootNode = node;
    node->AttachToHierarchy(this);
}

void Hierarchy::RemoveNode(Ref<AudioNode> node) {
    std::erase(m_nodes, node);
    Release(*node);
}

void Hierarchy::AddNodeAction(const Ref<NodeAction>& nodeAction, const Ref<AudioNode>& node) {
    nodeAction->SetNode(node);
    if (Trim(nodeAction->EventName).empty()) return;
    auto& actions = m_namedNodeActions[nodeAction->EventName];
    if (!std::count(actions.begin(), actions.end(), nodeAction)) actions.push_back(nodeAction);
}

void Hierarchy::RemoveNodeAction(const Ref<NodeAction>& nodeAction) {
    if (auto found = m_namedNodeActions.find(nodeAction->EventName); found != m_namedNodeActions.end())
        std::erase(found->second, nodeAction);
}

const std::vector<Ref<NodeAction>>& Hierarchy::GetNodeActionsForAudioEvent(const std::string& audioEventName) const {
    static const std::vector<Ref<NodeAction>> none;
    auto found = m_namedNodeActions.find(audioEventName);
    return found == m_namedNodeActions.end() ? none : found->second;
}

std::vector<Ref<AudioNode>> Hierarchy::GetNodesForEventName(const std::string& audioEventName) const {
    std::vector<Ref<AudioNode>> nodes;
    for (auto& action : GetNodeActionsForAudioEvent(audioEventName))
        if (auto node = action->Node()) nodes.push_back(node);
    return nodes;
}

void Hierarchy::RegisterNodeAudioClip(const std::string& audioClipKey, const Ref<AudioNode>& node) {
    if (audioClipKey.empty()) return;
    auto& use = m_audioClips[audioClipKey];
    if (!std::count(use.nodes.begin(), use.nodes.end(), node)) {
        if (Logger::logger().ShouldLog(LogLevel::Debug))
            Logger::logger().Debug({.Type = InfoType::AudioClipRegistered, .AudioClipKey = audioClipKey, .Node = node});
        use.nodes.push_back(node);
    }
    use.soundBankName = node->GetCombinedValue(StringParameter::SoundBankName);
}

void Hierarchy::UnregisterNodeAudioClip(const std::string& audioClipKey, const Ref<AudioNode>& removedNode) {
    auto found = m_audioClips.find(audioClipKey);
    if (found == m_audioClips.end()) return;
    auto& use = found->second;
    std::erase(use.nodes, removedNode);
    if (use.nodes.empty())
        m_audioClips.erase(found);
    else
        use.soundBankName = use.nodes.back()->GetCombinedValue(StringParameter::SoundBankName);
}

std::string Hierarchy::GetAudioContentSoundBankName(const std::string& audioClipKey) const {
    auto found = m_audioClips.find(audioClipKey);
    return found == m_audioClips.end() ? "" : found->second.soundBankName;
}

std::vector<Ref<AudioNode>> Hierarchy::FindNodeForAudioClip(const std::string& audioClipKey) const {
    auto found = m_audioClips.find(audioClipKey);
    return found == m_audioClips.end() ? std::vector<Ref<AudioNode>>() : found->second.nodes;
}

void Hierarchy::UpdateHierarchy() {
    if (m_hierarchyUpdateNeeded) ForceUpdateHierarchy();
}

void Hierarchy::ForceUpdateHierarchy() {
    m_hierarchyUpdateNeeded = false;
    for (auto& node : m_nodes)
        if (node->NodeUpdateNeeded) node->UpdateNode();
    if (std::exchange(m_loggedNodeCount, m_nodes.size()) == m_nodes.size()) return;
    if (!Logger::logger().ShouldLog(LogLevel::Debug)) return;
    auto rootName = m_nodes.empty() || !m_rootNode ? "<empty>" : m_rootNode->Name();
    Logger::logger().Debug({.Type = InfoType::HierarchyUpdated,
                            .Description = fmt::format("\"{}\", {} nodes, {} events", rootName, m_nodes.size(),
                                                       m_namedNodeActions.size())});
}

void Hierarchy::MarkInspectorDeletion(AudioNode& node) {
    node.Inspector = {};
    RequestHierarchyUpdate();
    ++InspectorsDeleted;
}

}  // namespace game::audio

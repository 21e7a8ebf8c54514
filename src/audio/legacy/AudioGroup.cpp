/*
 * Assembles a branch from group files that refer to each other by name, and turns node lists into
 * hierarchies or scene objects. LoadNodes starts the recursion of LoadBranch, which links each
 * group below the node that names it, and then sorts the result so that parents precede their
 * children. LoadHierarchy depends on that order to find the root in front.
 * CreateAudioNodeComponentHierarchy mirrors a node list as entities, and SetBranchNodes prepares a
 * list for storage.
 */
#include "audio/legacy/AudioGroup.h"

#include <fmt/format.h>

#include "audio/legacy/OldAudioNode.h"
#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioManager.h"
#include "audio/scene/AudioNodeComponent.h"

namespace game::audio {

CONFIG_ASSET(AudioGroup);

namespace {

using NodeList = std::vector<Ref<AudioNode>>;

void LinkParents(const NodeList& nodes) {
    std::map<std::string, Ref<AudioNode>> byGuid;
    for (auto& node : nodes) byGuid.try_emplace(node->NodeGUID, node);
    for (auto& node : nodes) {
        // A parent that is already set wins over the GUID. This keeps the link that LoadBranch
        // gives a group's root.
        if (node->Parent() || !node->HasParentGUID()) continue;
        auto parent = byGuid.find(node->ParentGUID);
        // GUIDs that form a circle would make every walk to the root endless.
        if (parent != byGuid.end() && parent->second != node && !parent->second->IsDescendantOf(*node))
            node->SetParent(parent->second);
    }
}

void LoadBranch(const std::string& branchName, const Ref<AudioNode>& parentNode, const std::string& masterName,
                NodeList& allNodes) {
    auto group = Assets::TryGet<AudioGroup>(AudioGroup::AUDIO_GROUP_RESOURCES_SUB_FOLDER + ("/" + branchName));
    if (!group)
        return Logger::logger().Warning({.Type = InfoType::FailedToFindAudioGroup, .AudioGroupName = branchName});
    auto root = group->TryGetRootNode();
    if (!root) {
        return Logger::logger().Error(
            fmt::format("AudioGroup LoadNodes skipping empty AudioGroup {}  within {}", branchName, masterName));
    }
    // A root that is already in the list would bring in its whole branch again, without end if the
    // branch contains itself. The reference is removed from the including node and loading goes on
    // with the rest.
    if (parentNode && std::count(allNodes.begin(), allNodes.end(), root)) {
        Logger::logger().Error(fmt::format(
            "AudioGroup LoadNodes infinite recursion data error, parentage of subBranch {} includes itself. "
            "Skipping and removing secondary inclusion in node {} within {}",
            branchName, parentNode->Name(), masterName));
        return parentNode->RemoveAudioGroup(branchName);
    }
    // Comes before LinkParents, which leaves nodes with a parent alone.
    root->SetParent(parentNode);
    LinkParents(group->Nodes());
    for (auto& node : group->Nodes()) {
        allNodes.push_back(node);
        // Loops over a copy, because the call may remove a name from this very node.
        for (auto& name : std::vector(node->AudioGroups)) LoadBranch(name, node, masterName, allNodes);
    }
}

void CreateBranchSwitch(AudioNode& node) {
    // The old switch has to leave the hierarchy before its replacement takes over the node.
    if (node.Switch) node.Switch->DetachFromHierarchy();
    node.Switch = New<BranchSwitch>(&node);
    node.Switch->SetTogglable(node.SwitchIsTogglable);
    node.Switch->SetLabel(node.SwitchLabel);
    node.Switch->SetSwitchGroup(node.SwitchGroup);
}

}  // namespace

NodeList AudioGroup::LoadNodes(const std::string& audioGroupName) {
    NodeList nodes;
    LoadBranch(audioGroupName, nullptr, audioGroupName, nodes);
    for (auto& node : nodes) {
        node->NestingLevel = 0;
        // Counts the steps up to the top: a root gets 0, its child 1, a grandchild 2.
        for (auto ancestor = node->Parent(); ancestor; ancestor = ancestor->Parent()) ++node->NestingLevel;
    }
    // The level decides first, then the parent, then the place among siblings. So (1, "a", 2)
    // comes before (1, "b", 0), and children of one parent stay together.
    std::ranges::stable_sort(
        nodes, {}, [](auto& node) { return std::tie(node->NestingLevel, node->ParentGUID, node->SiblingIndex); });
    return nodes;
}

Ref<Hierarchy> AudioGroup::LoadHierarchy(const std::string& branchName) {
    auto hierarchy = New<Hierarchy>();
    auto nodes = LoadNodes(branchName);
    // The front node has the lowest nesting level. A group that was missing or empty gives a null
    // root.
    hierarchy->SetNodes(nodes.empty() ? nullptr : nodes.front(), nodes);
    hierarchy->ForceUpdateHierarchy();
    return hierarchy;
}

Ref<Entity> AudioGroup::CreateAudioNodeComponentHierarchy(NodeList nodes) {
    auto rootObject = AudioManager::HierarchyRootSceneObject();
    AudioNodeComponent::DiscardAllBelow(*rootObject);
    rootObject->ClearChildren();
    std::stable_sort(nodes.begin(), nodes.end(), &AudioNode::ComesBefore);

    std::map<const AudioNode*, Ref<Entity>> objects;
    // All entities are made below the root object first, so the second loop finds each parent
    // whatever the order. A node whose parent is not in the list stays directly below the root
    // object.
    for (auto& node : nodes) {
        auto& object = objects[node.Ptr()] = Entity::Make(node->Name(), rootObject);
        object->Add<AudioNodeComponent>()->SetNode(node);
    }
    for (auto& node : nodes) {
        if (auto parent = objects.find(node->Parent().Ptr()); parent != objects.end())
            objects[node.Ptr()]->SetParent(parent->second, Keep::Local);
        if (!node->SwitchGroup.empty()) CreateBranchSwitch(*node);
    }
    return rootObject->ChildCount() > 0 ? rootObject->Child(0) : nullptr;
}

bool AudioGroup::IsMasterBranch() const { return !IsEmpty() && Nodes().front()->Category == AudioCategory::Master; }

std::optional<std::string> AudioGroup::TryGetParentGuid() const {
    // No value means either an empty group or one whose first node is itself a root.
    if (IsEmpty() || Nodes().front()->IsRootNode()) return std::nullopt;
    return Nodes().front()->ParentGUID;
}

void AudioGroup::SetBranchNodes(NodeList branchNodes) {
    std::set<std::string> guids;
    for (auto& node : branchNodes) guids.insert(node->NodeGUID);
    // The root is the first node whose parent is not in the list. The rotation brings it to the
    // front and keeps the others in order: b, r, c becomes r, b, c. SortNodesAfterRoot then leaves
    // the first place alone.
    auto root = std::ranges::find_if(branchNodes, [&](auto& node) { return !guids.contains(node->ParentGUID); });
    if (root != branchNodes.end()) std::rotate(branchNodes.begin(), root, root + 1);
    m_sparseNodes.nodes = std::move(branchNodes);
    SortNodesAfterRoot();
}

// Unlike a bundle, a group that already has current nodes drops its legacy ones.
void AudioGroup::ConvertOldNodesToSparseNodes() {
    if (!IsEmpty()) m_oldNodes = {};
    NodeContainer::ConvertOldNodesToSparseNodes();
}

}  // namespace game::audio

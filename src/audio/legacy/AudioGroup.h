// AudioGroup: the older way to ship the audio tree. A group holds one branch, and any of its nodes may name further
// groups that hang below it, so one master group pulls in the whole tree. The clips come from sound banks.
#pragma once
#include "audio/banks/NodeContainer.h"

namespace game::audio {

class Hierarchy;

class AudioGroup : public NodeContainer {
public:
    static constexpr const char* AUDIO_GROUP_RESOURCES_SUB_FOLDER = "Audio/AudioGroups";

    static Ref<Hierarchy> LoadHierarchy(const std::string& branchName);
    // Returns the root first, then the deeper levels. A missing, empty or repeated group is logged and skipped.
    static std::vector<Ref<AudioNode>> LoadNodes(const std::string& audioGroupName);
    // Mirrors the nodes as scene objects, creates their branch switches, and returns the topmost object.
    static Ref<Entity> CreateAudioNodeComponentHierarchy(std::vector<Ref<AudioNode>> hierarchyNodes);

    void Describe(Fields& f) override { DescribeNodes(f, /*formerNameOfOldNodes=*/"_branchNodes"); }

    bool IsEmpty() const { return Nodes().empty(); }

    bool IsMasterBranch() const;
    std::optional<std::string> TryGetParentGuid() const;

    void AddNode(const Ref<AudioNode>& newNode) { m_sparseNodes.nodes.push_back(newNode); }

    void SetBranchNodes(std::vector<Ref<AudioNode>> branchNodes);

private:
    void OnBeforeSerialize() override { ConvertOldNodesToSparseNodes(); }

    void ConvertOldNodesToSparseNodes() override;
};

}  // namespace game::audio

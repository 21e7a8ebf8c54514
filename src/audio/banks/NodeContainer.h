// NodeContainer: a content file that holds one branch of audio nodes, in the current or the legacy form.
// A file with an unusable node is refused as a whole: the problem is reported, and the container stays empty.
#pragma once
#include "audio/nodes/StoredNodes.h"
#include "engine/scene/Assets.h"

namespace game::audio {

class AudioNode;
class OldAudioNode;

class NodeContainer : public ConfigAsset {
public:
    void OnEnabled() override;

    const std::vector<Ref<AudioNode>>& Nodes() const { return m_sparseNodes.nodes; }  // The root comes first.

    Ref<AudioNode> TryGetRootNode() const { return Nodes().empty() ? nullptr : Nodes().front(); }

    bool IsBroken() const { return m_isBroken; }

    Json Save();  // Returns the content file.

protected:
    void DescribeNodes(Fields& f, const char* formerNameOfOldNodes);
    virtual void OnBeforeSerialize() = 0;
    virtual void ConvertOldNodesToSparseNodes();
    void SortNodesAfterRoot();

    StoredNodes<OldAudioNode> m_oldNodes;
    StoredNodes<AudioNode> m_sparseNodes;

private:
    bool m_isBroken = false;
};

}  // namespace game::audio

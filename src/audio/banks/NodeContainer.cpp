/*
 * Brings stored nodes into the current form after reading and writes the container back as a
 * content file. Derived classes supply Describe and OnBeforeSerialize, which Save calls in the
 * reverse order.
 */
#include "audio/banks/NodeContainer.h"

#include "audio/legacy/OldAudioNode.h"
#include "audio/nodes/AudioNode.h"

namespace game::audio {

void NodeContainer::DescribeNodes(Fields& f, const char* formerNameOfOldNodes) {
    f.Former(formerNameOfOldNodes, m_oldNodes)("_oldNodes", m_oldNodes)("_sparseNodes", m_sparseNodes);
}

void NodeContainer::OnEnabled() {
    for (auto* problems : {&m_oldNodes.problems, &m_sparseNodes.problems}) {
        // The exchange empties the list, so a problem is reported once.
        for (auto& problem : std::exchange(*problems, {})) {
            Assets::Report(Path() + ": " + problem);
            m_isBroken = true;
        }
    }
    if (!m_isBroken) return ConvertOldNodesToSparseNodes();
    m_oldNodes = {};
    m_sparseNodes = {};
}

void NodeContainer::ConvertOldNodesToSparseNodes() {
    for (auto& oldNode : m_oldNodes.nodes) m_sparseNodes.nodes.push_back(oldNode->ConvertToSparseNode());
    m_oldNodes = {};
}

void NodeContainer::SortNodesAfterRoot() {
    auto& nodes = m_sparseNodes.nodes;
    if (nodes.empty()) return;
    std::stable_sort(nodes.begin() + 1, nodes.end(), [](auto& a, auto& b) { return a->NodeGUID < b->NodeGUID; });
}

Json NodeContainer::Save() {
    // Must run before Describe, which writes the fields as they are.
    OnBeforeSerialize();
    auto type = TypeName(typeid(*this));
    // Cuts the namespace: "game::audio::AudioBundle" becomes "AudioBundle". Without a colon, npos
    // + 1 wraps to 0 and nothing is erased.
    type.erase(0, type.rfind(':') + 1);
    Json json;
    Fields fields(Fields::Writing{json});
    fields("asset", type);
    Describe(fields);
    return json;
}

}  // namespace game::audio

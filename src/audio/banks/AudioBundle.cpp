/*
 * Merges the nodes of a bundle into the hierarchy of a player and takes them out again. LoadInto
 * hands the work to BundleLoad, which places nodes in passes and names the sound bank after the
 * bundle's root; that name then registers the bundle with the SoundBankManager. UnloadFrom goes
 * the other way: it collects the nodes at or below the bundle, notes their banks, removes the
 * nodes from the leaves up and unloads the banks last. Both directions rely on SourceAudioBundle,
 * which LoadInto and SetNodes write into the nodes.
 */
#include "audio/banks/AudioBundle.h"

#include <fmt/format.h>

#include "audio/banks/SoundBankManager.h"
#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioCoreSettings.h"
#include "audio/player/AudioPlayer.h"

namespace game::audio {

CONFIG_ASSET(AudioBundle);

namespace {

using Nodes = std::vector<Ref<AudioNode>>;

// fmt::format_string lets the compiler check the text against the arguments, so the text must be
// known at compile time.
template <class... A> void ReportInfo(fmt::format_string<A...> text, A&&... values) {
    Logger::logger().Info(fmt::format(text, std::forward<A>(values)...));
}

template <class... A> void ReportWarning(fmt::format_string<A...> text, A&&... values) {
    Logger::logger().Warning(fmt::format(text, std::forward<A>(values)...));
}

template <class... A> void ReportError(fmt::format_string<A...> text, A&&... values) {
    Logger::logger().Error(fmt::format(text, std::forward<A>(values)...));
}

std::string BankOf(const AudioNode& node) { return node.GetCombinedValue(StringParameter::SoundBankName); }

// Adds the nodes of one bundle to a hierarchy, each after its parent, whatever their order in the file is.
class BundleLoad {
public:
    // Works on a copy of the bundle's node list, because TakePlaceableNodes erases from it.
    BundleLoad(const AudioBundle& bundle, Hierarchy& hierarchy)
        : m_name(bundle.Path()), m_target(bundle.ParentGUID()), m_hierarchy(hierarchy), m_remaining(bundle.Nodes()) {
        // When two nodes of the hierarchy share a GUID, the first one stays in m_known, and
        // children of the bundle are attached to that one.
        for (auto& node : hierarchy.Nodes())
            if (!m_known.try_emplace(node->NodeGUID, node).second)
                ReportWarning("Active hierarchy has a duplicate GUID for node {} GUID: {} ", node->Name(),
                              node->NodeGUID);
    }

    // Returns the name of the bundle's sound bank, which is empty when its root was not added.
    std::string Run() {
        // The check comes before the first Add, so a bundle without its target leaves the
        // hierarchy as it was. An empty target belongs to a master bundle and needs no lookup.
        if (!m_target.empty() && !m_known.contains(m_target)) {
            ReportError(
                "AudioBundle {} loading failed, target AudioNode GUID: {} missing from active AudioPlayer Hierarchy",
                m_name, m_target);
            return "";
        }
        // Each pass can make parents known for the next one. With the file order C (below B), B
        // (below A), A (a root), the passes take A, then B, then C, and the empty fourth pass ends
        // the loop. What is still in m_remaining then has no reachable parent.
        for (Nodes pass; !(pass = TakePlaceableNodes()).empty();) Add(std::move(pass));
        ReportOutcome();
        ReportRoots();
        return m_bankName;
    }

private:
    // A node is known only from the next pass on, so that it is in the hierarchy before its children are.
    Nodes TakePlaceableNodes() {
        Nodes placeable;
        std::erase_if(m_remaining, [&](auto& node) {
            // A node whose own GUID is known is taken too, even if its parent is missing. Add then
            // counts it as already loaded instead of leaving it behind as a failure.
            bool canBePlaced =
                node->IsRootNode() || m_known.contains(node->ParentGUID) || m_known.contains(node->NodeGUID);
            if (canBePlaced) placeable.push_back(node);
            return canBePlaced;
        });
        return placeable;
    }

    void Add(Nodes pass) {
        // Nodes of one pass never wait for each other, so they can be sorted freely. This sets the
        // order in which siblings reach the hierarchy, and ties keep their file order.
        std::stable_sort(pass.begin(), pass.end(), &AudioNode::ComesBefore);
        for (auto& node : pass) {
            // The GUID must exist before the next line uses it as the key.
            node->CreateNodeGUIDIfEmpty();
            if (m_known.try_emplace(node->NodeGUID, node).second)
                Add(node);
            else
                ++m_alreadyLoaded;
        }
    }

    // Runs once for each newly known GUID. The lookup with at() relies on TakePlaceableNodes,
    // which lets a new node that is no root through only when its parent is known.
    void Add(const Ref<AudioNode>& node) {
        m_masterRoots += node->IsRootNode();
        // The first node directly below the target names the bank: a root "Music" with GUID "a1"
        // gives "AudioBundle_Music_a1". The name is set before the parameter is written, so the
        // root carries it as well. Further roots are only counted, for ReportRoots.
        if (node->ParentGUID == m_target && ++m_bundleRoots == 1)
            m_bankName = fmt::format("AudioBundle_{}_{}", node->Name(), node->NodeGUID);
        if (!m_bankName.empty())
            node->SetParameterValueAndEnable(StringParameter::SoundBankName, m_bankName, /*runtimeOnly=*/true);
        m_hierarchy.AddNode(node, node->IsRootNode() ? nullptr : m_known.at(node->ParentGUID));
        ++m_added;
    }

    void ReportOutcome() const {
        // Run has already made sure that a target that is not empty is in m_known, so at() finds
        // it here.
        auto place = m_target.empty() ? "new master hierarchy"
                                      : fmt::format("hierarchy under {} ({})", m_known.at(m_target)->Name(), m_target);
        for (auto& node : m_remaining)
            ReportWarning("Parent node not found for {} with ParentGUID: {} and NodeGUID: {}", node->Name(),
                          node->ParentGUID, node->NodeGUID);
        if (!m_remaining.empty())
            ReportError("AudioBundle {} loaded with errors. {} nodes failed. {} already loaded. Added {} nodes to {}",
                        m_name, m_remaining.size(), m_alreadyLoaded, m_added, place);
        else if (m_alreadyLoaded > 0)
            ReportInfo("AudioBundle {} already loaded. {} nodes already loaded. Added {} nodes to {}", m_name,
                       m_alreadyLoaded, m_added, place);
        else
            ReportInfo("AudioBundle {} loaded. Added {} nodes to {}", m_name, m_added, place);
    }

    void ReportRoots() const {
        // Loading a bundle a second time adds no root either, but then m_alreadyLoaded is above
        // zero and nothing is reported.
        if (m_bundleRoots == 0 && m_alreadyLoaded == 0)
            ReportError("AudioBundle loading failed. Bundle root node not found in AudioBundle {}", m_name);
        if (m_bundleRoots > 1)
            ReportError("More than one bundle root nodes ({}) in AudioBundle {} (Audio editing or data error)",
                        m_bundleRoots, m_name);
        if (m_masterRoots > 1)
            ReportError("More than one master bundle root nodes ({}) in AudioBundle {} (Audio editing or data error)",
                        m_masterRoots, m_name);
    }

    std::string m_name, m_target, m_bankName;
    Hierarchy& m_hierarchy;
    Nodes m_remaining;
    // Maps a GUID to its node, for the nodes that were in the hierarchy at the start and those
    // added since.
    std::unordered_map<std::string, Ref<AudioNode>> m_known;
    int m_added = 0, m_alreadyLoaded = 0, m_bundleRoots = 0, m_masterRoots = 0;
};

// Walks up the parents until a node from this bundle turns up or the root is passed. A node of
// another bundle therefore counts as well when it hangs below this one.
bool IsAtOrBelow(const AudioBundle& bundle, const Ref<AudioNode>& node) {
    return node && (node->SourceAudioBundle.Lock().Ptr() == &bundle || IsAtOrBelow(bundle, node->Parent()));
}

// Removes children before their parents. Nodes that still have other children stay in the list.
void RemoveLeavesFirst(Hierarchy& hierarchy, Nodes& doomed) {
    // Counts the children in the whole hierarchy, not just among the doomed nodes, so a child that
    // is to stay keeps its parent in place.
    std::unordered_map<std::string, int> childCounts;
    for (auto& node : hierarchy.Nodes()) ++childCounts[node->ParentGUID];
    auto removeIfLeaf = [&](const Ref<AudioNode>& node) {
        if (childCounts[node->NodeGUID] > 0) return false;
        --childCounts[node->ParentGUID];
        hierarchy.RemoveNode(node);
        return true;
    };
    // One sweep may free nodes that it has already passed. For a chain A > B > C listed in that
    // order, the sweeps remove C, then B, then A, and the fourth finds nothing and stops. Listed
    // as C, B, A, they all go in the first sweep.
    while (std::erase_if(doomed, removeIfLeaf) > 0) {}
}

}  // namespace

void AudioBundle::Describe(Fields& f) {
    f("_parentGUID", m_parentGUID);
    DescribeNodes(f, /*formerNameOfOldNodes=*/"_nodes");
    f("_audioContents", AudioContents);
}

void AudioBundle::OnBeforeSerialize() {
    // The conversion has to come first, because ParentGUID reads the first current node. Sorting
    // leaves that node in front.
    ConvertOldNodesToSparseNodes();
    m_parentGUID = ParentGUID();
    SortNodesAfterRoot();
}

const std::string& AudioBundle::ParentGUID() const {
    // The stored GUID counts only while there are no nodes; otherwise the root decides.
    return Nodes().empty() ? m_parentGUID : Nodes().front()->ParentGUID;
}

void AudioBundle::SetNodes(const Ref<AudioNode>& rootNode, std::vector<Ref<AudioNode>> newAudioNodes) {
    // Sorting by GUID makes the result independent of the order in which the caller collected the
    // nodes.
    std::ranges::stable_sort(newAudioNodes, {}, [](auto& node) { return node->NodeGUID; });
    auto& nodes = m_sparseNodes.nodes = {rootNode};
    std::set<std::string> known{rootNode->NodeGUID};
    // Repeats until a sweep adds nothing. With a root R and the sorted nodes a (below b) and b
    // (below R), the first sweep adds b, the second a, and the third ends the loop. A node whose
    // GUID is already known, such as the root itself, is not added twice.
    for (std::size_t before = 0; before < nodes.size();) {
        before = nodes.size();
        for (auto& node : newAudioNodes)
            if (known.contains(node->ParentGUID) && known.insert(node->NodeGUID).second) nodes.push_back(node);
    }
    if (newAudioNodes.size() > nodes.size())
        ReportError("AudioBundle {} SetNodes failed. Parents not found for {} nodes.", Path(),
                    newAudioNodes.size() - nodes.size());
    for (auto& node : nodes) node->SourceAudioBundle = Ref(this);
}

void AudioBundle::LoadInto(AudioPlayer& audioPlayer) {
    // Without a root it would pass for a master bundle and empty the player's hierarchy.
    if (Nodes().empty())
        return ReportError("AudioBundle loading failed. Bundle root node not found in AudioBundle {}", Path());
    if (IsMasterBundle()) {
        // The reset must precede BundleLoad, which reads the existing nodes in its constructor.
        audioPlayer.SetHierarchy(New<Hierarchy>());
        ReportInfo("Loading Master AudioBundle {}. AudioPlayer hierarchy reset to load a new hierarchy", Path());
    }
    for (auto& node : Nodes()) {
        node->SourceAudioBundle = Ref(this);
        node->UpdateOutputAudioMixerGroup(*audioPlayer.Settings());
    }
    auto bankName = BundleLoad(*this, *audioPlayer.GetHierarchy()).Run();
    // The name is empty when the target was missing or the root was already loaded, and an earlier
    // registration then stays untouched.
    if (!bankName.empty()) audioPlayer.GetSoundBankManager()->RegisterAudioBundle(bankName, this);
}

void AudioBundle::UnloadFrom(AudioPlayer& audioPlayer) {
    auto hierarchy = audioPlayer.GetHierarchy();
    // The nodes are collected first, so that nothing is removed from the hierarchy while it is
    // being walked.
    std::vector<Ref<AudioNode>> doomed;
    std::vector<std::string> banks;
    for (auto& node : hierarchy->Nodes()) {
        if (!IsAtOrBelow(*this, node)) continue;
        doomed.push_back(node);
        // Notes a bank only where it differs from the parent's. Going down a branch with the banks
        // X, X, Y below a node of bank W, this adds X once and Y once. It has to happen while the
        // parents are still in place.
        if (auto parent = node->Parent(); !parent || BankOf(*parent) != BankOf(*node)) banks.push_back(BankOf(*node));
    }
    auto total = doomed.size();
    RemoveLeavesFirst(*hierarchy, doomed);
    if (doomed.empty())
        ReportInfo("AudioBundle {} unloaded. Unloaded nodes: {}, soundbanks to unload: {}", Path(), total,
                   banks.size());
    else
        ReportError("AudioBundle {} unloading failed. Unloaded nodes: {}, failed nodes: {}, soundbanks to unload: {}",
                    Path(), total - doomed.size(), doomed.size(), banks.size());
    for (auto& bank : banks) audioPlayer.GetSoundBankManager()->UnloadSoundBank(bank);
}

bool AudioBundle::IsLoadedIn(const AudioPlayer& audioPlayer) const {
    auto& loaded = audioPlayer.GetHierarchy()->Nodes();
    // Looks for the root alone, so a bundle counts as loaded even if some of its other nodes could
    // not be placed.
    return !Nodes().empty() && std::find(loaded.begin(), loaded.end(), Nodes().front()) != loaded.end();
}

Ref<AudioContent> AudioBundle::TryGetAudioContent(const std::string& audioClipKey) const {
    for (auto& content : AudioContents)
        if (content && content->AudioClipKey() == audioClipKey) return content;
    return nullptr;
}

Ref<Sound> AudioBundle::TryGetAudioClip(const std::string& audioClipKey) const {
    auto content = TryGetAudioContent(audioClipKey);
    return content ? content->AudioClip() : nullptr;
}

}  // namespace game::audio

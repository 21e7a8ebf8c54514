/*
 * Mutes and solos nodes by adding and removing volume modifiers, telling its own from authored
 * ones by their origin. Changes go through RealtimeParameters to the node, and the index
 * m_modifiers follows when OnNodeNodeMixerDataChanged runs for that node. The queries read that
 * index, walking up the parents where a whole branch matters.
 */
#include "audio/nodes/NodeMixer.h"

#include <fmt/format.h>

#include "audio/nodes/AudioNode.h"
#include "audio/nodes/RealtimeParameters.h"

namespace game::audio {

using enum ParameterModifier::Origin;

int NodeMixer::Count(Origin origin, const AudioNode* onlyOfNode) const {
    return static_cast<int>(std::ranges::count_if(m_modifiers, [&](auto& entry) {
        return entry.modifier->GetOrigin() == origin && (!onlyOfNode || entry.node.Ptr() == onlyOfNode);
    }));
}

void NodeMixer::AddNodeMuteModifier(AudioNode& node, Origin origin) {
    // One modifier per origin and node is enough, so muting twice adds nothing. A user mute and a
    // solo mute can still coexist on a node.
    if (Count(origin, &node) > 0) return;
    RealtimeParameters::AddParameterModifier(node, FloatParameter::Volume, origin)->SetInitialInputValue(node, 0);
}

void NodeMixer::RemoveModifiers(Origin origin, const AudioNode* onlyOfNode) {
    for (auto& [node, modifier] : std::vector(m_modifiers))  // Each removal changes the index.
        if (modifier->GetOrigin() == origin && (!onlyOfNode || node.Ptr() == onlyOfNode))
            RealtimeParameters::RemoveParameterModifier(*node, modifier);
}

void NodeMixer::Mute(AudioNode& node) {
    AddNodeMuteModifier(node, NodeMixerUserMute);
    // Muting the soloed node or one of its ancestors would silence the solo, so the solo ends.
    // Muting a node elsewhere keeps it.
    if (IsInMutedBranch(GetSoloedNode())) StopSoloing();
}

void NodeMixer::Unmute(AudioNode& node) {
    RemoveModifiers(NodeMixerUserMute, &node);
    // If the node is still silent without its own mute, a solo or a muted ancestor is the cause.
    // The solo ends, but an ancestor's user mute stays.
    if (IsInMutedBranch(&node)) StopSoloing();
}

void NodeMixer::Solo(AudioNode& soloedAudioNode) {
    StopSoloing();
    // With A and B under the root and A1 and A2 under A, soloing A1 mutes A2, then B. The path
    // itself gets no mute.
    for (Ref<AudioNode> node = &soloedAudioNode; node->Parent(); node = node->Parent())
        for (auto& sibling : node->Parent()->Children())
            if (sibling != node) AddNodeMuteModifier(*sibling, NodeMixerSoloMute);
    // This modifier gets no further input and serves as the marker that GetSoloedNode looks for.
    RealtimeParameters::AddParameterModifier(soloedAudioNode, FloatParameter::Volume, NodeMixerSoloedNode);
}

void NodeMixer::StopSoloing() {
    RemoveModifiers(NodeMixerSoloMute);
    RemoveModifiers(NodeMixerSoloedNode);
}

void NodeMixer::DiscardChanges() {
    StopSoloing();
    RemoveModifiers(NodeMixerUserMute);
    RemoveModifiers(NodeMixerMixLevel);
}

bool NodeMixer::IsMuted(const AudioNode& node) const {
    return Count(NodeMixerUserMute, &node) + Count(NodeMixerSoloMute, &node) > 0;
}

bool NodeMixer::IsInMutedBranch(const Ref<AudioNode>& node) const {
    return node && (IsMuted(*node) || IsInMutedBranch(node->Parent()));
}

bool NodeMixer::IsInSoloedBranch(const Ref<AudioNode>& node) const {
    auto soloed = GetSoloedNode();
    return node && soloed && (node == soloed || node->IsDescendantOf(*soloed));
}

Ref<AudioNode> NodeMixer::GetSoloedNode() const {
    for (auto& [node, modifier] : m_modifiers)
        if (modifier->GetOrigin() == NodeMixerSoloedNode) return node;
    return nullptr;
}

// Solo mutes only follow from a solo. A solo with three muted siblings has four entries, and 4 > 3
// reports a change.
bool NodeMixer::IsMixingChanged() const { return std::ssize(m_modifiers) > Count(NodeMixerSoloMute); }

std::string NodeMixer::GetMixingStatusText() const {
    constexpr std::pair<Origin, const char*> CHANGES[] = {
        {NodeMixerSoloedNode, "solo"}, {NodeMixerUserMute, "mute"}, {NodeMixerMixLevel, "mix"}};
    // One solo and two user mutes give "NodeMixer: 3 changes (solo, mute)".
    int count = 0;
    std::vector<const char*> words;
    for (auto [origin, word] : CHANGES) {
        count += Count(origin);
        if (Count(origin) > 0) words.push_back(word);
    }
    auto text = fmt::format("NodeMixer: {} {} ", count, count == 1 ? "change" : "changes");
    return words.empty() ? text : fmt::format("{}({})", text, fmt::join(words, ", "));
}

void NodeMixer::OnNodeNodeMixerDataChanged(AudioNode& node) {
    // Dropping the node's old entries first keeps repeated notifications from duplicating them.
    RemoveNode(node);
    for (auto& modifier : node.ParameterModifiers)
        if (modifier->GetOrigin() != Editor) m_modifiers.push_back({&node, modifier});
}

void NodeMixer::RemoveNode(const AudioNode& node) {
    std::erase_if(m_modifiers, [&](auto& entry) { return entry.node.Ptr() == &node; });
}

}  // namespace game::audio

// NodeMixer: lets a tool mute branches and solo one node. It works only through volume modifiers on the nodes.
#pragma once
#include "audio/nodes/ParameterModifier.h"

namespace game::audio {

class NodeMixer {
public:
    // Either of these ends a solo that it contradicts.
    void Mute(AudioNode& node);
    void Unmute(AudioNode& node);

    void Solo(AudioNode& soloedAudioNode);  // Mutes the siblings of the node and of each of its ancestors.
    void StopSoloing();
    void DiscardChanges();

    bool IsMuted(const AudioNode& node) const;
    bool IsInMutedBranch(const Ref<AudioNode>& node) const;
    bool IsInSoloedBranch(const Ref<AudioNode>& node) const;
    Ref<AudioNode> GetSoloedNode() const;
    bool IsMixingChanged() const;
    std::string GetMixingStatusText() const;

    // Nodes keep the index up to date. A node that detaches and attaches again keeps its mutes.
    void OnNodeNodeMixerDataChanged(AudioNode& node);
    void RemoveNode(const AudioNode& node);

private:
    using Origin = ParameterModifier::Origin;

    struct Entry {
        Ref<AudioNode> node;
        Ref<ParameterModifier> modifier;
    };

    int Count(Origin origin, const AudioNode* onlyOfNode = nullptr) const;
    void AddNodeMuteModifier(AudioNode& node, Origin origin);
    void RemoveModifiers(Origin origin, const AudioNode* onlyOfNode = nullptr);

    std::vector<Entry> m_modifiers;  // The modifiers of attached nodes that were not authored.
};

}  // namespace game::audio

// AudioBundle: a branch of the audio tree together with its clips. The master bundle carries the base of the tree, and
// other bundles hang below one of its nodes. Load and unload them through AudioManager. The stored form: README.md.
#pragma once
#include "audio/banks/AudioContent.h"
#include "audio/banks/NodeContainer.h"

namespace game::audio {

class AudioPlayer;

class AudioBundle : public NodeContainer {
public:
    void Describe(Fields& f) override;

    const std::string& ParentGUID() const;  // The node that the root hangs below.

    bool IsMasterBundle() const { return ParentGUID().empty(); }

    // Takes the nodes that descend from the root, each after its parent.
    void SetNodes(const Ref<AudioNode>& rootNode, std::vector<Ref<AudioNode>> newAudioNodes);

    void LoadInto(AudioPlayer& audioPlayer);    // A master bundle replaces the player's whole hierarchy.
    void UnloadFrom(AudioPlayer& audioPlayer);  // Bundles that were loaded below this one leave with it.
    bool IsLoadedIn(const AudioPlayer& audioPlayer) const;

    Ref<AudioContent> TryGetAudioContent(const std::string& audioClipKey) const;
    Ref<Sound> TryGetAudioClip(const std::string& audioClipKey) const;

    std::vector<Ref<AudioContent>> AudioContents;

private:
    void OnBeforeSerialize() override;

    std::string m_parentGUID;
};

}  // namespace game::audio

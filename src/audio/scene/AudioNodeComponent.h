// AudioNodeComponent: shows one audio node as a scene object, so that the scene tree mirrors the audio tree.
#pragma once
#include "engine/scene/Component.h"

namespace game::audio {

class AudioNode;

class AudioNodeComponent : public Component {
public:
    AudioNodeComponent();

    static void DiscardAllBelow(const Entity& root);
    static std::string FindCommonStartingSubstring(const std::string& a, const std::string& b);
    // Proposes a name that fits the children of a new node or, when it has none, its siblings.
    static std::string GetNameForNewAudioNode(const AudioNodeComponent& newAudioNode);

    void OnAwake() override;
    void OnDestroyed() override;

    const Ref<AudioNode>& Node() const { return m_node; }

    void SetNode(const Ref<AudioNode>& node);  // The node refers back to this component as its inspector.

    Ref<AudioNodeComponent> GetParentComponent() const;
    Ref<AudioNodeComponent> GetRootComponent();
    int GetChildCount() const;  // Only children that show a node count.

    bool Discarded = false;  // The whole mirror is being rebuilt, so this one's end is not reported to the hierarchy.

private:
    Ref<AudioNode> m_node;
};

// Keeps the object of a node active exactly while that node's branch switch is active.
class BranchSwitchComponent : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    void OnDestroyed() override { m_subscription.Dispose(); }

    bool IsActive() const;

private:
    void UpdateSwitchSceneObject();

    Token m_subscription;
};

}  // namespace game::audio

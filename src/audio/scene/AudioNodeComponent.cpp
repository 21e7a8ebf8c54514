/*
 * Ties scene objects to audio nodes in both directions, proposes names for new nodes, and lets a
 * node's branch switch show or hide its object. A component starts with a node of its own; SetNode
 * replaces it and sets the node's Inspector, through which the parent of a playback instance is
 * found. Components must be marked with DiscardAllBelow before a mirror is torn down, or
 * OnDestroyed reports each of them to its node's hierarchy as a deletion.
 */
#include "audio/scene/AudioNodeComponent.h"

#include <fmt/format.h>

#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"

namespace game::audio {

COMPONENT(AudioNodeComponent);
COMPONENT(BranchSwitchComponent);

namespace {

using Names = std::vector<std::string>;

constexpr const char* DIGITS = "0123456789";

// A name without digits is returned whole, because substr accepts npos as its length.
std::string LeadingNonDigits(const std::string& name) { return name.substr(0, name.find_first_of(DIGITS)); }

// For a name made of digits only, find_last_not_of gives npos, and adding 1 wraps to 0, so the
// whole name is returned.
std::string TrailingDigits(const std::string& name) { return name.substr(name.find_last_not_of(DIGITS) + 1); }

std::string CommonPrefix(const Names& names) {
    auto prefix = names.front();
    for (auto& name : names) prefix = AudioNodeComponent::FindCommonStartingSubstring(prefix, name);
    return prefix;
}

// The list must not be empty. Children "wind_01" and "wind_02" share "wind_0"; without its
// trailing digit and the underscore that leaves "wind". With no underscore before the digits, the
// shared prefix stays as it is: "hit1" and "hit12" give "hit1".
std::string NameAbove(const Names& children) {
    auto prefix = CommonPrefix(children);
    auto stem = prefix.substr(0, prefix.size() - TrailingDigits(prefix).size());
    return stem.ends_with('_') ? stem.substr(0, stem.size() - 1) : prefix;
}

std::string NameBeside(const Names& siblings) {
    std::set<std::string> stems;
    Names numbers;
    for (auto& name : siblings) {
        stems.insert(LeadingNonDigits(name));
        if (auto number = TrailingDigits(name); !number.empty()) numbers.push_back(number);
    }
    auto prefix = CommonPrefix(siblings);
    // Numbering continues only when all siblings have the same text before their first digit.
    // After "step_01" and "step_02" comes "step_03": the value follows the last numbered sibling
    // in order, and the padding takes the width of the first.
    if (!numbers.empty() && stems.size() == 1) {
        int64_t next = ParseInteger(numbers.back()).value_or(0) + int64_t(1);
        return fmt::format("{}{:0{}}", LeadingNonDigits(prefix), next, numbers.front().size());
    }
    if (siblings.size() > 1 && !prefix.empty()) return prefix;
    // A lone sibling without a number lends its name up to the last underscore, so "wind_soft"
    // gives "wind_".
    auto underscore = siblings.front().rfind('_');
    return underscore == std::string::npos ? siblings.front() : siblings.front().substr(0, underscore + 1);
}

Ref<BranchSwitch> SwitchShownOn(const Component& component) {
    auto inspector = component.Find<AudioNodeComponent>();
    return inspector ? inspector->Node()->Switch : nullptr;
}

}  // namespace

AudioNodeComponent::AudioNodeComponent() : m_node(New<AudioNode>()) {}

void AudioNodeComponent::OnAwake() { SetNode(m_node); }

void AudioNodeComponent::OnDestroyed() {
    if (auto hierarchy = m_node->GetHierarchy(); hierarchy && !Discarded) hierarchy->MarkInspectorDeletion(*m_node);
}

void AudioNodeComponent::SetNode(const Ref<AudioNode>& node) {
    m_node = node;
    m_node->Inspector = Ref(this);
}

void AudioNodeComponent::DiscardAllBelow(const Entity& root) {
    for (auto& component : root.FindAllInChildren<AudioNodeComponent>(Include::Inactive)) component->Discarded = true;
}

Ref<AudioNodeComponent> AudioNodeComponent::GetParentComponent() const {
    // A playback instance whose parent is no instance takes the parent from the node tree, by way
    // of the parent's inspector. Otherwise the scene tree decides.
    if (auto parent = m_node->Parent(); parent && m_node->IsPlaybackInstance && !parent->IsPlaybackInstance)
        return parent->Inspector.Lock();
    auto above = Owner()->Parent();
    return above ? above->Find<AudioNodeComponent>() : nullptr;
}

Ref<AudioNodeComponent> AudioNodeComponent::GetRootComponent() {
    auto parent = GetParentComponent();
    return parent ? parent->GetRootComponent() : Ref(this);
}

int AudioNodeComponent::GetChildCount() const {
    auto showsNode = [](const Ref<Entity>& child) { return !!child->Find<AudioNodeComponent>(); };
    return static_cast<int>(std::ranges::count_if(Owner()->Children(), showsNode));
}

std::string AudioNodeComponent::FindCommonStartingSubstring(const std::string& a, const std::string& b) {
    return {a.begin(), std::ranges::mismatch(a, b).in1};
}

std::string AudioNodeComponent::GetNameForNewAudioNode(const AudioNodeComponent& newAudioNode) {
    Names names;
    for (auto& child : newAudioNode.Owner()->Children()) names.push_back(child->Name());
    if (!names.empty()) return NameAbove(names);

    auto parent = newAudioNode.GetParentComponent();
    if (!parent) return AudioNode::DEFAULT_NODE_NAME;
    for (auto& child : parent->Owner()->Children())
        if (auto sibling = child->Find<AudioNodeComponent>(); sibling && sibling.Ptr() != &newAudioNode)
            names.push_back(sibling->Node()->Name());
    return names.empty() ? parent->Node()->Name() + "_" : NameBeside(names);
}

void BranchSwitchComponent::OnEnabled() {
    // OnDisabled can leave the subscription in place, so it is dropped here before a new one is
    // made.
    m_subscription.Dispose();
    if (auto branchSwitch = SwitchShownOn(*this))
        m_subscription = branchSwitch->OnBranchSwitchUpdated.Add(this, &BranchSwitchComponent::UpdateSwitchSceneObject);
    UpdateSwitchSceneObject();
}

// When the switch itself has hidden the object, it must still be able to show it again.
void BranchSwitchComponent::OnDisabled() {
    if (IsActive() || !IsEnabled()) m_subscription.Dispose();
}

// An object without a node component, or whose node has no switch, counts as inactive and is
// therefore hidden.
bool BranchSwitchComponent::IsActive() const {
    auto branchSwitch = SwitchShownOn(*this);
    return branchSwitch && branchSwitch->IsActive();
}

void BranchSwitchComponent::UpdateSwitchSceneObject() { Owner()->SetActive(IsActive()); }

}  // namespace game::audio

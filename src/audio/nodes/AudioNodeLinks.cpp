// What an audio node does while it is part of a hierarchy: it registers its events, modifiers and playback.
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/playback/PostResult.h"

namespace game::audio {
namespace {

// Stopping a playback removes it from the lists of the nodes, and may free it.
template <class T> std::vector<Ref<T>> Snapshot(const std::vector<T*>& active) {
    return {active.begin(), active.end()};
}

template <class T> bool RemoveOne(std::vector<T*>& list, T* item) {
    auto found = std::find(list.begin(), list.end(), item);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

}  // namespace

Ref<Hierarchy> AudioNode::AttachedHierarchy() const { return m_isAttachedToHierarchy ? GetHierarchy() : nullptr; }

void AudioNode::AttachToHierarchy(const Ref<Hierarchy>& hierarchy) {
    CreateNodeGUIDIfEmpty();
    if (hierarchy != GetHierarchy()) {
        DetachFromHierarchy();
        m_hierarchy = hierarchy;
    }
    if (!hierarchy || std::exchange(m_isAttachedToHierarchy, true)) return;
    for (auto& action : NodeActions) hierarchy->AddNodeAction(action, this);
    hierarchy->RegisterNodeAudioClip(AudioClipKey, this);
    OnParameterModifiersChanged();
    for (auto& modifier : ParameterModifiers)
        modifier->SetInputValueForNode(*this, modifier->InitialInputValue(), /*transitionSeconds=*/0);
    if (auto parent = Parent()) {
        auto& siblings = parent->m_children;
        siblings.insert(std::upper_bound(siblings.begin(), siblings.end(), Ref(this), &ComesBefore), this);
    }
    hierarchy->RequestHierarchyUpdate();
}

void AudioNode::DetachFromHierarchy() {
    Ref<AudioNode> self = this;  // The parent may hold the last reference.
    RemoveParameterModifierTriggers();
    if (auto hierarchy = AttachedHierarchy()) {
        for (auto& action : NodeActions) hierarchy->RemoveNodeAction(action);
        hierarchy->NodeMixer.RemoveNode(*this);
        hierarchy->UnregisterNodeAudioClip(AudioClipKey, self);
    }
    m_isAttachedToHierarchy = false;
    InvalidateCombinedValues();
    if (auto parent = Parent()) std::erase(parent->m_children, self);
    StopAllPlayback();  // This comes last, so that a listener cannot post into the node again.
}

void AudioNode::OnBranchSwitchUpdated() {
    if (IsActiveBranch())
        AttachToHierarchy(GetHierarchy());
    else if (m_isAttachedToHierarchy)
        DetachFromHierarchy();
}

Ref<NodeAction> AudioNode::AddNewNodeAction() {
    auto action = NodeActions.emplace_back(New<NodeAction>());
    action->ExecutedAction = GetNodeActionForPlayType(DefaultPlayType);
    action->SetNode(this);
    return action;
}

void AudioNode::RenameNodeAction(const Ref<NodeAction>& nodeAction, const std::string& newName) {
    auto hierarchy = AttachedHierarchy();
    if (hierarchy) hierarchy->RemoveNodeAction(nodeAction);
    nodeAction->EventName = newName;
    if (hierarchy) hierarchy->AddNodeAction(nodeAction, this);
}

void AudioNode::RemoveNodeAction(Ref<NodeAction> nodeAction) {
    if (auto hierarchy = AttachedHierarchy()) hierarchy->RemoveNodeAction(nodeAction);
    std::erase(NodeActions, nodeAction);
}

void AudioNode::AddParameterModifier(const Ref<ParameterModifier>& modifier) {
    ParameterModifiers.push_back(modifier);
    OnParameterModifiersChanged();
}

void AudioNode::RemoveParameterModifier(Ref<ParameterModifier> modifier) {
    RemoveParameterModifierTriggers();
    std::erase(ParameterModifiers, modifier);
    OnParameterModifiersChanged();
}

void AudioNode::OnParameterModifiersChanged() {
    InvalidateCombinedValues();
    RemoveParameterModifierTriggers();
    AddParameterModifierTriggers();
    if (auto hierarchy = AttachedHierarchy()) hierarchy->NodeMixer.OnNodeNodeMixerDataChanged(*this);
}

void AudioNode::AddParameterModifierTriggers() {
    if (auto hierarchy = AttachedHierarchy())
        for (auto& modifier : ParameterModifiers) hierarchy->RealtimeParameters.AddTrigger(*this, modifier);
}

void AudioNode::RemoveParameterModifierTriggers() {
    if (auto hierarchy = AttachedHierarchy())
        for (auto& modifier : ParameterModifiers) hierarchy->RealtimeParameters.RemoveTrigger(*this, modifier);
}

bool AudioNode::HasChangingModifiers() const {
    return std::ranges::any_of(ParameterModifiers, [](auto& modifier) { return modifier->IsChanging(); });
}

void AudioNode::UpdateNodeModifiers(double clockNow) {
    for (auto& modifier : ParameterModifiers)
        if (modifier->UpdateChangingInputValue(clockNow)) modifier->UpdateOutputValue(*this);
}

std::vector<Ref<PostedAction>> AudioNode::GetPostedActionsForNodeAction(const NodeAction& nodeAction) const {
    auto posts = Snapshot(m_activePostedActions);
    std::erase_if(posts, [&](auto& posted) { return posted->ExecutedNodeAction().Ptr() != &nodeAction; });
    return posts;
}

std::vector<Ref<PostedAction>> AudioNode::GetPostedNodeActions() const {
    auto posts = Snapshot(m_activePostedActions);
    std::erase_if(posts, [&](auto& posted) { return posted->ExecutedNodeAction()->Node().Ptr() != this; });
    return posts;
}

// The post remembers the nodes, which also keeps them alive while a sound fades out of a bundle that was unloaded.
void AudioNode::RegisterNodePlaybackInstance(PostedAction& postedAction, PlaybackInstance& instance) {
    auto& registered = postedAction.m_registeredNodes;
    bool isFirst = ++postedAction.m_registeredInstances == 1;
    if (isFirst) registered.swap(m_spareNodeList);
    m_activePlaybackInstances.push_back(&instance);
    for (auto* node = ParentPtr(); node; node = node->ParentPtr()) {
        node->m_activePlaybackInstances.push_back(&instance);
        if (!isFirst && std::ranges::count(registered, node, &Ref<AudioNode>::Ptr)) continue;
        node->m_activePostedActions.push_back(&postedAction);
        registered.emplace_back(node);
    }
}

void AudioNode::UnregisterNodePlaybackInstance(PostedAction& postedAction, PlaybackInstance& endedInstance) {
    if (!RemoveOne(m_activePlaybackInstances, &endedInstance)) return;
    bool isLast = --postedAction.m_registeredInstances == 0;
    for (auto& node : postedAction.m_registeredNodes) {
        RemoveOne(node->m_activePlaybackInstances, &endedInstance);
        if (isLast) RemoveOne(node->m_activePostedActions, &postedAction);
    }
    if (!isLast) return;
    postedAction.m_registeredNodes.clear();
    postedAction.m_registeredNodes.swap(m_spareNodeList);
}

bool AudioNode::CountsTowardsLimit(IntParameter limit, const PostedAction& active, const PostedAction& nowPosted) {
    if (&active == &nowPosted) return false;  // A loop that restarts does not compete with itself.
    if (limit == IntParameter::MaxBranchInstances) return true;
    if (active.ExecutedNodeAction().Ptr() != nowPosted.ExecutedNodeAction().Ptr()) return false;
    return limit == IntParameter::MaxActionInstances || active.TrackedSceneObject() == nowPosted.TrackedSceneObject();
}

std::optional<int> AudioNode::IsNodePlaybackInstanceLimitReached(IntParameter limit,
                                                                 const PostedAction& nowPosted) const {
    int most = -1;
    if (limit == IntParameter::MaxBranchInstances && GetParameterEnabled(limit)) most = GetParameterValue(limit);
    if (limit == IntParameter::MaxActionInstances ||
        (limit == IntParameter::MaxActionInstancesPerSceneObject && nowPosted.TrackedSceneObject()))
        most = GetCombinedValue(limit);
    if (most < 0 || std::ssize(m_activePostedActions) < most) return std::nullopt;
    auto count = std::ranges::count_if(m_activePostedActions,
                                       [&](auto* active) { return CountsTowardsLimit(limit, *active, nowPosted); });
    return count < most ? std::nullopt : std::optional(static_cast<int>(count) - most);
}

void AudioNode::StopAllPostedActions(std::optional<float> fadeDurationOverride) {
    for (auto& posted : Snapshot(m_activePostedActions)) posted->StopAllPlayback(fadeDurationOverride);
}

void AudioNode::StopAllPlayback() {
    StopAllPostedActions({});
    for (auto& instance : Snapshot(m_activePlaybackInstances)) instance->Stop();
}

}  // namespace game::audio

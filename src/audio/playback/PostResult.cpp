/*
 * Passes calls on a post down to the instances it launched, and sums up their states in one
 * answer. A PostResult goes through its posted actions, and each of those through its own
 * instances. Ended instances stay listed, so the playback tests ask the instances themselves
 * instead of checking for an empty list.
 */
#include "audio/playback/PostResult.h"

#include "engine/scene/Entity.h"

namespace game::audio {

void PostedAction::Setup(const Ref<NodeAction>& executedNodeAction, const Ref<Entity>& trackedSceneObject) {
    m_executedNodeAction = executedNodeAction;
    // A post without an object leaves the reference empty, and HasTrackedSceneObjectEnded then
    // stays false.
    if (!trackedSceneObject) return;
    m_trackedSceneObject = trackedSceneObject;
    // A pooled object can return at the same address, so its life number is kept to tell one use
    // from the next.
    m_trackedLife = trackedSceneObject->Life();
}

void PostedAction::Clear() {
    IsCancelled = false;
    LaunchedPlaybackInstances.clear();
    OnPlaybackStarted = OnPlaybackEnded = {};
    PostPlayActionTime = 0;
    m_executedNodeAction = nullptr;
    m_trackedSceneObject = nullptr;
    m_realtimeParameterInputs.clear();
}

bool PostedAction::HasTrackedSceneObjectEnded() const {
    // The cell shows that an object was once set, even when the reference now tests as null
    // because the object is gone.
    bool hadObject = m_trackedSceneObject.GetCell();
    return hadObject && (!m_trackedSceneObject || m_trackedSceneObject->Life() != m_trackedLife);
}

bool PostedAction::HasPlayback() const {
    return std::ranges::any_of(LaunchedPlaybackInstances, [](auto& instance) { return instance->HasPlayback(); });
}

bool PostedAction::HasSomeOtherPlayback(const PlaybackInstance& thisPlaybackInstance) const {
    return std::ranges::any_of(LaunchedPlaybackInstances, [&](auto& instance) {
        return instance.Ptr() != &thisPlaybackInstance && instance->HasPlayback();
    });
}

void PostedAction::StopAllPlayback(std::optional<float> fadeDurationOverride) {
    Ref<PostedAction> self = this;  // A listener may drop the result that owns this post.
    // The flag is set before the loop, so a listener that runs during a stop already finds the
    // post cancelled.
    IsCancelled = true;
    for (auto& instance : LaunchedPlaybackInstances) instance->Stop(fadeDurationOverride);
}

void PostedAction::SetRealtimeParameterInput(const std::string& name, float inputValue, float transitionSeconds) {
    m_realtimeParameterInputs[name] = inputValue;
    for (auto& instance : LaunchedPlaybackInstances)
        instance->SetRealtimeParameterInputValue(name, inputValue, transitionSeconds);
}

bool PostResult::HasPlayback() const {
    return std::ranges::any_of(PostedActions, [](auto& posted) { return posted->HasPlayback(); });
}

bool PostResult::IsCancelled() const {
    // With no posted actions this is true, as all_of holds for an empty list.
    return std::ranges::all_of(PostedActions, [](auto& posted) { return posted->IsCancelled; });
}

void PostResult::StopAllPlayback() {
    for (auto& posted : std::vector(PostedActions)) posted->StopAllPlayback();  // A listener may drop this result.
}

void PostResult::CancelPendingPlayback() {
    for (auto& posted : PostedActions) posted->CancelPendingPlayback();
}

void PostResult::SetPitch(float pitch) {
    for (auto& instance : GetLaunchedPlaybackInstances()) instance->SetPitch(pitch);
}

void PostResult::SetVolume(float volume) {
    for (auto& instance : GetLaunchedPlaybackInstances()) instance->SetVolume(volume);
}

void PostResult::SetRealtimeParameterInput(const std::string& name, float inputValue) {
    for (auto& posted : PostedActions) posted->SetRealtimeParameterInput(name, inputValue, /*transitionSeconds=*/0);
}

// The returned list holds its own references, grouped by posted action, so later changes to the
// posts do not disturb a loop over it.
std::vector<Ref<PlaybackInstance>> PostResult::GetLaunchedPlaybackInstances() const {
    std::vector<Ref<PlaybackInstance>> instances;
    for (auto& posted : PostedActions)
        for (auto& instance : posted->LaunchedPlaybackInstances) instances.push_back(instance);
    return instances;
}

Ref<PlaybackInstance> PostResult::GetFirstLaunchedPlaybackInstance() const {
    // Actions that launched nothing are skipped. The instance found may already have ended.
    for (auto& posted : PostedActions)
        if (!posted->LaunchedPlaybackInstances.empty()) return posted->LaunchedPlaybackInstances.front();
    return nullptr;
}

}  // namespace game::audio

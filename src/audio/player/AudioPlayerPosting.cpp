// How the audio player walks down the tree for a post, and back up when a clip completes.
#include "audio/AudioRandom.h"
#include "audio/banks/SoundBankManager.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/playback/NodePlayback.h"
#include "audio/player/AudioPlayer.h"
#include "audio/player/PlaybackLimits.h"
#include "audio/player/PlayerLog.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {
namespace {

using ActionType = NodeAction::ActionType;

ActionType ActionOf(const AudioNode& child) { return AudioNode::GetNodeActionForPlayType(child.DefaultPlayType); }

// Children without a positive weight are chosen only when no child has one.
int GetRandomWeightedIndex(const std::vector<Ref<AudioNode>>& children, std::optional<int> avoided) {
    int count = static_cast<int>(children.size()), chosen = -1;
    double total = 0;
    bool avoidedIsPossible = false;
    for (int i = 0; i < count; ++i) {  // Each candidate replaces the choice so far with its share of the weight so far.
        float weight = children[static_cast<std::size_t>(i)]->GetCombinedValue(FloatParameter::RandomWeight);
        // Written this way, the test also skips a weight that is NaN.
        if (!(weight > 0)) continue;
        if (i == avoided) {
            avoidedIsPossible = true;
            continue;
        }
        total += weight;
        // With weights 1 and 3, the first child is taken whatever the draw, and the second
        // replaces it when the draw times 4 is below 3. The chances are thus 1/4 and 3/4.
        if (chosen < 0 || AudioRandom().Unit() * total < weight) chosen = i;
    }
    if (chosen >= 0) return chosen;
    // The avoided child still plays when it alone has a positive weight. Otherwise no child has
    // one, and the draw is over the whole list.
    return avoidedIsPossible ? *avoided : AudioRandom().Range(0, count);
}

// The node must have children, which PostPlayActionForNode checks, or the modulo would divide by
// zero. Plain stepping wraps around: with three children, index 2 is followed by 0.
int ChooseChild(const AudioNode& node, ActionType action) {
    switch (action) {
        case ActionType::PlayRandom: return GetRandomWeightedIndex(node.Children(), std::nullopt);
        case ActionType::PlayRandomAvoidRepeat: return GetRandomWeightedIndex(node.Children(), node.PlaybackIndex);
        default: return (node.PlaybackIndex + 1) % static_cast<int>(node.Children().size());
    }
}

std::nullopt_t Refuse(LogLevel level, LogInfo info, PostedAction& posted) {
    // Cancelling reaches beyond this clip: TakeEmitter refuses later clips of the same post, and
    // its sequences and loops do not go on.
    posted.IsCancelled = true;
    LogPost(level, std::move(info), posted);
    return std::nullopt;
}

// A listener's failure must not leave a playback half started or half ended.
template <class... A> void Notify(const Actions<A...>& listeners, std::type_identity_t<A>... arguments) {
    listeners.Each([&](auto& listener) { Guarded("audio listener", [&] { listener(arguments...); }); });
}

float FadeInOf(const AudioEmitter& emitter, std::optional<float> fade) {
    return fade ? *fade : emitter.Node()->GetCombinedValue(FloatParameter::FadeIn);
}

}  // namespace

Ref<PostResult> AudioPlayer::TakeResult() {
    // A result is reused only when no caller holds it any more. If a listener posts during an
    // outer post, it gets a result of its own, since the outer call still holds one.
    if (!Spares<PostResult>::IsLastReference(m_lastResult)) m_lastResult = New<PostResult>();
    auto result = m_lastResult;
    result->PostedActions.clear();
    return result;
}

Ref<PostedAction> AudioPlayer::TakePostedAction(const Ref<NodeAction>& action, const Ref<Entity>& trackedSceneObject) {
    auto posted = m_sparePostedActions.Take();
    posted->Setup(action, trackedSceneObject);
    return posted;
}

Ref<PostResult> AudioPlayer::PostEvent(const std::string& eventName, const Ref<Entity>& trackedSceneObject,
                                       std::optional<float> delay, std::optional<float> fadeOverride) {
    if (m_isTornDown) return New<PostResult>();
    auto result = TakeResult();
    for (auto& action : m_hierarchy->GetNodeActionsForAudioEvent(eventName))
        result->PostedActions.push_back(TakePostedAction(action, trackedSceneObject));
    if (result->PostedActions.empty())
        Logger::logger().Warning({.Type = InfoType::FailedToFindAudioEvent, .AudioEventName = eventName},
                                 "AudioPlayer");
    for (auto& posted : result->PostedActions) Execute(*posted, delay, fadeOverride);
    return result;
}

Ref<PostedAction> AudioPlayer::PostNodeAction(const Ref<NodeAction>& action, const Ref<Entity>& trackedSceneObject,
                                              std::optional<float> delay, std::optional<float> fadeOverride) {
    auto posted = TakePostedAction(action, trackedSceneObject);
    Execute(*posted, delay, fadeOverride);
    return posted;
}

void AudioPlayer::Execute(PostedAction& posted, std::optional<float> delay, std::optional<float> fade) {
    auto& action = *posted.ExecutedNodeAction();
    auto node = action.Node();
    if (!node) return DebugPost(InfoType::FailedToFindAudioEvent, posted, nullptr);
    if (DenyPlaybackDueToNodeActionCooldownTime(action))
        return DebugPost(InfoType::CooldownBlockedAudioEvent, posted, node.Ptr());
    // The time is set after the cooldown check, so a blocked attempt does not move it.
    action.LastExecutionTime = Clock::Now();
    DebugPost(InfoType::AudioEventExecuted, posted, node.Ptr());

    // For a play, the caller's fade comes first, then the action's, and with neither each leaf
    // uses its own.
    if (!fade && action.FadeOverride) fade = action.FadeDuration;
    if (IsPlayAction(action.ExecutedAction))
        PostPlayActionForBranch({posted, delay, fade}, nullptr, *node, action.ExecutedAction);
    else if (action.ExecutedAction == ActionType::Stop)
        node->StopAllPostedActions(fade);
    else if (action.ExecutedAction == ActionType::StopSpecific)
        StopSpecific(*node, posted.TrackedSceneObject(), fade);
}

void AudioPlayer::StopSpecific(const AudioNode& node, const Ref<Entity>& trackedSceneObject,
                               std::optional<float> fade) {
    if (!trackedSceneObject) return;
    for (auto& emitter : std::vector(m_activeEmitters))
        if (emitter->TrackedSceneObject() == trackedSceneObject && emitter->Node()->IsDescendantOf(node))
            emitter->Stop(fade ? *fade : emitter->Node()->GetCombinedValue(FloatParameter::FadeOut));
}

// A walk begins here for a new post, a restarted loop and the next step of a sequence. It does not
// come down through the ancestors, so their state is checked separately. PostChildren calls
// PostPlayActionForNode directly, because its ancestors were already checked on the way.
bool AudioPlayer::PostPlayActionForBranch(const Post& post, const Ref<NodePlayback>& parent, AudioNode& node,
                                          ActionType action) {
    if (!node.IsActiveBranch()) return false;
    if (DenyPlaybackDueToBranchCooldownTimeInAncestors(node)) {
        DebugPost(InfoType::CooldownBlockedBranch, post.posted, &node);
        return false;
    }
    bool wasAdmitted = false;
    bool runs = PostPlayActionForNode(post, parent, node, action, &wasAdmitted);
    // The ancestors get the time once the node was admitted, even if no clip below it started. A
    // refused node leaves their times untouched.
    for (auto* ancestor = node.ParentPtr(); wasAdmitted && ancestor; ancestor = ancestor->ParentPtr())
        ancestor->LastPostTimeInBranch = Clock::Now();
    return runs;
}

// Nothing completes while a post is under way: a child that starts nothing is simply not counted by its parent.
bool AudioPlayer::PostPlayActionForNode(const Post& post, const Ref<NodePlayback>& parent, AudioNode& node,
                                        ActionType action, bool* wasAdmitted) {
    if (m_isTornDown || !node.IsActiveNode()) return false;
    if (DenyPlaybackDueToBranchCooldownTimeInNode(node)) {
        DebugPost(InfoType::CooldownBlockedBranch, post.posted, &node);
        return false;
    }
    // Limits apply only where a playback has no parent, so children and restarts inside a larger
    // playback are not checked again.
    if (!parent && !ApplyPlaybackInstanceLimits(post.posted, node)) return false;
    if (wasAdmitted) *wasAdmitted = true;
    node.LastPostTimeInBranch = post.posted.PostPlayActionTime = Clock::Now();

    auto playback = m_spareNodePlaybacks.Take();
    // This link is the path on which NodePlaybackCompleted climbs back up, and the action stored
    // below is what RestartLoop posts again.
    playback->ParentNodePlayback = parent;
    playback->Node = &node;
    playback->ExecutedAction = action;
    if (node.AudioClipEnabled && PostPlayForAudioClip(post, playback)) ++playback->Launched;
    if (!node.Children().empty()) PostChildren(post, playback);
    // Launched counts the node's own clip and the children that run. With a clip and two children,
    // one of them inactive, it is 2, and the node is complete when it falls back to 0. The parent
    // goes up by one only, however much runs below.
    bool runs = playback->Launched > 0;
    playback->Status = runs ? NodePlayback::LaunchStatus::Launched : NodePlayback::LaunchStatus::Failed;
    if (runs && parent) ++parent->Launched;
    return runs;
}

void AudioPlayer::PostChildren(const Post& post, const Ref<NodePlayback>& playback) {
    auto& node = *playback->Node;
    auto& children = node.Children();  // A listener may change this list, so it is walked by index.
    auto postChild = [&](std::size_t index) {
        auto child = children[index];
        return PostPlayActionForNode(post, playback, *child, ActionOf(*child));
    };
    if (playback->ExecutedAction == ActionType::Play) {
        for (std::size_t i = 0; i < children.size(); ++i) postChild(i);
    } else if (playback->ExecutedAction == ActionType::PlayAllSequentially) {
        // The position is kept in the playback, not in the node, so that two posts of one sequence
        // advance independently. Children that start nothing are skipped: if child 0 does so and
        // child 1 runs, the index stays at 1, and ContinueSequence goes on with 2.
        auto& index = playback->PlaybackIndex;
        while (index < children.size() && !postChild(index) && !post.posted.IsCancelled) ++index;
    } else {
        // Here the position is kept in the node, so the next post steps on from it or avoids it.
        // If the chosen child starts nothing, no other is tried.
        node.PlaybackIndex = ChooseChild(node, playback->ExecutedAction);
        postChild(static_cast<std::size_t>(node.PlaybackIndex));
    }
}

// Broken content cancels the whole post through Refuse, while a failed probability draw or a leaf
// cooldown skips just this clip and lets the rest go on. The instance is left for
// PostPlayForAudioClip to fill in.
std::optional<AudioPlayer::ClipStart> AudioPlayer::PrepareClip(const Post& post, AudioNode& leaf) {
    auto& posted = post.posted;
    auto& key = leaf.AudioClipKey;
    auto refuseClip = [&](InfoType type) {
        return Refuse(LogLevel::Error, {.Type = type, .AudioClipKey = key, .Node = &leaf}, posted);
    };
    if (key.empty())
        return Refuse(LogLevel::Warning,
                      {.Type = InfoType::FailedToFindAudioClipKey, .Node = &leaf, .Description = leaf.Name()}, posted);
    auto handle = m_soundBankManager->GetAudioHandle(key, *m_hierarchy);
    if (!handle) return refuseClip(InfoType::FailedToFindAudioClipHandle);
    auto& content = handle->Content;
    if (!content) return refuseClip(InfoType::FailedToFindAudioContent);
    if (auto source = posted.ExecutedNodeAction()->Node(); !source || source->GetHierarchy() != m_hierarchy)
        return Refuse(LogLevel::Error, {.Type = InfoType::UnknownAudioEventFailure, .Node = source}, posted);
    if (auto category = leaf.GetCombinedCategory();
        category == AudioCategory::Undefined || category == AudioCategory::Master)
        return Refuse(LogLevel::Error,
                      {.Type = InfoType::AudioEventCategoryError, .Node = &leaf, .Description = ToString(category)},
                      posted);
    if (DenyPlaybackDueToPlaybackProbability(leaf) || DenyPlaybackDueToLeafNodeCooldownTime(leaf, *handle))
        return std::nullopt;
    if (!content->AudioClip()) return refuseClip(InfoType::FailedToFindAudioClip);
    return ClipStart{.posted = &posted, .handle = handle, .clip = content->AudioClip(), .fade = post.fade};
}

bool AudioPlayer::PostPlayForAudioClip(const Post& post, const Ref<NodePlayback>& playback) {
    auto& leaf = *playback->Node;
    auto start = PrepareClip(post, leaf);
    if (!start) return false;
    auto controlType = leaf.GetCombinedValueForControlType();
    // Only the default control type gets an instance of its own. The others share one that is set
    // up anew for each such clip, so nothing may rely on it after FireAndForget returns. They also
    // start without a delay.
    bool isTracked = controlType == ControlType::Default;
    start->instance = isTracked ? m_spareInstances.Take() : m_forgottenReusablePlaybackInstance;
    start->instance->Setup(post.posted.ExecutedNodeAction(), playback, post.posted.TrackedSceneObject());
    if (!isTracked) return FireAndForget(controlType, *start);

    float delay = post.delay ? *post.delay : RandomIn(leaf.GetCombinedValue(RangeParameter::Delay));
    start->instance->UsedDelayInSeconds = delay;
    // A delay that is zero, negative or NaN starts the clip at once.
    if (!(delay > 0)) return PostEventNow(*start);
    // The start counts as launched although nothing sounds yet, so the parent waits for it. Posted
    // at second 10 with a delay of 0.5, it runs in the first Update at or after 10.5.
    m_delayedStarts.push_back({Clock::Now() + delay, std::move(*start)});
    return true;
}

Ref<AudioEmitter> AudioPlayer::TakeEmitter(const ClipStart& start) {
    // Emitters that a limit has just stopped are still listed, but they no longer take a voice.
    auto takesVoice = [](auto& emitter) { return !emitter->IsStopped(); };
    // The emitters are counted one by one only when the list is long enough to matter. At the
    // limit the whole post is cancelled.
    if (ActiveEmitterCount() >= AudioOutput::VIRTUAL_VOICES &&
        std::ranges::count_if(m_activeEmitters, takesVoice) >= AudioOutput::VIRTUAL_VOICES)
        start.posted->IsCancelled = true;
    if (start.posted->IsCancelled || m_isTornDown) return nullptr;

    auto emitter = m_activeEmitters.emplace_back(m_audioEmitterPool.Get());
    start.instance->SetEmitter(emitter);
    emitter->Setup(start.posted->HasTrackedSceneObjectEnded() ? nullptr : start.posted->TrackedSceneObject(),
                   start.instance->AudioClipNode(), start.clip);
    emitter->ClipHandle = start.handle;
    start.handle->IncreaseReferenceCount();
    return emitter;
}

// The emitter gets neither an instance nor callbacks, so its end is not reported to the tree. The
// raw type takes only the leaf's volume and no fade; the other path applies all parameters,
// existing realtime inputs and the fade-in.
bool AudioPlayer::FireAndForget(ControlType controlType, const ClipStart& start) {
    auto emitter = TakeEmitter(start);
    if (!emitter) return false;
    auto& instance = *start.instance;
    if (controlType == ControlType::RawFireAndForget) {
        emitter->Settings.Volume = instance.AudioClipNode()->GetCombinedValue(FloatParameter::Volume);
        emitter->Play(0);
        return true;
    }
    instance.UpdateAllParametersForAudioEmitter();
    m_hierarchy->RealtimeParameters.ApplyExistingSceneObjectSpecificInputValues(instance);
    emitter->Play(FadeInOf(*emitter, start.fade));
    return true;
}

bool AudioPlayer::PostEventNow(const ClipStart& start) {
    auto emitter = TakeEmitter(start);
    if (!emitter) return false;
    auto& posted = *start.posted;
    auto& instance = *start.instance;
    if (Logger::logger().ShouldLog(LogLevel::Debug))
        Logger::logger().Debug({.Type = InfoType::AudioClipUsed,
                                .AudioClipKey = instance.AudioClipKey(),
                                .Node = instance.AudioClipNode()},
                               "AudioPlayer");

    // The links, callbacks and registration are in place before the listeners run, because a
    // listener may stop the sound at once, and OnEmitterStopped needs them to undo the
    // registration.
    emitter->Instance = start.instance;
    emitter->Posted = start.posted;
    emitter->OnPlaybackCompleted = {this, &AudioPlayer::OnEmitterCompleted};
    emitter->OnPlaybackStopped = {this, &AudioPlayer::OnEmitterStopped};
    emitter->Node()->RegisterNodePlaybackInstance(posted, instance);
    posted.LaunchedPlaybackInstances.push_back(start.instance);

    // The order matters: first the parameters, then inputs that already exist for the scene
    // object, and last the inputs of this post, so that these have the final word.
    instance.UpdateAllParametersForAudioEmitter();
    m_hierarchy->RealtimeParameters.ApplyExistingSceneObjectSpecificInputValues(instance);
    for (auto& [name, value] : posted.GetRealtimeParameterInputs())
        instance.SetRealtimeParameterInputValue(name, value, /*transitionSeconds=*/0);

    // The voice only starts late in the frame, so the listeners can still change or stop it before it is heard.
    emitter->Play(FadeInOf(*emitter, start.fade));
    Notify(posted.OnPlaybackStarted, start.instance);
    Notify(instance.OnPlaybackStarted);
    return true;
}

void AudioPlayer::OnEmitterStopped(AudioEmitter& emitter) {
    // Both references are copied, since a listener that tears the player down resets the emitter
    // while they are still needed here.
    auto instance = emitter.Instance;
    auto posted = emitter.Posted;
    emitter.Node()->UnregisterNodePlaybackInstance(*posted, *instance);
    Notify(posted->OnPlaybackEnded, instance);
    instance->HasStopped = true;
    Notify(std::exchange(instance->OnPlaybackEnded, {}));  // A listener that holds the result would keep it for ever.
}

void AudioPlayer::OnEmitterCompleted(AudioEmitter& emitter) {
    auto posted = emitter.Posted;
    auto playback = emitter.Instance->GetNodePlayback();
    // The clip was one of the node's launches, so the climb starts only when no child of the same
    // node still runs.
    if (--playback->Launched == 0) NodePlaybackCompleted(*posted, playback);
}

void AudioPlayer::NodePlaybackCompleted(PostedAction& posted, Ref<NodePlayback> playback) {
    while (!posted.IsCancelled) {
        // The restart comes before the parent's count goes down, because a new round raises that
        // count. For a parent at 1, a restart makes it 2 and the decrement 1, so the climb ends.
        // Without a restart it falls to 0; a sequence may raise it again with its next child,
        // otherwise the parent is complete too and the climb goes on.
        bool restarted = RestartLoop(posted, *playback);
        playback = playback->ParentNodePlayback;
        if (!playback) return;
        --playback->Launched;
        if (!restarted && playback->ExecutedAction == ActionType::PlayAllSequentially)
            ContinueSequence(posted, playback);
        if (playback->Launched > 0) return;
    }
}

bool AudioPlayer::RestartLoop(PostedAction& posted, const NodePlayback& playback) {
    auto& node = *playback.Node;
    // The node's own flag is read, not a combined value, so that a looping branch restarts as a
    // whole and not at each node below it.
    bool loops =
        node.GetParameterEnabled(BoolParameter::LoopBranch) && node.GetParameterValue(BoolParameter::LoopBranch);
    if (!loops || !node.IsAttachedToHierarchy()) return false;
    if (posted.HasTrackedSceneObjectEnded() && !node.GetCombinedValue(BoolParameter::Indestructible)) return false;
    // This post carries no delay or fade, so the caller's overrides hold for the first round only.
    return PostPlayActionForBranch({posted}, playback.ParentNodePlayback, node, playback.ExecutedAction);
}

void AudioPlayer::ContinueSequence(PostedAction& posted, const Ref<NodePlayback>& sequence) {
    auto& children = sequence->Node->Children();
    // The index moves first, as the current child has just ended. With three children and index 0
    // it tries 1 and, if that starts nothing, 2. When it reaches 3 nothing was launched, so
    // NodePlaybackCompleted climbs on, and the sequence node itself can loop.
    while (!posted.IsCancelled && ++sequence->PlaybackIndex < children.size()) {
        auto child = children[sequence->PlaybackIndex];
        if (PostPlayActionForBranch({posted}, sequence, *child, ActionOf(*child))) return;
    }
}

}  // namespace game::audio

// PostResult: what one post of an audio event has started. Keep it to stop or adjust the sound later.
// It holds one PostedAction for each node action that answers to the event's name.
#pragma once
#include "audio/playback/PlaybackInstance.h"

namespace game::audio {

class PostedAction : public Object {
public:
    void Setup(const Ref<NodeAction>& executedNodeAction, const Ref<Entity>& trackedSceneObject);
    void Clear();  // Only the player calls these two.

    const Ref<NodeAction>& ExecutedNodeAction() const { return m_executedNodeAction; }

    const Ref<Entity>& TrackedSceneObject() const { return m_trackedSceneObject; }

    bool HasTrackedSceneObjectEnded() const;  // The object was destroyed, or went back to its pool, since the post.

    bool HasPlayback() const;

    bool HasEnded() const { return !HasPlayback(); }

    bool HasSomeOtherPlayback(const PlaybackInstance& thisPlaybackInstance) const;

    void CancelPendingPlayback() { IsCancelled = true; }

    void StopAllPlayback(std::optional<float> fadeDurationOverride = {});

    // The input reaches the instances that play now and those that start later.
    void SetRealtimeParameterInput(const std::string& name, float inputValue, float transitionSeconds);

    const std::map<std::string, float>& GetRealtimeParameterInputs() const { return m_realtimeParameterInputs; }

    bool IsCancelled = false;  // Nothing more starts, but what already plays goes on.
    std::vector<Ref<PlaybackInstance>> LaunchedPlaybackInstances;  // Those that have ended stay listed.
    Actions<const Ref<PlaybackInstance>&> OnPlaybackStarted, OnPlaybackEnded;
    double PostPlayActionTime = 0;  // An instance limit discards the post with the smallest time first.

private:
    friend class AudioNode;

    Ref<NodeAction> m_executedNodeAction;
    Ref<Entity> m_trackedSceneObject;
    int m_trackedLife = 0;
    std::map<std::string, float> m_realtimeParameterInputs;
    std::vector<Ref<AudioNode>> m_registeredNodes;  // The nodes that list this post as active.
    int m_registeredInstances = 0;
};

class PostResult {
public:
    bool HasPlayback() const;  // A clip that still waits for its delay does not count.

    bool HasEnded() const { return !HasPlayback(); }

    bool IsCancelled() const;

    void StopAllPlayback();        // Each instance fades out as the audio tree says, and nothing more starts.
    void CancelPendingPlayback();  // What already plays goes on.
    void SetPitch(float pitch);
    void SetVolume(float volume);
    void SetRealtimeParameterInput(const std::string& name, float inputValue);

    std::vector<Ref<PlaybackInstance>> GetLaunchedPlaybackInstances() const;
    Ref<PlaybackInstance> GetFirstLaunchedPlaybackInstance() const;  // Null when nothing was launched.

    std::vector<Ref<PostedAction>> PostedActions;
};

}  // namespace game::audio

// AudioEmitter: plays one clip for one playback. It follows an object, fades, and reports when the clip has ended.
// Its own node hangs below the clip's node, so values chosen for this playback combine with those of the tree.
#pragma once
#include "audio/playback/AudioSource.h"
#include "audio/playback/FadeEffect.h"
#include "engine/Forward.h"
#include "engine/scene/InThisLife.h"

namespace game::audio {

class AudioClipHandle;
class AudioNode;
class PlaybackInstance;
class PostedAction;

class AudioEmitter : public Object, public AudioSource {
public:
    ENUM_MEMBER(State, Stopped, Playing, Paused, FadingToPlay, FadingToPause, FadingToStop)
    ENUM_MEMBER(Input, Play, Pause, Stop, FadeCompleted, PlaybackCompleted)

    AudioEmitter();

    // An object that is missing or inactive is not tracked.
    void Setup(const Ref<Entity>& trackedSceneObject, const Ref<AudioNode>& audioClipNode, const Ref<Sound>& audioClip);
    void ResetForRecycling();

    const Ref<AudioNode>& Node() const { return m_node; }

    uint64_t PlaybackGuid() const { return m_playbackGuid; }  // It changes with every recycling and never repeats.

    Ref<Entity> TrackedSceneObject() const { return m_tracked ? m_tracked->Get() : nullptr; }

    bool HasPosition() const { return m_spot.has_value(); }

    // Durations are in seconds.
    void Play(float fadeInDuration) { ChangeState(Input::Play, fadeInDuration); }

    void Pause(float fadeOutDuration) { ChangeState(Input::Pause, fadeOutDuration); }

    void Stop(float fadeOutDuration) { ChangeState(Input::Stop, fadeOutDuration); }

    State GetState() const { return m_state; }

    bool IsStopped() const { return m_state == State::Stopped; }

    bool IsPaused() const { return m_state == State::Paused; }

    bool IsPlaying() const { return !IsStopped() && !IsPaused(); }

    bool IsFadingIn() const { return m_state == State::FadingToPlay; }

    bool IsFadingOut() const { return m_state == State::FadingToPause || m_state == State::FadingToStop; }

    bool IsFading() const { return IsFadingIn() || IsFadingOut(); }

    float FadeFactor() const { return m_fadeEffect.Factor; }

    // The player calls both once a frame, after the game's updates.
    void LateUpdate();
    void UpdatePlacement(const std::vector<Ref<Camera>>& cameras);

    bool OutliveTrackedSceneObject = false;
    Action<AudioEmitter&> OnPlaybackCompleted;  // The clip ended by itself. OnPlaybackStopped follows.
    Action<AudioEmitter&> OnPlaybackStopped;

    // What the emitter holds for the player until it is recycled. Fire-and-forget playback has only the handle.
    Ref<AudioClipHandle> ClipHandle;
    Ref<PlaybackInstance> Instance;
    Ref<PostedAction> Posted;

private:
    struct Spot {
        Vec2 position;
        int layer = 0;
    };

    void ChangeState(Input input, float fadeDuration);
    std::optional<State> NextState(Input input, bool fades) const;
    void Enter(State state, float fadeDuration);
    void LogStateChange(State previousState) const;
    void FollowTrackedObject();

    Ref<AudioNode> m_node;
    uint64_t m_playbackGuid;
    State m_state = State::Stopped;
    FadeEffect m_fadeEffect;
    std::optional<InThisLife> m_tracked;
    std::optional<Spot> m_spot;  // Where the tracked object was last seen.
};

class AudioEmitterPool {
public:
    Ref<AudioEmitter> Get();  // Returns the emitter that was released last, or a new one.
    void Release(Ref<AudioEmitter> audioEmitter);

    void Clear() { m_pool.clear(); }

private:
    std::vector<Ref<AudioEmitter>> m_pool;
};

}  // namespace game::audio

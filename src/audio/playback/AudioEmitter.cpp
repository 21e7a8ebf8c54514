/*
 * Runs one playback as a state machine on top of AudioSource. Setup supplies the clip, its node
 * and the object to follow. Play, Pause, Stop and the frame update then send inputs to
 * ChangeState, which asks NextState for the target, lets Enter drive the fade and the source, and
 * last tells the listeners. UpdatePlacement turns the last known spot into side, distance and
 * speed for the source. The pool resets an emitter on release, so one that it hands out again
 * carries nothing over.
 */
#include "audio/playback/AudioEmitter.h"

#include "audio/AudioRandom.h"
#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "engine/render/Camera.h"

namespace game::audio {
namespace {

// The first number is 1, so 0 never names a playback. The counter is a plain static, so calls must
// come from one thread.
uint64_t NewPlaybackGuid() {
    static uint64_t last = 0;
    return ++last;
}

// Playing has two meanings: after FadingToPlay it is the end of a fade-in, and from another state
// it is a start without a fade.
InfoType StateChangeType(AudioEmitter::State from, AudioEmitter::State to) {
    using enum AudioEmitter::State;
    using enum InfoType;
    switch (to) {
        case Stopped: return AudioEmitterStopped;
        case Playing: return from == FadingToPlay ? AudioEmitterFadeInCompleted : AudioEmitterPlayStarted;
        case Paused: return AudioEmitterPaused;
        case FadingToPlay: return AudioEmitterPlayStartedWithFadeIn;
        case FadingToPause: return AudioEmitterFadingOutToPause;
        case FadingToStop: return AudioEmitterFadingOutToStop;
    }
    return AudioEmitterUnknownState;
}

}  // namespace

AudioEmitter::AudioEmitter() : m_node(New<AudioNode>()), m_playbackGuid(NewPlaybackGuid()) {
    m_node->IsPlaybackInstance = true;
}

void AudioEmitter::Setup(const Ref<Entity>& trackedSceneObject, const Ref<AudioNode>& audioClipNode,
                         const Ref<Sound>& audioClip) {
    m_clip = audioClip;
    // The object is followed at once, so the emitter has a position before its first frame update.
    if (trackedSceneObject && trackedSceneObject->IsActive()) {
        m_tracked.emplace(trackedSceneObject);
        FollowTrackedObject();
    }
    // The clip is already set, so a playback without a node still has its sound but gets no random
    // variation.
    if (!audioClipNode) return;
    m_node->SetParentOverride(audioClipNode);
    m_node->Category = audioClipNode->GetCombinedCategory();
    // Draws one value for this playback and sets it on the emitter's own node, which leaves the
    // shared clip node unchanged. A range that is exactly neutral, such as 1 to 1 for volume, sets
    // nothing.
    auto randomize = [&](RangeParameter variation, ParameterKind varied, float neutral) {
        if (auto range = audioClipNode->GetCombinedValue(variation); range != Range(neutral, neutral))
            m_node->SetNodeParameterValue(varied, RandomIn(range), /*runtimeOnly=*/true);
    };
    randomize(RangeParameter::VolumeRandomization, ParameterKind::Volume, 1);
    randomize(RangeParameter::PitchRandomization, ParameterKind::Pitch, 1);
    randomize(RangeParameter::PanRandomization, ParameterKind::PanStereo, 0);
    Settings.StereoDelayPanning = audioClipNode->GetCombinedValue(FloatParameter::StereoDelayPanning);
}

// Stop comes first, while the callbacks, node and handles are still in place, so the listeners of
// a running playback hear of its end. It also releases the voice, which ResetSource does not do.
void AudioEmitter::ResetForRecycling() {
    Stop(0);
    m_node->ResetForRecycling();
    m_playbackGuid = NewPlaybackGuid();
    m_tracked.reset();
    m_spot.reset();
    m_fadeEffect.ResetForRecycling();
    ResetSource();
    OutliveTrackedSceneObject = false;
    OnPlaybackCompleted = OnPlaybackStopped = nullptr;
    ClipHandle = nullptr;
    Instance = nullptr;
    Posted = nullptr;
}

// Returns no value when the input has nothing to do. Play on a paused emitter gives FadingToPlay
// with a fade and Playing without one.
std::optional<AudioEmitter::State> AudioEmitter::NextState(Input input, bool fades) const {
    // A late completion or a second Stop is ignored here, so the listeners are not told twice.
    if (IsStopped() && input != Input::Play) return std::nullopt;
    switch (input) {
        case Input::Play:
            // FadingToPlay is let through: a Play with a fade starts the fade again, and one
            // without jumps to Playing.
            if (m_state == State::Playing) return std::nullopt;
            return fades ? State::FadingToPlay : State::Playing;
        case Input::Pause:
            if (IsPaused()) return std::nullopt;
            return fades ? State::FadingToPause : State::Paused;
        case Input::Stop: return fades ? State::FadingToStop : State::Stopped;
        case Input::PlaybackCompleted: return State::Stopped;
        case Input::FadeCompleted:
            if (m_state == State::FadingToPlay) return State::Playing;
            if (m_state == State::FadingToPause) return State::Paused;
            if (m_state == State::FadingToStop) return State::Stopped;
    }
    // Reached when a fade completes in Playing or Paused. LateUpdate prevents this by sending
    // FadeCompleted only during a fade.
    throw Error(ToString(m_state) + " has no transition on " + ToString(input));
}

void AudioEmitter::Enter(State state, float fadeDuration) {
    // The state must be set first, because IsFading and IsFadingIn read it.
    m_state = state;
    if (IsFading())
        m_fadeEffect.Start(fadeDuration, IsFadingIn());
    else
        m_fadeEffect.End();
    // A fade may be cut short by Play(0), and Playing always means the full factor.
    if (state == State::Playing) m_fadeEffect.Factor = 1;

    // The source gets the duration too, because the mixer fades the voice itself while
    // m_fadeEffect times the next state change.
    if (state == State::Playing || state == State::FadingToPlay)
        PlaySource(fadeDuration);
    else if (state == State::Paused || state == State::FadingToPause)
        PauseSource(fadeDuration);
    else
        StopSource(fadeDuration);
}

void AudioEmitter::ChangeState(Input input, float fadeDuration) {
    State previous = m_state;
    auto next = NextState(input, /*fades=*/fadeDuration > 0);
    if (!next) return;
    Enter(*next, fadeDuration);
    if (m_state == previous) return;  // Only the fade has started again.
    LogStateChange(previous);
    if (!IsStopped()) return;

    Ref<AudioEmitter> self = this;  // A listener may destroy the player.
    // A playback that was told to stop never completes, or its loop or sequence would go on.
    bool completed = input == Input::PlaybackCompleted && previous != State::FadingToStop;
    if (completed && OnPlaybackCompleted) Guarded("audio", [&] { OnPlaybackCompleted(*this); });
    // Tested after the completion listener has run: if that listener recycled the emitter, the
    // callback is already cleared and is skipped.
    if (OnPlaybackStopped) OnPlaybackStopped(*this);
}

void AudioEmitter::LogStateChange(State previousState) const {
    if (!Logger::logger().ShouldLog(LogLevel::Debug)) return;
    // The emitter's own node belongs to this playback alone, so the entry names its parent, the
    // clip's node.
    auto clipNode = m_node->Parent();
    Logger::logger().Debug({.Type = StateChangeType(previousState, m_state),
                            .Node = clipNode,
                            .Description = m_clip && clipNode ? clipNode->AudioClipKey : "<none>"});
}

void AudioEmitter::FollowTrackedObject() {
    if (!m_tracked) return;
    if (auto object = m_tracked->Get()) {
        m_spot = {object->Position(), object->Layer()};
        return;
    }
    // An object that went back to its pool ends its loops, but a one-shot plays on where the object was.
    bool wasDestroyed = !m_tracked->operator->();
    // Tracking ends before Stop runs any listener. The spot stays, so a sound that plays on keeps
    // its last position.
    m_tracked.reset();
    if (!OutliveTrackedSceneObject && (wasDestroyed || Settings.LoopClip)) Stop(0);
}

void AudioEmitter::LateUpdate() {
    FollowTrackedObject();
    if (!IsPlaying()) return;
    // This comes before the fade check, so a clip that ends in the middle of a fade stops at once.
    // IsPlaying is true during fades too.
    if (!IsAudioSourcePlaying()) return ChangeState(Input::PlaybackCompleted, 0);
    if (!IsFading()) return;
    m_fadeEffect.UpdateState();
    if (m_fadeEffect.HasCompleted()) ChangeState(Input::FadeCompleted, 0);
}

// The listener is the first camera that shows the object, because the level and the interface have separate spaces.
void AudioEmitter::UpdatePlacement(const std::vector<Ref<Camera>>& cameras) {
    if (!m_spot || !Settings.IsPositional()) return;
    // The shift binds tighter than the and: layer 3 with mask 8 gives 8 >> 3 & 1, which is 1, so
    // the camera shows it.
    auto camera = std::ranges::find_if(cameras, [&](auto& c) { return c->Mask() >> m_spot->layer & 1; });
    if (camera == cameras.end()) return;
    // A viewport x of 0.75 gives a side of 0.5, and spots beyond the edges stay at -1 or 1.
    Placement now{.side = std::clamp(2 * (*camera)->ToViewport(m_spot->position).x - 1, -1.0f, 1.0f),
                  .distance = Distance(m_spot->position, (*camera)->Owner()->Position())};
    // Speed needs an earlier placement and a frame that took time, or it would divide by zero.
    // From 10 to 12 units in 0.5 seconds is 4 units a second, positive when moving away.
    if (m_placement && Time::UnscaledDelta() > 0)
        now.recedingSpeed = (now.distance - m_placement->distance) / Time::UnscaledDelta();
    m_placement = now;
    ApplySettings();
}

Ref<AudioEmitter> AudioEmitterPool::Get() {
    if (m_pool.empty()) return New<AudioEmitter>();
    auto emitter = std::move(m_pool.back());
    m_pool.pop_back();
    return emitter;
}

void AudioEmitterPool::Release(Ref<AudioEmitter> audioEmitter) {
    // The reset may still call OnPlaybackStopped. The emitter is not in the pool yet, so a
    // listener that calls Get cannot receive it.
    audioEmitter->ResetForRecycling();
    m_pool.push_back(std::move(audioEmitter));
}

}  // namespace game::audio

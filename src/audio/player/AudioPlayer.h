// AudioPlayer: turns a posted event name into playing sounds. AudioManager owns it and drives it once a frame.
// A post walks down the tree from the event's nodes. When a clip ends, completion climbs back up the same path to
// continue sequences and restart loops. Those two walks are in AudioPlayerPosting.cpp.
#pragma once
#include "audio/nodes/NodeAction.h"
#include "audio/playback/AudioEmitter.h"
#include "audio/playback/PostResult.h"
#include "audio/player/Spares.h"

namespace game::audio {

class AudioBundle;
class AudioCoreSettings;
class Hierarchy;
class SoundBankManager;

class AudioPlayer : public Object {
public:
    explicit AudioPlayer(Ref<AudioCoreSettings> settings);

    const Ref<AudioCoreSettings>& Settings() const { return m_settings; }

    const Ref<Hierarchy>& GetHierarchy() const { return m_hierarchy; }

    const Ref<SoundBankManager>& GetSoundBankManager() const { return m_soundBankManager; }

    const std::vector<Ref<AudioEmitter>>& ActiveEmitters() const { return m_activeEmitters; }

    int ActiveEmitterCount() const { return static_cast<int>(m_activeEmitters.size()); }

    bool IsPlaying() const { return !m_activeEmitters.empty() || !m_delayedStarts.empty(); }

    void SetHierarchy(Ref<Hierarchy> hierarchy);
    void ResetTimersAndAudioMixerGroups();
    void LoadMasterHierarchy();
    void LoadAudioBundle(const Ref<AudioBundle>& bundle);  // A bundle that is already loaded is left as it is.

    Ref<PostResult> PostEvent(const std::string& eventName, const Ref<Entity>& trackedSceneObject,
                              std::optional<float> delay, std::optional<float> fadeOverride);
    Ref<PostedAction> PostNodeAction(const Ref<NodeAction>& action, const Ref<Entity>& trackedSceneObject,
                                     std::optional<float> delay, std::optional<float> fadeOverride);
    void StopAudioEvents(const std::string& eventName);

    void ApplyMutes();  // Brings the playing sounds and the mixer in line with the three mute flags.

    void AddNodeWithChangingParameterModifier(const Ref<AudioNode>& node);
    void AddPlaybackInstanceWithChangingParameterModifier(const Ref<PlaybackInstance>& instance);

    void Update();
    void LateUpdate();

    // Stops everything and refuses further posts. When the whole game is reset, nobody is left to be told.
    void Teardown(bool notifyListeners);

private:
    using ActionType = NodeAction::ActionType;

    struct Post {
        PostedAction& posted;
        std::optional<float> delay = {}, fade = {};
    };

    struct ClipStart {
        Ref<PostedAction> posted;
        Ref<PlaybackInstance> instance;
        Ref<AudioClipHandle> handle;
        Ref<Sound> clip;
        std::optional<float> fade;
    };

    struct DelayedAudioEventAction {
        double StartTime;
        ClipStart Start;
    };

    Ref<PostResult> TakeResult();
    Ref<PostedAction> TakePostedAction(const Ref<NodeAction>& action, const Ref<Entity>& trackedSceneObject);
    void Execute(PostedAction& posted, std::optional<float> delay, std::optional<float> fadeOverride);
    void StopSpecific(const AudioNode& node, const Ref<Entity>& trackedSceneObject, std::optional<float> fade);

    // These return whether something now runs below the node.
    bool PostPlayActionForBranch(const Post& post, const Ref<NodePlayback>& parent, AudioNode& node, ActionType action);
    bool PostPlayActionForNode(const Post& post, const Ref<NodePlayback>& parent, AudioNode& node, ActionType action,
                               bool* wasAdmitted = nullptr);
    bool PostPlayForAudioClip(const Post& post, const Ref<NodePlayback>& playback);
    void PostChildren(const Post& post, const Ref<NodePlayback>& playback);
    std::optional<ClipStart> PrepareClip(const Post& post, AudioNode& leaf);

    Ref<AudioEmitter> TakeEmitter(const ClipStart& start);
    bool FireAndForget(ControlType controlType, const ClipStart& start);
    bool PostEventNow(const ClipStart& start);
    void OnEmitterCompleted(AudioEmitter& emitter);
    void OnEmitterStopped(AudioEmitter& emitter);
    void NodePlaybackCompleted(PostedAction& posted, Ref<NodePlayback> playback);
    bool RestartLoop(PostedAction& posted, const NodePlayback& playback);
    void ContinueSequence(PostedAction& posted, const Ref<NodePlayback>& sequence);

    void RunDelayedStarts();
    void RecycleStoppedEmitters();
    void Recycle(const Ref<AudioEmitter>& emitter);
    void UpdateChangingModifiers();
    void TrackVoiceCount();
    void ChooseVirtualVoices();

    Ref<AudioCoreSettings> m_settings;
    Ref<Hierarchy> m_hierarchy;
    Ref<SoundBankManager> m_soundBankManager;
    AudioEmitterPool m_audioEmitterPool;
    Spares<PostedAction> m_sparePostedActions;
    Spares<PlaybackInstance> m_spareInstances;
    Spares<NodePlayback> m_spareNodePlaybacks;
    Ref<PostResult> m_lastResult;  // Most callers drop their result, and then the next post of the frame reuses it.
    std::vector<Ref<AudioEmitter>> m_activeEmitters;
    std::vector<AudioEmitter*> m_byImportance;  // It is kept only so that its memory is reused.
    std::vector<DelayedAudioEventAction> m_delayedStarts;
    std::vector<Ref<AudioNode>> m_nodesWithChangingParameterModifiers;
    std::vector<Ref<PlaybackInstance>> m_playbackInstancesWithChangingParameterModifiers;
    Ref<PlaybackInstance> m_forgottenReusablePlaybackInstance = New<PlaybackInstance>();
    bool m_isTornDown = false;
};

}  // namespace game::audio

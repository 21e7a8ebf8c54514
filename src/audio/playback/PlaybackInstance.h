// PlaybackInstance: one playing clip of a posted event. Every operation is harmless once the clip has ended.
#pragma once
#include "audio/parameters/ParameterKind.h"
#include "engine/Forward.h"
#include "engine/core/Game.h"

namespace game::audio {

class AudioEmitter;
class AudioNode;
class NodeAction;
class ParameterModifier;
struct NodePlayback;

class PlaybackInstance : public Object {
public:
    const std::string& AudioEventName() const;
    const std::string& AudioClipKey() const;

    const Ref<Entity>& SceneObject() const { return m_sceneObject; }

    Ref<AudioNode> AudioClipNode() const;  // The leaf that holds the clip.
    Ref<AudioNode> GetSourceNode() const;  // The node that owns the posted event.

    // The playback's own node, whose parameters apply to this playback only. It is null once the emitter is recycled.
    Ref<AudioNode> InstanceNode() const;

    Ref<AudioNode> PlaybackNode() const { return InstanceNode(); }

    bool TryAccessPlaybackNode(const Action<AudioNode&>& actionIfFound) const;

    bool IsEmitterValid() const;  // False while a delay runs, and after the emitter was recycled.
    Ref<AudioEmitter> Emitter() const;
    bool HasPlayback() const;
    double PlaybackTime() const;
    float GetCombinedValue(FloatParameter parameter) const;  // The tree's value, with this playback's own modifiers.

    // Without an override, these fade for as long as the audio tree says.
    void Stop(std::optional<float> fadeDurationOverride = {});
    void Pause(std::optional<float> fadeDurationOverride = {});
    void Resume(std::optional<float> fadeDurationOverride = {});

    // A value set here lasts until the tree changes that parameter, or a category is muted or unmuted.
    void SetVolume(float volumeFactor);  // Multiplies the volume of the tree.
    void SetPitch(float pitchFactor);    // Replaces the pitch of the tree.
    void SetPan(float pan);              // Replaces the pan of the tree.

    void SetRealtimeParameterInputValue(const std::string& parameterName, float inputValue, float transitionSeconds);

    Actions<> OnPlaybackStarted, OnPlaybackEnded;
    bool HasStopped = false;
    float UsedDelayInSeconds = 0;

    // --- The player, the nodes and the modifiers call the rest.
    void Setup(Ref<NodeAction> usedNodeAction, Ref<NodePlayback> nodePlayback, Ref<Entity> sceneObject);
    void SetEmitter(const Ref<AudioEmitter>& emitter);
    void Clear();

    const Ref<NodePlayback>& GetNodePlayback() const { return m_nodePlayback; }

    void UpdateAllParametersForAudioEmitter();
    void UpdateEmitterParameterValue(FloatParameter parameter);
    void SetEmitterParameterValue(FloatParameter parameter, float value);
    void ApplyPlaybackInstanceModifiersFor(FloatParameter parameter);
    bool HasChangingModifiers() const;
    void UpdateNodeModifiers(double clockNow);

private:
    void SetByCaller(FloatParameter parameter, float value);
    void CopyModifiersListeningTo(const std::string& parameterName);
    void UpdateSpatialSettings();
    void UpdateFilters();

    Ref<NodeAction> m_usedNodeAction;
    Ref<NodePlayback> m_nodePlayback;
    Ref<Entity> m_sceneObject;
    Ref<AudioEmitter> m_emitter;
    uint64_t m_playbackGuid = 0;
    std::optional<std::vector<Ref<ParameterModifier>>> m_parameterModifiers;  // The first realtime input creates it.
};

}  // namespace game::audio

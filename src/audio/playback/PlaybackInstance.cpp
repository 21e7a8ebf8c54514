/*
 * Ties one posted clip to the emitter that plays it and keeps that emitter's settings up to date.
 * A value starts at the emitter's own node, passes through this playback's modifiers in
 * GetCombinedValue, and ends in the emitter's settings or filters, which ApplySettings makes
 * effective. Setup comes first and SetEmitter later. Before SetEmitter, and after the emitter's
 * guid has changed, writes to the emitter are skipped and reads through it give null, false or
 * zero.
 */
#include "audio/playback/PlaybackInstance.h"

#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/playback/AudioEmitter.h"
#include "audio/playback/NodePlayback.h"

namespace game::audio {
namespace {

using enum FloatParameter;

// Null means that the parameter has no plain field in the settings, so SetEmitterParameterValue
// goes on to look for a filter.
float AudioSourceSettings::* SettingOf(FloatParameter parameter) {
    switch (parameter) {
        case Volume: return &AudioSourceSettings::Volume;
        case Pitch: return &AudioSourceSettings::Pitch;
        case PanStereo: return &AudioSourceSettings::PanStereo;
        case StereoDelayPanning: return &AudioSourceSettings::StereoDelayPanning;
        case DopplerLevel: return &AudioSourceSettings::DopplerLevel;
        case MinDistance: return &AudioSourceSettings::MinDistance;
        case MaxDistance: return &AudioSourceSettings::MaxDistance;
        case SpatialBlend: return &AudioSourceSettings::SpatialBlend;
        case Spread: return &AudioSourceSettings::Spread;
        default: return nullptr;
    }
}

}  // namespace

void PlaybackInstance::Setup(Ref<NodeAction> usedNodeAction, Ref<NodePlayback> nodePlayback, Ref<Entity> sceneObject) {
    m_usedNodeAction = std::move(usedNodeAction);
    m_nodePlayback = std::move(nodePlayback);
    m_sceneObject = std::move(sceneObject);
    // Modifiers belong to one playback, so a reused instance must not inherit them.
    m_parameterModifiers.reset();
}

void PlaybackInstance::Clear() {
    // This drops the modifiers too. The old guid may stay, because IsEmitterValid fails on the
    // null emitter before it compares guids.
    Setup(nullptr, nullptr, nullptr);
    OnPlaybackStarted = OnPlaybackEnded = {};
    HasStopped = false;
    UsedDelayInSeconds = 0;
    m_emitter = nullptr;
}

// The guid is read once, here, so the emitter must already carry the guid of this playback.
void PlaybackInstance::SetEmitter(const Ref<AudioEmitter>& emitter) {
    m_emitter = emitter;
    m_playbackGuid = emitter->PlaybackGuid();
}

// This and AudioClipKey follow their pointers without a null test, so they need an instance that
// is set up and not yet cleared.
const std::string& PlaybackInstance::AudioEventName() const { return m_usedNodeAction->EventName; }

const std::string& PlaybackInstance::AudioClipKey() const { return m_nodePlayback->Node->AudioClipKey; }

Ref<AudioNode> PlaybackInstance::AudioClipNode() const { return m_nodePlayback ? m_nodePlayback->Node : nullptr; }

Ref<AudioNode> PlaybackInstance::GetSourceNode() const { return m_usedNodeAction ? m_usedNodeAction->Node() : nullptr; }

Ref<AudioNode> PlaybackInstance::InstanceNode() const { return IsEmitterValid() ? m_emitter->Node() : nullptr; }

bool PlaybackInstance::TryAccessPlaybackNode(const Action<AudioNode&>& actionIfFound) const {
    auto node = PlaybackNode();
    // The callback may be empty; the result then just tells whether the node is there.
    if (node && actionIfFound) actionIfFound(*node);
    return !!node;
}

// Emitters are recycled, so the pointer alone proves nothing. A different guid means that the
// emitter now serves another playback.
bool PlaybackInstance::IsEmitterValid() const { return m_emitter && m_emitter->PlaybackGuid() == m_playbackGuid; }

Ref<AudioEmitter> PlaybackInstance::Emitter() const { return IsEmitterValid() ? m_emitter : nullptr; }

bool PlaybackInstance::HasPlayback() const { return IsEmitterValid() && !m_emitter->IsStopped(); }

double PlaybackInstance::PlaybackTime() const { return HasPlayback() ? m_emitter->PlaybackTime() : 0; }

float PlaybackInstance::GetCombinedValue(FloatParameter parameter) const {
    if (!IsEmitterValid()) return 0;
    auto& node = *m_emitter->Node();
    float value = node.GetCombinedValue(parameter);
    // A muted node returns its volume before the modifiers run, since one of them could make it
    // audible again.
    if (!m_parameterModifiers || (parameter == Volume && node.IsMutedNode())) return value;
    // Modifiers stack in list order: each one works on the result of the one before. The stacked
    // result can leave the parameter's range, hence the clamp after the loop.
    for (auto& modifier : *m_parameterModifiers)
        if (modifier->ParameterToModify() == parameter)
            value = modifier->ApplyTo(value, "PlaybackInstance.ApplyPlaybackInstanceModifiersFor");
    return ParameterDefaults::GetDefaultsFor(parameter).Clamp(value);
}

void PlaybackInstance::Stop(std::optional<float> fade) {
    // An override of 0 still counts as an override; only an empty one falls back to FadeOut. The
    // fallback is read from the node directly, so this playback's modifiers do not change it.
    if (IsEmitterValid()) m_emitter->Stop(fade ? *fade : m_emitter->Node()->GetCombinedValue(FadeOut));
}

void PlaybackInstance::Pause(std::optional<float> fade) {
    if (IsEmitterValid()) m_emitter->Pause(fade ? *fade : m_emitter->Node()->GetCombinedValue(FadeOut));
}

void PlaybackInstance::Resume(std::optional<float> fade) {
    // Resuming is a Play on the same emitter, so its fallback is FadeIn.
    if (IsEmitterValid()) m_emitter->Play(fade ? *fade : m_emitter->Node()->GetCombinedValue(FadeIn));
}

void PlaybackInstance::SetByCaller(FloatParameter parameter, float value) {
    // Only the modifiers of this parameter go. If that leaves none for a trigger name, the next
    // realtime input with that name copies them from the tree again.
    if (m_parameterModifiers)  // A moving modifier would overwrite the caller's value.
        std::erase_if(*m_parameterModifiers,
                      [&](auto& modifier) { return modifier->ParameterToModify() == parameter; });
    SetEmitterParameterValue(parameter, value);
}

void PlaybackInstance::SetVolume(float volumeFactor) {
    // The factor applies to the node's volume, not to the last value set, so calls do not
    // compound: with a node volume of 0.8, calling this twice with 0.5 gives 0.4 both times.
    SetByCaller(Volume, IsEmitterValid() ? m_emitter->Node()->GetCombinedValue(Volume) * volumeFactor : 0);
}

void PlaybackInstance::SetPitch(float pitchFactor) { SetByCaller(Pitch, pitchFactor); }

void PlaybackInstance::SetPan(float pan) { SetByCaller(PanStereo, pan); }

// The caller must have created the modifier list. The candidates come from the clip node's
// hierarchy, but only those whose owner stands above this playback's node are taken. They are
// stored as copies, so this playback's inputs stay apart from the tree's modifiers.
void PlaybackInstance::CopyModifiersListeningTo(const std::string& parameterName) {
    auto node = InstanceNode();
    auto hierarchy = node ? AudioClipNode()->GetHierarchy() : nullptr;
    if (!hierarchy) return;
    for (auto& [owner, modifier] : hierarchy->RealtimeParameters.GetModifiersWithTriggerName(parameterName))
        if (node->IsDescendantOf(*owner)) m_parameterModifiers->push_back(modifier->GetCopy());
}

void PlaybackInstance::SetRealtimeParameterInputValue(const std::string& parameterName, float inputValue,
                                                      float transitionSeconds) {
    if (!m_parameterModifiers) m_parameterModifiers.emplace();
    auto listens = [&](auto& modifier) { return modifier->TriggerName() == parameterName; };
    // The copy is made only when no modifier listens to this name yet. Otherwise a second input
    // would add a second set, and GetCombinedValue would apply the same effect twice.
    if (std::ranges::none_of(*m_parameterModifiers, listens)) CopyModifiersListeningTo(parameterName);
    for (auto& modifier : *m_parameterModifiers)
        if (listens(modifier)) modifier->SetInputValueForPlaybackInstance(*this, inputValue, transitionSeconds);
}

bool PlaybackInstance::HasChangingModifiers() const {
    return m_parameterModifiers &&
           std::ranges::any_of(*m_parameterModifiers, [](auto& modifier) { return modifier->IsChanging(); });
}

void PlaybackInstance::UpdateNodeModifiers(double clockNow) {
    if (!m_parameterModifiers) return;
    // An output is computed again only where the input moved, so modifiers at rest cost no update
    // of the emitter here.
    for (auto& modifier : *m_parameterModifiers)
        if (modifier->UpdateChangingInputValue(clockNow)) modifier->UpdateOutputValue(*this);
}

void PlaybackInstance::ApplyPlaybackInstanceModifiersFor(FloatParameter parameter) {
    // Without a list, the emitter keeps its current value. With one, even an empty one, the value
    // is computed again.
    if (m_parameterModifiers) UpdateEmitterParameterValue(parameter);
}

void PlaybackInstance::UpdateEmitterParameterValue(FloatParameter parameter) {
    SetEmitterParameterValue(parameter, GetCombinedValue(parameter));
}

// Changing a cutoff or a resonance enables its filter, even when the tree's switch is off, until the next full refresh.
void PlaybackInstance::SetEmitterParameterValue(FloatParameter parameter, float value) {
    if (!IsEmitterValid()) return;
    // A filter takes its cutoff and resonance together, so the one that is not being set is looked
    // up. Setting LowPassCutoff to 800 passes 800 along with the combined LowPassResonanceQ.
    auto valueOf = [&](FloatParameter wanted) { return wanted == parameter ? value : GetCombinedValue(wanted); };
    // Parameters of the other filters, such as EchoDelay, match no branch here and reach the
    // emitter through UpdateFilters.
    if (auto setting = SettingOf(parameter))
        m_emitter->Settings.*setting = value;
    else if (parameter == LowPassCutoff || parameter == LowPassResonanceQ)
        m_emitter->EnableLowPassFilter(valueOf(LowPassCutoff), valueOf(LowPassResonanceQ));
    else if (parameter == HighPassCutoff || parameter == HighPassResonanceQ)
        m_emitter->EnableHighPassFilter(valueOf(HighPassCutoff), valueOf(HighPassResonanceQ));
    m_emitter->ApplySettings();
}

// The full refresh: it overwrites values set by a caller. ApplySettings comes last, so the voice
// gets settings and filters in one step.
void PlaybackInstance::UpdateAllParametersForAudioEmitter() {
    if (!IsEmitterValid()) return;
    auto& node = *m_emitter->Node();
    auto& settings = m_emitter->Settings;
    for (auto parameter : {Volume, Pitch, PanStereo, StereoDelayPanning})
        settings.*SettingOf(parameter) = GetCombinedValue(parameter);
    settings.LoopClip = node.GetCombinedValue(BoolParameter::LoopClip);
    settings.BypassEffects = node.GetCombinedValue(BoolParameter::BypassEffects);
    settings.Priority = node.GetCombinedValue(IntParameter::Priority);
    settings.OutputAudioMixerGroup = node.GetCombinedValueForOutputAudioMixerGroup();
    m_emitter->OutliveTrackedSceneObject = node.GetCombinedValue(BoolParameter::Indestructible);
    // A sound without a position skips this, and its spatial settings stay as they were.
    if (m_emitter->HasPosition()) UpdateSpatialSettings();
    UpdateFilters();
    m_emitter->ApplySettings();
}

// UpdateAllParametersForAudioEmitter has already checked the emitter, which this and UpdateFilters
// use without a test.
void PlaybackInstance::UpdateSpatialSettings() {
    auto& node = *m_emitter->Node();
    auto& settings = m_emitter->Settings;
    for (auto parameter : {DopplerLevel, MaxDistance, MinDistance, SpatialBlend, Spread})
        settings.*SettingOf(parameter) = GetCombinedValue(parameter);
    auto curveOf = [&](AudioSourceCurveType type) {
        auto setting = node.GetCombinedValueForCustomCurve(type);
        // A disabled curve becomes an empty one, which also removes the curve of an earlier
        // refresh and lets the plain value count again.
        return setting.Disabled ? Curve() : setting.CustomCurve;
    };
    settings.Rolloff = node.GetCombinedValueForRolloffMode();
    settings.SpatialBlendCurve = curveOf(AudioSourceCurveType::SpatialBlend);
    settings.SpreadCurve = curveOf(AudioSourceCurveType::Spread);
}

void PlaybackInstance::UpdateFilters() {
    auto& emitter = *m_emitter;
    auto v = [&](FloatParameter parameter) { return GetCombinedValue(parameter); };
    auto& node = *emitter.Node();
    auto isOn = [&](BoolParameter filterSwitch, FilterKind kind) {
        // Disabling comes before the switch is read, so a filter whose switch is off is removed,
        // even one that SetEmitterParameterValue had enabled. The voice does not hear the gap, as
        // filters reach it only with ApplySettings.
        emitter.DisableFilter(kind);
        return node.GetCombinedValue(filterSwitch);
    };
    if (isOn(BoolParameter::HighPassFilter, FilterKind::HighPass))
        emitter.EnableHighPassFilter(v(HighPassCutoff), v(HighPassResonanceQ));
    if (isOn(BoolParameter::LowPassFilter, FilterKind::LowPass))
        emitter.EnableLowPassFilter(v(LowPassCutoff), v(LowPassResonanceQ));
    if (isOn(BoolParameter::EchoFilter, FilterKind::Echo))
        emitter.EnableEchoFilter(v(EchoDecayRatio), v(EchoDelay), v(EchoDryMix), v(EchoWetMix));
    if (isOn(BoolParameter::DistortionFilter, FilterKind::Distortion))
        emitter.EnableDistortionFilter(v(DistortionLevel));
    // These values fill ReverbSettings by position. All its fields are floats, so a swapped pair
    // would still compile; keep the order of the struct.
    if (isOn(BoolParameter::ReverbFilter, FilterKind::Reverb))
        emitter.EnableReverbFilter({v(ReverbDryLevel), v(ReverbRoom), v(ReverbRoomHF), v(ReverbRoomLF),
                                    v(ReverbDecayTime), v(ReverbDecayHFRatio), v(ReverbReflectionsLevel),
                                    v(ReverbReflectionsDelay), v(ReverbLevel), v(ReverbDelay), v(ReverbHFReference),
                                    v(ReverbLFReference), v(ReverbDiffusion), v(ReverbDensity)});
    if (isOn(BoolParameter::ChorusFilter, FilterKind::Chorus))
        emitter.EnableChorusFilter(v(ChorusDryMix), v(ChorusWetMix1), v(ChorusWetMix2), v(ChorusWetMix3),
                                   v(ChorusDelay), v(ChorusRate), v(ChorusDepth));
}

}  // namespace game::audio

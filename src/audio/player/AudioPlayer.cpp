/*
 * Runs the sounds of one audio player from frame to frame. Update fires the delayed starts that
 * are due, recycles stopped emitters and refreshes changing modifiers; LateUpdate lets clips
 * complete, decides which voices are virtual, then places and starts them. Both work on
 * m_activeEmitters, where a stopped emitter stays until the next Update. Listeners can post, stop
 * sounds or tear the player down in the middle of this, so lists that they can change are walked
 * by index, copied or moved out. After Teardown the player starts nothing more.
 */
#include "audio/player/AudioPlayer.h"

#include "audio/Core.h"
#include "audio/banks/AudioBundle.h"
#include "audio/banks/SoundBankManager.h"
#include "audio/legacy/AudioGroup.h"
#include "audio/log/Logger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/playback/NodePlayback.h"
#include "audio/player/AudioCoreSettings.h"
#include "audio/player/AudioManager.h"
#include "engine/render/Camera.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {
namespace {

template <class T> void AddOnce(std::vector<Ref<T>>& list, const Ref<T>& item) {
    if (std::find(list.begin(), list.end(), item) == list.end()) list.push_back(item);
}

// Sounds that are heard keep their place among equals, so that no two of them trade it back and forth.
bool IsMoreImportant(const AudioEmitter* a, const AudioEmitter* b) {
    // The parts are compared in order: audible before silent, lower Priority number, louder,
    // already real, lower GUID. Priority 10 at volume 0.2 beats priority 20 at volume 1, but at
    // volume 0 it loses. Negative and NaN volumes count as 0, which keeps the order consistent for
    // nth_element.
    auto rank = [](const AudioEmitter* e) {
        float volume = e->Settings.Volume > 0 ? e->Settings.Volume : 0;
        return std::tuple(volume == 0, e->Settings.Priority, -volume, e->IsVirtual(), e->PlaybackGuid());
    };
    return rank(a) < rank(b);
}

}  // namespace

AudioPlayer::AudioPlayer(Ref<AudioCoreSettings> settings)
    : m_settings(std::move(settings)), m_hierarchy(New<Hierarchy>()), m_soundBankManager(New<SoundBankManager>()) {}

void AudioPlayer::SetHierarchy(Ref<Hierarchy> hierarchy) {
    // Nodes belong to their assets and outlive a hierarchy, so they must not keep its children or its playback.
    if (hierarchy != m_hierarchy) std::exchange(m_hierarchy, hierarchy)->SetNodes(nullptr, {});
    ResetTimersAndAudioMixerGroups();
}

void AudioPlayer::ResetTimersAndAudioMixerGroups() {
    for (auto& node : m_hierarchy->Nodes()) {
        node->ResetTimers();
        node->UpdateOutputAudioMixerGroup(*m_settings);
    }
}

void AudioPlayer::LoadMasterHierarchy() {
    // A bundle wins over the legacy group. With neither, the empty hierarchy from the constructor
    // stays.
    if (m_settings->MasterHierarchy)
        LoadAudioBundle(m_settings->MasterHierarchy);
    else if (!m_settings->MasterAudioGroup.empty())
        SetHierarchy(AudioGroup::LoadHierarchy(m_settings->MasterAudioGroup));
}

void AudioPlayer::LoadAudioBundle(const Ref<AudioBundle>& bundle) {
    if (!m_isTornDown && !bundle->IsLoadedIn(*this)) bundle->LoadInto(*this);
}

void AudioPlayer::StopAudioEvents(const std::string& eventName) {
    for (auto& node : m_hierarchy->GetNodesForEventName(eventName)) {
        auto& playing = node->GetBranchPlaybackInstances();
        // Stopping an instance unregisters it from the node's list, so a copy is walked, in
        // reverse order.
        for (auto& instance : std::vector<Ref<PlaybackInstance>>(playing.rbegin(), playing.rend())) instance->Stop();
    }
}

void AudioPlayer::ApplyMutes() {
    // The emitters are asked directly, so that sounds fading out of an unloaded bundle are reached too.
    for (auto& emitter : m_activeEmitters) {
        if (emitter->Instance) {
            emitter->Instance->UpdateAllParametersForAudioEmitter();
        } else if (emitter->Node()->IsMutedNode()) {
            // Fire-and-forget emitters carry no instance that could recompute their parameters, so
            // a mute writes the volume directly.
            emitter->Settings.Volume = 0;
            emitter->ApplySettings();
        }
    }
    if (!m_settings->MainAudioMixer) return;
    auto muteChannel = [](const std::string& channelKey, bool mute) {
        AudioOutput::SetExposedGain(channelKey, mute ? AudioOutput::SILENCE : 0);
    };
    muteChannel(m_settings->ExposedSfxVolumeKey, Core::IsSfxMuted());
    muteChannel(m_settings->ExposedMusicVolumeKey, Core::IsMusicMuted());
    muteChannel(m_settings->ExposedAmbienceVolumeKey, Core::IsAmbienceMuted());
}

void AudioPlayer::AddNodeWithChangingParameterModifier(const Ref<AudioNode>& node) {
    AddOnce(m_nodesWithChangingParameterModifiers, node);
}

void AudioPlayer::AddPlaybackInstanceWithChangingParameterModifier(const Ref<PlaybackInstance>& instance) {
    AddOnce(m_playbackInstancesWithChangingParameterModifiers, instance);
}

void AudioPlayer::Update() {
    m_hierarchy->UpdateHierarchy();
    m_hierarchy->RealtimeParameters.DropInputsOfEndedSceneObjects();
    RunDelayedStarts();
    TrackVoiceCount();  // This comes before recycling, or the moment at which the limit was reached would be missed.
    RecycleStoppedEmitters();
    UpdateChangingModifiers();
    m_soundBankManager->Update();
}

void AudioPlayer::RunDelayedStarts() {
    // The walk runs backwards so that erasing an entry moves only those already checked: with
    // three entries, removing index 1 shifts down index 2. Starts that listeners add meanwhile
    // land behind the walk and wait for the next Update. A teardown empties the list, so the flag
    // is tested before each access.
    for (std::size_t i = m_delayedStarts.size(); i-- > 0 && !m_isTornDown;) {
        if (Clock::Now() < m_delayedStarts[i].StartTime) continue;
        // The start leaves the list before it is posted, because posting runs listeners that may
        // add starts and move the storage.
        auto start = std::move(m_delayedStarts[i].Start);
        m_delayedStarts.erase(m_delayedStarts.begin() + static_cast<std::ptrdiff_t>(i));
        auto leaf = start.instance->AudioClipNode();
        // While it waited, its branch may have left the tree. A loop whose object has gone would never be stopped.
        bool isOrphanedLoop = start.posted->HasTrackedSceneObjectEnded() &&
                              leaf->GetCombinedValue(BoolParameter::LoopClip) &&
                              !leaf->GetCombinedValue(BoolParameter::Indestructible);
        if (leaf->IsAttachedToHierarchy() && leaf->IsActiveBranch() && !isOrphanedLoop) PostEventNow(start);
    }
}

void AudioPlayer::Recycle(const Ref<AudioEmitter>& emitter) {
    // This balances the increase in TakeEmitter.
    emitter->ClipHandle->DecreaseReferenceCount();
    auto posted = std::move(emitter->Posted);
    auto instance = std::move(emitter->Instance);
    m_audioEmitterPool.Release(emitter);
    // Fire-and-forget emitters end here. The instance they used is shared and must not reach the
    // spares.
    if (!instance) return;
    // Each record refers to the next one, so they are offered in this order.
    auto playback = instance->GetNodePlayback();
    m_sparePostedActions.Offer(std::move(posted));
    m_spareInstances.Offer(std::move(instance));
    while (playback) m_spareNodePlaybacks.Offer(std::exchange(playback, Ref(playback->ParentNodePlayback)));
}

void AudioPlayer::RecycleStoppedEmitters() {
    // Dropping the last result first lets go of the posted actions it holds, so that they can be
    // reused.
    m_lastResult = nullptr;
    std::erase_if(m_activeEmitters, [&](const Ref<AudioEmitter>& emitter) {
        if (!emitter->IsStopped()) return false;
        Recycle(emitter);
        return true;
    });
}

void AudioPlayer::UpdateChangingModifiers() {
    auto& nodes = m_nodesWithChangingParameterModifiers;
    auto& instances = m_playbackInstancesWithChangingParameterModifiers;
    // Entries that no longer change are dropped first. The updates then run over copies, since
    // they may add entries to these lists.
    std::erase_if(nodes, [](auto& node) { return !node->HasChangingModifiers(); });
    std::erase_if(instances, [](auto& instance) { return instance->HasStopped || !instance->HasChangingModifiers(); });
    for (auto& node : std::vector(nodes)) node->UpdateNodeModifiers(Clock::Now());
    for (auto& instance : std::vector(instances)) instance->UpdateNodeModifiers(Clock::Now());
}

void AudioPlayer::TrackVoiceCount() {
    int before = AudioManager::MaxEmitterCount, now = ActiveEmitterCount();
    if (now <= before) return;
    AudioManager::MaxEmitterCount = now;
    // Comparing the old maximum with the new one logs a threshold only when it is crossed. If
    // REAL_VOICES were 32, a rise from 30 to 33 would log, and a later return to 33 would have
    // left the method above.
    if (before <= AudioOutput::REAL_VOICES && AudioOutput::REAL_VOICES < now)
        Logger::logger().Info({.Type = InfoType::PlaybackExceededMaxRealVoices, .Number = now});
    if (before < AudioOutput::VIRTUAL_VOICES && AudioOutput::VIRTUAL_VOICES <= now)
        Logger::logger().Warning({.Type = InfoType::PlaybackUsedMaxVirtualVoices, .Number = now});
}

void AudioPlayer::LateUpdate() {
    // A clip that ends may start the next one, which then joins the list.
    for (std::size_t i = 0; i < m_activeEmitters.size(); ++i) Ref(m_activeEmitters[i])->LateUpdate();
    if (std::ranges::all_of(m_activeEmitters, [](auto& emitter) { return emitter->IsStopped(); })) return;
    auto& mixer = AudioOutput::GetMixer();
    Mixer::Batch batch(mixer);
    // Virtual voices are chosen before pending voices start, so a new sound already has its state
    // by then.
    ChooseVirtualVoices();
    auto cameras = Camera::All();
    for (auto& emitter : m_activeEmitters) {
        if (emitter->HasPosition()) emitter->UpdatePlacement(cameras);
        emitter->StartPendingVoice(mixer);
    }
}

void AudioPlayer::ChooseVirtualVoices() {
    auto& playing = m_byImportance;
    playing.clear();
    for (auto& emitter : m_activeEmitters)
        if (emitter->IsPlaying()) playing.push_back(emitter.Ptr());
    auto firstVirtual = playing.begin() + std::min<std::ptrdiff_t>(std::ssize(playing), AudioOutput::REAL_VOICES);
    // Only the split matters, not the order within each part. If REAL_VOICES were 32, the 8 least
    // important of 40 playing emitters would become virtual; with 32 or fewer the split lies at
    // the end, and all are set to real.
    std::nth_element(playing.begin(), firstVirtual, playing.end(), &IsMoreImportant);
    for (auto emitter = playing.begin(); emitter != playing.end(); ++emitter)
        (*emitter)->SetVirtual(emitter >= firstVirtual);
}

void AudioPlayer::Teardown(bool notifyListeners) {
    // The flag goes up first: listeners that post during the teardown are refused, and a nested
    // call returns at once.
    if (std::exchange(m_isTornDown, true)) return;
    m_delayedStarts.clear();
    m_lastResult = nullptr;
    for (auto& emitter : m_activeEmitters) {
        if (!emitter->Posted) continue;
        // All posts are cancelled before the first emitter stops, so that no completion can
        // continue a sequence or restart a loop.
        emitter->Posted->IsCancelled = true;
        if (notifyListeners) continue;
        emitter->Posted->OnPlaybackEnded.Clear();
        emitter->Instance->OnPlaybackEnded.Clear();
    }
    // The list is moved out because stopping runs listeners, which could otherwise reach it while
    // it is being walked.
    for (auto& emitter : std::exchange(m_activeEmitters, {})) {
        emitter->Stop(0);
        // When a listener tears the player down, the emitter that has just completed is stopped but still registered.
        if (emitter->Posted) emitter->Node()->UnregisterNodePlaybackInstance(*emitter->Posted, *emitter->Instance);
        emitter->ResetForRecycling();
    }
    m_audioEmitterPool.Clear();
    m_nodesWithChangingParameterModifiers.clear();
    m_playbackInstancesWithChangingParameterModifiers.clear();
    m_hierarchy->BranchSwitches.ClearBranchSwitches();
    m_hierarchy->SetNodes(nullptr, {});
}

}  // namespace game::audio

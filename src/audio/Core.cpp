/*
 * Turns the static calls of the game into calls on whichever audio player, hierarchy, switch set
 * or bank manager is current, looked up anew for each call. Little state lives here: three mute
 * flags cached over the device settings, the debugger window and two log levels. Playback controls
 * act on the instance they are given and drop a null one. Preloading needs an initialized engine:
 * it collects bank names from the hierarchy's nodes, removes the loaded ones and awaits the rest
 * one by one. The remaining functions convert between cents, decibels and plain factors.
 */
#include "audio/Core.h"

#include <fmt/format.h>

#include "audio/banks/SoundBankManager.h"
#include "audio/log/AudioLogger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioManager.h"
#include "audio/player/AudioPlayer.h"
#include "engine/app/Machine.h"
#include "engine/files/DeviceSettings.h"
#include "engine/scene/Scene.h"

namespace game::audio {
namespace {

constexpr const char* RUNTIME_DEBUGGER_TEMPLATE = "devtools/audio/RuntimeDebugger";

// One mute setting: a cached value in front of an integer in the device settings, where anything
// but 0 means muted.
class MuteFlag {
public:
    MuteFlag(const char* label, const char* storedKey) : m_label(label), m_storedKey(storedKey) {}

    // The first call reads the stored value and later ones use the cache. The constructor reads
    // nothing, since these flags are static objects and can be built before the settings are
    // ready.
    bool IsMuted() {
        if (!m_isMuted) m_isMuted = IsStoredMuted();
        return *m_isMuted;
    }

    // The cache changes before ApplyMutes() runs, so a player that asks IsMuted() from there gets
    // the new value.
    void Set(bool isMuted) {
        if (std::exchange(m_isMuted, isMuted).value_or(false) != isMuted) {
            Logger::logger().Info({.Type = InfoType::TopLevelMuteSet,
                                   .Description = fmt::format("{}: {}", m_label, isMuted ? "muted" : "unmuted")});
        }
        // This has to be worked out before SetInt(), because afterwards the stored value equals
        // the new one and the test would be false. Setting the same value twice thus costs no
        // second Save().
        bool mustSave = IsStoredMuted() != isMuted;
        DeviceSettings::SetInt(m_storedKey, isMuted);
        if (mustSave) DeviceSettings::Save();
        AudioManager::ActiveAudioPlayer()->ApplyMutes();
    }

    // Drops only the cache. The stored choice stays, and the next IsMuted() reads it again.
    void Forget() { m_isMuted.reset(); }

private:
    bool IsStoredMuted() const { return DeviceSettings::GetInt(m_storedKey) != 0; }

    // Both pointers are kept without copying the text, so they must outlive the flag, as string
    // literals do.
    const char* m_label;
    const char* m_storedKey;
    // Empty means not read yet, which is different from unmuted.
    std::optional<bool> m_isMuted;
};

// The second argument is the key in the device settings. Changing it would lose the choice that
// players have already stored.
MuteFlag s_music("Music", "CorvaneAudioMuteMusic");
MuteFlag s_sfx("Sfx", "CorvaneAudioMuteSfx");
MuteFlag s_ambience("Ambience", "CorvaneAudioMuteAmbience");
Ref<Entity> s_runtimeDebugger;

// Puts the static state back to its starting values. The two log levels repeat the initial values
// from Core.h, so a change there belongs here too.
STATIC_RESET(ForgetAudioCore) {
    for (auto* flag : {&s_music, &s_sfx, &s_ambience}) flag->Forget();
    s_runtimeDebugger = nullptr;
    Core::LogLevelAudioLog = LogLevel::Info;
    Core::LogLevelDeviceConsole = LogLevel::Warning;
}

// Callers use the reference at once and don't keep it, so a changed hierarchy is picked up by the
// next call.
RealtimeParameters& Realtime() { return AudioManager::ActiveHierarchy()->RealtimeParameters; }

HierarchyBranchSwitches& Switches() { return HierarchyBranchSwitches::ActiveHierarchyBranchSwitches(); }

}  // namespace

Ref<PostResult> Core::PostEvent(const std::string& eventName, const Ref<Entity>& trackedSceneObject,
                                std::optional<float> delay, std::optional<float> fadeDurationOverride) {
    // Unset options are passed on as unset, so the player can tell "no override" from an explicit
    // 0.
    return AudioManager::ActiveAudioPlayer()->PostEvent(eventName, trackedSceneObject, delay, fadeDurationOverride);
}

void Core::StopAudioEvents(const std::string& eventName) {
    AudioManager::ActiveAudioPlayer()->StopAudioEvents(eventName);
}

std::vector<Ref<AudioNode>> Core::GetNodesForEventName(const std::string& eventName) {
    return AudioManager::ActiveHierarchy()->GetNodesForEventName(eventName);
}

// This hands on a reference and not a copy, so it shouldn't be held across a change of the active
// hierarchy.
const std::vector<Ref<AudioNode>>& Core::ActiveNodes() { return AudioManager::ActiveHierarchy()->Nodes(); }

void Core::Stop(const Ref<PlaybackInstance>& instance, std::optional<float> fadeDurationOverride) {
    if (instance) instance->Stop(fadeDurationOverride);
}

void Core::Pause(const Ref<PlaybackInstance>& instance, std::optional<float> fadeDurationOverride) {
    if (instance) instance->Pause(fadeDurationOverride);
}

void Core::Resume(const Ref<PlaybackInstance>& instance, std::optional<float> fadeDurationOverride) {
    if (instance) instance->Resume(fadeDurationOverride);
}

void Core::SetVolume(const Ref<PlaybackInstance>& instance, float volumeFactor) {
    if (instance) instance->SetVolume(volumeFactor);
}

void Core::SetPitch(const Ref<PlaybackInstance>& instance, float pitchFactor) {
    if (instance) instance->SetPitch(pitchFactor);
}

void Core::SetParameterValue(const Ref<PlaybackInstance>& instance, FloatParameter parameter, float value) {
    // A null instance and an instance without a source node both end here with nothing changed.
    if (auto node = instance ? instance->GetSourceNode() : nullptr)
        node->SetParameterValueAndEnable(parameter, value, /*runtimeOnly=*/true);
}

void Core::SetRealtimeParameterInput(const std::string& name, float inputValue, float transitionSeconds) {
    Realtime().Set(name, inputValue, transitionSeconds);
}

void Core::SetRealtimeParameterInput(const std::string& name, float inputValue, const Ref<PlaybackInstance>& instance,
                                     float transitionSeconds) {
    // The target is the instance itself, so unlike the other overloads this one doesn't need an
    // active hierarchy.
    if (instance) RealtimeParameters::Set(name, inputValue, *instance, transitionSeconds);
}

void Core::SetRealtimeParameterInput(const std::string& name, float inputValue, const Ref<Entity>& sceneObject,
                                     float transitionSeconds) {
    Realtime().Set(name, inputValue, sceneObject, transitionSeconds);
}

bool Core::HasRealtimeParameter(const std::string& name) { return Realtime().HasModifiersWithTriggerName(name); }

std::optional<float> Core::GetRealtimeParameterInputValue(const std::string& name) {
    return Realtime().GetLastGlobalInputValue(name);
}

std::optional<float> Core::GetRealtimeParameterInputValue(const std::string& name, const Ref<Entity>& sceneObject) {
    return Realtime().GetLastSceneObjectInputValue(name, sceneObject);
}

void Core::SetRealtimeState(const std::string& stateGroup, const std::string& state, float transitionSeconds) {
    Realtime().SetState(stateGroup, state, transitionSeconds);
}

void Core::ActivateBranchSwitches(const std::string& switchGroup, const std::string& activatedLabel) {
    Switches().ActivateLabel(switchGroup, activatedLabel);
}

void Core::ToggleBranchSwitches(const std::string& switchGroup, bool activate) {
    Switches().ActivateToggle(switchGroup, activate);
}

std::string Core::GetBranchSwitchGroupActiveLabel(const std::string& switchGroup) {
    return Switches().GetActiveLabel(switchGroup);
}

bool Core::IsBranchSwitchGroupActive(const std::string& switchGroup) { return Switches().IsGroupActive(switchGroup); }

bool Core::IsMusicMuted() { return s_music.IsMuted(); }

bool Core::IsSfxMuted() { return s_sfx.IsMuted(); }

bool Core::IsAmbienceMuted() { return s_ambience.IsMuted(); }

void Core::MuteMusic(bool isMuted) { s_music.Set(isMuted); }

void Core::MuteSfx(bool isMuted) { s_sfx.Set(isMuted); }

void Core::MuteAmbience(bool isMuted) { s_ambience.Set(isMuted); }

SoundBankState Core::LoadSoundBank(const std::string& bankName, SoundBankLoading loadingMode) {
    return SoundBankManager::Instance()->LoadSoundBank(bankName, loadingMode);
}

// The name is taken by value because the coroutine may outlive the caller's string while it is
// suspended.
Task<SoundBankState> Core::LoadSoundBankAsync(std::string bankName) {
    auto banks = SoundBankManager::Instance();
    co_await banks->LoadSoundBankAsync(bankName);
    // The outcome is read from the bank's state after the wait. An empty name gives
    // SoundBankNotFound without asking for a state.
    co_return bankName.empty() ? SoundBankState::SoundBankNotFound : banks->GetBankState(bankName);
}

bool Core::IsSoundBankLoaded(const std::string& bankName) { return IsLoaded(GetBankState(bankName)); }

SoundBankState Core::GetBankState(const std::string& bankName) {
    return SoundBankManager::Instance()->GetBankState(bankName);
}

void Core::UnloadSoundBank(const std::string& bankName) { SoundBankManager::Instance()->UnloadSoundBank(bankName); }

// Names come in the order of their first appearance, without repeats or empty ones: nodes with
// "ui", "", "ui", "music" give "ui", "music". Each filter applies only when its flag is set.
std::vector<std::string> Core::GetSoundBankNamesFromHierarchy(bool includeOnlyActiveAudioClips,
                                                              bool includeOnlyPreloadableSoundBanks) {
    std::vector<std::string> names;
    for (auto& node : ActiveNodes()) {
        if (includeOnlyActiveAudioClips && !(node->AudioClipEnabled && node->IsActiveBranch())) continue;
        if (includeOnlyPreloadableSoundBanks && !node->GetCombinedValue(BoolParameter::PreloadableSoundBanks)) continue;
        auto name = node->GetCombinedValue(StringParameter::SoundBankName);
        if (!name.empty() && !std::ranges::count(names, name)) names.push_back(name);
    }
    return names;
}

std::vector<std::string> Core::GetPreloadableSoundBankNames() {
    return GetSoundBankNamesFromHierarchy(/*includeOnlyActiveAudioClips=*/true,
                                          /*includeOnlyPreloadableSoundBanks=*/true);
}

std::vector<std::string> Core::GetSoundBankNamesForEvent(const std::string& eventName) {
    return AudioManager::GetSoundBankNamesForEvent(eventName);
}

Task<bool> Core::PreloadSoundBanks() {
    auto& log = Logger::logger();
    if (!IsInitialized()) {
        log.Info("Core.PreloadSoundBanks() POSTPONED. Audio Core not yet initialized.");
        co_return false;
    }
    auto toLoad = GetPreloadableSoundBankNames();
    // erase_if returns how many names it removed, so toLoad keeps just the banks still to be
    // fetched.
    auto alreadyLoaded = std::erase_if(toLoad, &IsSoundBankLoaded);
    log.Info(fmt::format("Core.PreloadSoundBanks() Loading: {}, already loaded: {}", toLoad.size(), alreadyLoaded));
    std::size_t loaded = 0;
    // A failed bank doesn't end the loop. With five names, two already loaded and one failing,
    // this counts 2, logs "failed: 1" and returns false. With nothing left to load, 0 equals 0 and
    // the result is true.
    for (auto& name : toLoad) loaded += IsLoaded(co_await LoadSoundBankAsync(name));
    auto failures = loaded < toLoad.size() ? fmt::format(", failed: {}", toLoad.size() - loaded) : "";
    log.Info(fmt::format("Core.PreloadSoundBanks() Done. Loaded: {}{}", loaded, failures));
    co_return loaded == toLoad.size();
}

bool Core::IsInitialized() { return AudioManager::IsInitialized(); }

double Core::GetRuntimeInSeconds() { return Clock::Now(); }

std::string Core::GetAudioLogAsText() { return Logger::AudioLogger().GetAudioLogAsText(); }

void Core::CopyAudioLogToClipboard() {
    auto text = GetAudioLogAsText();
    Machine::SetClipboard(text);
    // Reading the clipboard back shows how much was accepted. An empty or complete result needs no
    // second attempt.
    auto kept = Machine::Clipboard().size();
    if (kept == 0 || kept >= text.size()) return;
    // The system has cut the text off, but the newest lines are the ones that matter.
    auto prefix = fmt::format("Truncated AudioLog (max length: {})\n", kept);
    // The prefix takes its share of the limit. With 1000 kept, it uses 38 characters and the last
    // 962 of the log follow. The min() stops the unsigned subtraction from wrapping when the limit
    // is shorter than the prefix; then no log text is added.
    Machine::SetClipboard(prefix + text.substr(text.size() - (kept - std::min(kept, prefix.size()))));
}

void Core::ShowRuntimeDebugger() {
    // A window that already exists is shown again, so repeated calls don't create a second one.
    if (s_runtimeDebugger) return s_runtimeDebugger->SetActive(true);
    auto window = Assets::TryGet<Entity>(RUNTIME_DEBUGGER_TEMPLATE);
    if (!window) return Logger::logger().Warning("This build of the game has no audio debugger.");
    s_runtimeDebugger = Instantiate(window);
    Scenes::Keep(s_runtimeDebugger);
}

// An octave is 1200 cents and doubles the pitch: 1200 gives 2, -1200 gives 0.5 and 0 gives 1.
float Core::GetPitchFactorFromDeltaCents(float deltaCents) { return std::exp2(deltaCents / 1200); }

// The factor must be above 0, as the logarithm has no finite value otherwise.
float Core::GetDeltaCentsForPitchFactor(float pitchFactor) { return std::log2(pitchFactor) * 1200; }

float Core::GetVolumeChangeInDB(float volumeFactor) {
    // Half the volume gives about -6 dB. Zero and negative factors skip the logarithm, which would
    // give minus infinity or NaN.
    return volumeFactor > 0 ? 20 * std::log10(volumeFactor) : std::numeric_limits<float>::lowest();
}

// -20 dB gives 0.1. The lowest float, used above for silence, underflows to 0 here, so silence
// survives the round trip.
float Core::GetVolumeChangeFactorFromDB(float changeInDb) { return std::pow(10.0f, changeInDb / 20); }

}  // namespace game::audio

// Core: the front door of the audio engine. The game says what happened, and the audio tree says how it sounds.
//   audio::Core::PostEvent("ui/ui_select");
//   m_fuse = audio::Core::PostEvent("gameplay/gem_fuse_loop", bomb);   m_fuse->SetPitch(1.2f);
//   m_fuse->StopAllPlayback();
// It is for the main thread. Nothing here throws: a failure ends in a log entry and an empty or cancelled result.
#pragma once
#include "audio/banks/SoundBankState.h"
#include "audio/log/LogLevel.h"
#include "audio/playback/PostResult.h"

namespace game::audio {

class Core {
public:
    using SoundBankState = audio::SoundBankState;
    using SoundBankLoading = audio::SoundBankLoading;

    // --- Events. The result is never null. The sound follows the tracked object. Delay and fade are in seconds.
    static Ref<PostResult> PostEvent(const std::string& eventName, const Ref<Entity>& trackedSceneObject = nullptr,
                                     std::optional<float> delay = {}, std::optional<float> fadeDurationOverride = {});
    static void StopAudioEvents(const std::string& eventName);  // Starts that still wait for their delay go ahead.
    static std::vector<Ref<AudioNode>> GetNodesForEventName(const std::string& eventName);
    static const std::vector<Ref<AudioNode>>& ActiveNodes();

    // --- One playback. A null instance is ignored.
    static void Stop(const Ref<PlaybackInstance>& instance, std::optional<float> fadeDurationOverride = {});
    static void Pause(const Ref<PlaybackInstance>& instance, std::optional<float> fadeDurationOverride = {});
    static void Resume(const Ref<PlaybackInstance>& instance, std::optional<float> fadeDurationOverride = {});
    static void SetVolume(const Ref<PlaybackInstance>& instance, float volumeFactor);
    static void SetPitch(const Ref<PlaybackInstance>& instance, float pitchFactor);
    // This changes the node that owns the event, and so every playback below that node.
    static void SetParameterValue(const Ref<PlaybackInstance>& instance, FloatParameter parameter, float value);

    // --- Realtime parameters: for all playback, for one playback, or for the playback that tracks one object.
    static void SetRealtimeParameterInput(const std::string& name, float inputValue, float transitionSeconds = 0);
    static void SetRealtimeParameterInput(const std::string& name, float inputValue,
                                          const Ref<PlaybackInstance>& instance, float transitionSeconds);
    static void SetRealtimeParameterInput(const std::string& name, float inputValue, const Ref<Entity>& sceneObject,
                                          float transitionSeconds);
    static bool HasRealtimeParameter(const std::string& name);
    static std::optional<float> GetRealtimeParameterInputValue(const std::string& name);
    static std::optional<float> GetRealtimeParameterInputValue(const std::string& name, const Ref<Entity>& sceneObject);
    static void SetRealtimeState(const std::string& stateGroup, const std::string& state, float transitionSeconds = 0);

    // --- Branch switches.
    static void ActivateBranchSwitches(const std::string& switchGroup, const std::string& activatedLabel);

    static void ActivateBranchSwitches(const std::string& switchGroup, std::same_as<bool> auto activate) {
        ToggleBranchSwitches(switchGroup, activate);  // A plain bool parameter would also take a label in quotes.
    }

    static std::string GetBranchSwitchGroupActiveLabel(const std::string& switchGroup);
    static bool IsBranchSwitchGroupActive(const std::string& switchGroup);

    // --- Muting. The flags are stored for the device, not for the player's account.
    static bool IsMusicMuted();
    static bool IsSfxMuted();
    static bool IsAmbienceMuted();
    static void MuteMusic(bool isMuted);
    static void MuteSfx(bool isMuted);
    static void MuteAmbience(bool isMuted);

    // --- Sound banks.
    static SoundBankState LoadSoundBank(const std::string& bankName, SoundBankLoading loadingMode);
    static Task<SoundBankState> LoadSoundBankAsync(std::string bankName);
    static bool IsSoundBankLoaded(const std::string& bankName);
    static SoundBankState GetBankState(const std::string& bankName);
    static void UnloadSoundBank(const std::string& bankName);
    static std::vector<std::string> GetSoundBankNamesFromHierarchy(bool includeOnlyActiveAudioClips,
                                                                   bool includeOnlyPreloadableSoundBanks);
    static std::vector<std::string> GetPreloadableSoundBankNames();
    static std::vector<std::string> GetSoundBankNamesForEvent(const std::string& eventName);
    static Task<bool> PreloadSoundBanks();  // The result is false when a bank failed or the engine is not up yet.

    // --- Diagnostics.
    static bool IsInitialized();
    static double GetRuntimeInSeconds();
    static std::string GetAudioLogAsText();
    static void CopyAudioLogToClipboard();
    static void ShowRuntimeDebugger();

    static inline LogLevel LogLevelAudioLog = LogLevel::Info, LogLevelDeviceConsole = LogLevel::Warning;

    // --- Conversions.
    static float GetPitchFactorFromDeltaCents(float deltaCents);
    static float GetDeltaCentsForPitchFactor(float pitchFactor);
    static float GetVolumeChangeInDB(float volumeFactor);  // Silence gives the lowest float.
    static float GetVolumeChangeFactorFromDB(float changeInDb);

private:
    static void ToggleBranchSwitches(const std::string& switchGroup, bool activate);
};

}  // namespace game::audio

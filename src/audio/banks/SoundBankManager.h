// SoundBankManager: loads the clips of a bank as a unit, counts who still needs them, and can unload idle banks.
// A loaded audio bundle serves as the bank of its own clips.
#pragma once
#include <deque>

#include "audio/banks/AudioContent.h"
#include "audio/banks/SoundBankState.h"
#include "engine/scene/Assets.h"

namespace game::audio {

class AudioBundle;
class Hierarchy;

class SoundBank : public ConfigAsset {
public:
    static constexpr const char* ADDRESSABLE_SOUND_BANK_PREFIX = "Audio/Soundbanks/";

    void Describe(Fields& f) override { f("_audioContents", AudioContents); }

    std::vector<Ref<AudioContent>> AudioContents;
};

struct SoundBankUnloading {  // All times are in seconds.
    double AudioHandleInactiveLifetime = 5;
    bool LocalBankAutoUnload = false;
    double LocalBankAutoUnloadingSeconds = 20;
    bool RemoteBankAutoUnload = false;
    double RemoteBankAutoUnloadingSeconds = 60;
};

class SoundBankManager : public Object, public SoundBankUnloading {
public:
    using Handles = std::unordered_map<std::string, Ref<AudioClipHandle>>;

    static Ref<SoundBankManager> Instance();  // The manager of the active player.

    SoundBankState GetBankState(const std::string& bankName);

    bool IsSoundBankLoaded(const std::string& bankName) { return IsLoaded(GetBankState(bankName)); }

    int GetBankReferenceCount(const std::string& bankName) const;  // The number of its live clip handles.

    SoundBankState LoadSoundBank(const std::string& bankName, SoundBankLoading loadingMode);
    Task<bool> LoadSoundBankAsync(std::string bankName);
    void UnloadSoundBank(const std::string& bankName);
    void KeepActive(const std::string& bankName);

    void RegisterAudioBundle(const std::string& bankName, const Ref<AudioBundle>& audioBundle);
    Ref<AudioBundle> TryGetAudioBundle(const std::string& bankName) const;

    // This loads the clip's bank when it has to. It logs an error and returns null when that fails.
    Ref<AudioClipHandle> GetAudioHandle(const std::string& audioClipKey, const Hierarchy& hierarchy);
    Ref<AudioContent> GetAudioContent(const std::string& audioClipKey) const;

    const Handles& GetAudioHandles() const { return m_audioHandles; }

    void Update();

private:
    struct Bank {
        SoundBankState state = SoundBankState::Unknown;
        double timeoutStarted = 0;
        Ref<AudioBundle> bundle;
    };

    struct SoundBankStateChange {
        std::string SoundBankName;
        SoundBankState NewState;
        std::vector<Ref<AudioContent>> AudioContents;
    };

    Task<> LoadBankTask(std::string bankName, SoundBankLoading loadingMode);
    void UpdateSoundBankStates();
    void UpdateLoadedSoundBank(const SoundBankStateChange& change);
    void UnloadUnusedBanksAfterTimeout();
    void RemoveInactiveAudioHandles();
    void ForgetContentOfHandles();

    std::map<std::string, Bank> m_banks;
    std::unordered_map<std::string, Ref<AudioContent>> m_loadedAudioContent;
    Handles m_audioHandles;
    std::deque<SoundBankStateChange>
        m_asyncSoundBankStateChanges;  // Tasks resume on the main thread, so it needs no lock.
    double m_nextInactiveAudioHandleCheck = 1;
};

}  // namespace game::audio

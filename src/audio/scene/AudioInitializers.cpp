// Two components with which a scene configures the audio engine.
#include "audio/banks/AudioBundle.h"
#include "audio/banks/SoundBankManager.h"
#include "audio/player/AudioCoreSettings.h"
#include "audio/player/AudioManager.h"

namespace game::audio {

// Chooses the core settings and the master tree. The legacy fields win over the settings.
class DeviceAudioInitializer : public Component {
public:
    // Both keys of a Former pair are bound to the same field, so data that uses either name
    // reaches it.
    void Describe(Fields& f) override {
        f("AudioCoreSettingsObject", m_settings);
        f.Former("AudioCoreSettings", m_settingsName)("AudioCoreSettingsResourcesFile", m_settingsName);
        f.Former("MasterAudioGroup", m_legacyMasterGroup)("LegacyMasterAudioGroup", m_legacyMasterGroup);
        f.Former("MasterAudioBundle", m_legacyMasterBundle)("LegacyMasterAudioBundle", m_legacyMasterBundle);
    }

    // The order of the calls decides which tree wins. With a MasterHierarchy in the settings and a
    // legacy bundle too, ResetMasterHierarchy runs twice, and the bundle's call is the last. The
    // legacy group name counts only when there is no legacy bundle.
    void OnAwake() override {
        if (m_settings) {
            AudioManager::ResetAudioCoreSettings(m_settings);
            if (m_settings->MasterHierarchy) AudioManager::ResetMasterHierarchy(m_settings->MasterHierarchy);
        } else {
            // Without a settings object the settings are chosen by name, which is
            // "AudioCoreSettings" unless the scene's data replaces it.
            AudioManager::ResetAudioCoreSettings(m_settingsName);
        }
        if (m_legacyMasterBundle)
            AudioManager::ResetMasterHierarchy(m_legacyMasterBundle);
        else if (!m_legacyMasterGroup.empty())
            AudioManager::ResetMasterAudioGroup(m_legacyMasterGroup);
    }

private:
    Ref<AudioCoreSettings> m_settings;
    std::string m_settingsName = "AudioCoreSettings", m_legacyMasterGroup;
    Ref<AudioBundle> m_legacyMasterBundle;
};

// Hands its unloading settings to the sound bank manager, once, as soon as the audio engine is up.
class SoundBankManagerInitializer : public Component {
public:
    void Describe(Fields& f) override {
        f("AudiohandleInactiveLifetime", m_unloading.AudioHandleInactiveLifetime);
        f.Former("_autoUnload", m_unloading.LocalBankAutoUnload)("LocalBankAutoUnload",
                                                                 m_unloading.LocalBankAutoUnload);
        f("LocalBankAutoUnloadingSeconds", m_unloading.LocalBankAutoUnloadingSeconds);
        f("RemoteBankAutoUnload", m_unloading.RemoteBankAutoUnload);
        f("RemoteBankAutoUnloadingSeconds", m_unloading.RemoteBankAutoUnloadingSeconds);
    }

    void OnFrame() override {
        // The audio engine may come up some frames after this component, so the check is repeated
        // until it has. After the hand-over, later changes to m_unloading have no effect.
        if (m_initialized || !AudioManager::IsInitialized()) return;
        // The cast to the base limits the assignment to the manager's unloading settings. The rest
        // of the manager keeps its state.
        static_cast<SoundBankUnloading&>(*SoundBankManager::Instance()) = m_unloading;
        m_initialized = true;
    }

private:
    SoundBankUnloading m_unloading;
    bool m_initialized = false;
};

COMPONENT(DeviceAudioInitializer);
COMPONENT(SoundBankManagerInitializer);

}  // namespace game::audio

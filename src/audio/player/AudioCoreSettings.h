// AudioCoreSettings: what the audio player is built from. The game's own is content/Audio/AudioCoreSettings.json.
#pragma once
#include "audio/parameters/ParameterValue.h"
#include "engine/sound/MixerSetup.h"

namespace game::audio {

class AudioBundle;

class AudioCoreSettings : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    // Splits "Master/Sfx/ab12" at its last slash into a path and a GUID.
    static std::pair<std::string, std::string> GetAudioGroupPathAndGuidFromStoredString(const std::string& pathAndGuid);
    static std::string GetAudioMixerGroupPath(const AudioMixerGroup& group);  // For example "Master/Effects".
    static AudioMixerGroup FindMatchingGroup(const std::string& path);  // The first bus whose path ends like this.

    AudioMixerGroup TryGetAudioMixerGroup(const std::string& mixerGroupGuid) const;
    void ChangeAudioMixerGroupPath(const AudioMixerGroup& group, const std::string& guid, const std::string& path);

    // With a mixer and a key, muting a category also silences the buses that expose that key.
    Ref<MixerSetup> MainAudioMixer;
    std::string ExposedAmbienceVolumeKey, ExposedSfxVolumeKey, ExposedMusicVolumeKey;

    Ref<AudioBundle> MasterHierarchy;
    std::string MasterAudioGroup = "MASTER";  // The legacy master content, which is used when there is no bundle.

private:
    std::vector<std::string> m_audioMixerGroups;  // Names of buses. The next list runs parallel to this one.
    std::vector<std::string> m_audioMixerGroupPathsAndGuids;
};

}  // namespace game::audio

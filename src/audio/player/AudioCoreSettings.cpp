/*
 * Maps the GUID of a mixer group to a live bus, next to the plain settings of the audio player.
 * Two parallel lists carry the mapping, one of bus names and one of strings that join a path and a
 * GUID. ChangeAudioMixerGroupPath writes an entry, and TryGetAudioMixerGroup finds it again by the
 * GUID half.
 */
#include "audio/player/AudioCoreSettings.h"

#include "audio/banks/AudioBundle.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {

CONFIG_ASSET(AudioCoreSettings);

void AudioCoreSettings::Describe(Fields& f) {
    f("MainAudioMixer", MainAudioMixer)("ExposedAmbienceVolumeKey", ExposedAmbienceVolumeKey);
    f("ExposedSfxVolumeKey", ExposedSfxVolumeKey)("ExposedMusicVolumeKey", ExposedMusicVolumeKey);
    f("MasterAudioGroup", MasterAudioGroup)("MasterHierarchy", MasterHierarchy);
    f("_audioMixerGroups", m_audioMixerGroups)("_audioMixerGroupPathsAndGuids", m_audioMixerGroupPathsAndGuids);
}

std::pair<std::string, std::string> AudioCoreSettings::GetAudioGroupPathAndGuidFromStoredString(
    const std::string& pathAndGuid) {
    auto slash = pathAndGuid.rfind('/');
    // Without a slash the whole string counts as the GUID, and the path stays empty.
    if (slash == pathAndGuid.npos) return {"", pathAndGuid};
    return {pathAndGuid.substr(0, slash), pathAndGuid.substr(slash + 1)};
}

std::string AudioCoreSettings::GetAudioMixerGroupPath(const AudioMixerGroup& group) {
    return group->Into() ? GetAudioMixerGroupPath(group->Into()) + "/" + group->Name() : group->Name();
}

AudioMixerGroup AudioCoreSettings::FindMatchingGroup(const std::string& path) {
    // A slash goes before both strings so that only whole names match: "Effects" finds
    // "Master/Effects" but not "Master/SoundEffects".
    for (auto& bus : AudioOutput::GetMixer().Buses())
        if (("/" + GetAudioMixerGroupPath(bus)).ends_with("/" + path)) return bus;
    return nullptr;
}

AudioMixerGroup AudioCoreSettings::TryGetAudioMixerGroup(const std::string& mixerGroupGuid) const {
    // The lists are loaded separately and can differ in length, so the search stops at the end of
    // the shorter one.
    for (std::size_t i = 0; i < std::min(m_audioMixerGroups.size(), m_audioMixerGroupPathsAndGuids.size()); ++i)
        if (GetAudioGroupPathAndGuidFromStoredString(m_audioMixerGroupPathsAndGuids[i]).second == mixerGroupGuid)
            return AudioOutput::GetMixer().FindBus(m_audioMixerGroups[i]);
    return nullptr;
}

void AudioCoreSettings::ChangeAudioMixerGroupPath(const AudioMixerGroup& group, const std::string& guid,
                                                  const std::string& path) {
    auto found = std::ranges::find(m_audioMixerGroups, group->Name());
    if (found == m_audioMixerGroups.end()) return;
    // The second list takes the length of the first, so the index found there is valid here too.
    m_audioMixerGroupPathsAndGuids.resize(m_audioMixerGroups.size());
    m_audioMixerGroupPathsAndGuids[static_cast<std::size_t>(found - m_audioMixerGroups.begin())] = path + "/" + guid;
}

}  // namespace game::audio

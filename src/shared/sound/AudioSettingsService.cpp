/*
 * Two mute choices live in the device settings, and the setters push them to the audio core. A
 * setter writes its value only when asked to, while the getters read the stored value, so a mute
 * that was not saved does not show in them. RefreshFromPrefs relies on this to bring the core back
 * to the player's choice.
 */
#include "shared/sound/AudioSettingsService.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"

namespace game::sound {

using audio::Core;

static constexpr auto PREFS_KEY_MUTED_SFX = "SfxMuted", PREFS_KEY_MUTED_MUSIC = "MusicMuted";

// The choice is written at once, so that it also holds after a crash.
static void Store(const char* key, bool muted) {
    DeviceSettings::SetInt(key, muted ? 1 : 0);
    DeviceSettings::Save();
}

bool AudioSettingsService::IsSfxMuted() { return DeviceSettings::GetInt(PREFS_KEY_MUTED_SFX) == 1; }

bool AudioSettingsService::IsMusicMuted() { return DeviceSettings::GetInt(PREFS_KEY_MUTED_MUSIC) == 1; }

void AudioSettingsService::SetSfxMute(bool muted, bool save) {
    if (save) Store(PREFS_KEY_MUTED_SFX, muted);
    Core::MuteSfx(muted);
    // Ambience has no stored choice of its own and follows the effects switch.
    Core::MuteAmbience(muted);
}

void AudioSettingsService::SetMusicMute(bool muted, bool save) {
    if (save) Store(PREFS_KEY_MUTED_MUSIC, muted);
    Core::MuteMusic(muted);
}

bool AudioSettingsService::ToggleSfxMute() {
    bool muted = !IsSfxMuted();
    SetSfxMute(muted, /*save=*/true);
    return muted;
}

bool AudioSettingsService::ToggleMusicMute() {
    bool muted = !IsMusicMuted();
    SetMusicMute(muted, /*save=*/true);
    return muted;
}

void AudioSettingsService::RefreshFromPrefs() {
    SetSfxMute(IsSfxMuted(), /*save=*/false);
    SetMusicMute(IsMusicMuted(), /*save=*/false);
}

// Nothing is stored here, so a later RefreshFromPrefs ends the silence.
void AudioSettingsService::TemporarilyMuteAllAudio() {
    SetMusicMute(/*muted=*/true, /*save=*/false);
    SetSfxMute(/*muted=*/true, /*save=*/false);
}

}  // namespace game::sound

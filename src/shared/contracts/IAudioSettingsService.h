// The player's two sound switches. They are kept for the device, and the effects switch also silences the ambience.
#pragma once

namespace game::contracts {

class IAudioSettingsService {
public:
    virtual ~IAudioSettingsService() = default;
    virtual bool IsSfxMuted() = 0;  // The stored choice, whatever a temporary mute has done.
    virtual bool IsMusicMuted() = 0;
    virtual void SetSfxMute(bool muted, bool save) = 0;
    virtual void SetMusicMute(bool muted, bool save) = 0;
    virtual bool ToggleSfxMute() = 0;  // Returns true when the effects are now muted.
    virtual bool ToggleMusicMute() = 0;
    virtual void RefreshFromPrefs() = 0;
    virtual void TemporarilyMuteAllAudio() = 0;  // Lasts until RefreshFromPrefs.
};

}  // namespace game::contracts

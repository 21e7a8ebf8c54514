// AudioSettingsService: stores the player's sound switches and applies them to the audio engine.
#pragma once
#include "engine/core/Container.h"
#include "shared/contracts/IAudioSettingsService.h"

namespace game::sound {

class AudioSettingsService : public Object, public contracts::IAudioSettingsService, public IInitialize {
public:
    void Initialize() override { RefreshFromPrefs(); }

    bool IsSfxMuted() override;
    bool IsMusicMuted() override;
    void SetSfxMute(bool muted, bool save) override;
    void SetMusicMute(bool muted, bool save) override;
    bool ToggleSfxMute() override;
    bool ToggleMusicMute() override;
    void RefreshFromPrefs() override;
    void TemporarilyMuteAllAudio() override;
};

}  // namespace game::sound

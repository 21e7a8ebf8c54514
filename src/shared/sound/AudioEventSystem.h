// AudioEventSystem: the sounds of reward popups, transitions and power-up overlays.
#pragma once
#include "engine/core/Container.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game::sound {

// Posts the sounds of interface moments and holds one piece of state, whether a blasting explosion
// is going on. The activate and end calls of an overlay set and clear it, SetBlastingExplosion
// writes it directly, and IsBlastingExplosion reads it.
class AudioEventSystem : public Object, public contracts::IAudioEventSystem {
public:
    bool IsBlastingExplosion() override { return m_isBlastingExplosion; }

    void SetBlastingExplosion(bool blasting) override { m_isBlastingExplosion = blasting; }

    void OnCloudTransitionIn() override;
    void OnCloudTransitionOut() override;
    void OnStandardRewardPopupOpen() override;
    void OnSupriseRewardPopupOpen() override;
    void OnLevelUpRewardPopupOpen() override;
    void OnChapterUnlockPopupOpen() override;
    void OnBoosterOverlayActivate(records::AudioBoosterType type, bool isAlt, bool isBlastingExplosion) override;
    void OnBoosterOverlayEnd(bool isBlastingExplosion) override;

private:
    Inject<contracts::IAudioBoosterRegistry> m_boosterRegistry;
    // A flag and not a count: one blasting end call clears it.
    bool m_isBlastingExplosion = false;
};

}  // namespace game::sound

// Dandelion scatters seeds at every hit, and looks barer as it runs out of them.
#pragma once
#include "core/mechanics/spawning/SpawningDestroyable.h"

namespace game::mechanics {

class Dandelion : public SpawningDestroyableWith<level::DandelionData> {
public:
    enum class State { Full, Half, Empty };

    void OnDestroyed() override;

protected:
    void RegisterComponentTypes() override;
    void PlayInfiniteEffect(bool playAudio) override;
    void UpdateStateAndAnimations(bool wasDamaged) override;
    void PlayKillAudioAndAnimation() override;
    void PlaySpawnAudio() override;

private:
    State m_state = State::Full;
};

class DandelionAudio {
public:
    static void SpawnPuff(Dandelion::State state, bool infinite);
    static void Shatter();
    static void StopBlizzard();
};

}  // namespace game::mechanics

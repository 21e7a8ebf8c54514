// Beehive sends out bees at every second hit. Each bee takes the place of a bubble.
#pragma once
#include "core/mechanics/spawning/SpawningDestroyable.h"

namespace game::mechanics {

class Beehive : public SpawningDestroyableWith<level::BeehiveData>, public objects::ICriticalCameraObject {
public:
    void OnAwake() override;

    bool IsCriticalForCamera() override { return true; }

protected:
    float MaxSpawnAndDestroyDelay() const override { return 0.5f; }

    int SpawnIntervalByHealth() const override { return 2; }

    void PlayInfiniteEffect(bool) override {}

    void PlaySpawnAudio() override {}

    void RegisterComponentTypes() override;
    void FlyAndReplace(const Ref<objects::Matchable>& matchable) override;
    void OnSpawned(const Ref<Entity>& spawnee) override;
    void UpdateStateAndAnimations(bool wasDamaged) override;
    void PlayKillAudioAndAnimation() override;
};

}  // namespace game::mechanics

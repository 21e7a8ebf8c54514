// When its counter runs out, a PufferfishDispenser puts one pufferfish in the place of the middle bubble and leaves.
#pragma once
#include "core/mechanics/dispensers/DispenserBase.h"
#include "core/rules/safeguard/Counting.h"

namespace game::mechanics {

class PufferfishDispenser : public DispenserBase,
                            public objects::IData<level::PufferfishDispenserData>,
                            public objects::ICriticalCameraObject,
                            public rules::ISpawnerCountProvider {
public:
    void Describe(Fields& f) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override { OnDispenserLoaded(level); }

    // A dispenser that the camera leaves behind still releases its pufferfish.
    void CleanUp() override { Spawn(); }

    bool IsCriticalForCamera() override { return true; }

    Kind CollectorKind() override { return Kind::PufferfishDispenser; }

    // A change of 0 leaves the pufferfish the change of its template.
    float WaterChange() const { return Data().WaterChange; }

protected:
    void Apply(const level::PufferfishDispenserData& data) override { ApplyShared(data); }

    bool SpawnAllowed() override { return !m_spawned; }

    void TrySetSpawnCap() override;
    void Spawn() override;

private:
    Vec2 MakeRoom();

    Ref<Entity> m_skeletalAnimator, m_pufferfishTemplate;
    Ref<ParticleSystem> m_spawnParticles;
    bool m_spawned = false;
};

}  // namespace game::mechanics

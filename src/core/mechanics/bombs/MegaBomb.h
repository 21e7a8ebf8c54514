// MegaBomb is a booster block that counts down with every hit and then explodes twice.
#pragma once
#include "core/objects/elements/MultiHPBoosterBlock.h"

namespace game::objects {
class MultiExplosionBoosterComponent;
class SkeletalAnimator;
}  // namespace game::objects

namespace game::mechanics {

// The animator and the explosion component must both be set in the template, since the code uses
// them from waking or loading onward without a test.
class MegaBomb : public objects::MultiHPBoosterBlock, public objects::IPreWarmable {
public:
    // The shooting and the prewarming both use this number, so the pool stays in step with the
    // trails when it changes.
    static constexpr int RAYCAST_COUNT = 5;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    bool CanBeActivated() override;
    bool CanDispose() override;
    Routine WaitForExplosionsRoutine() override;
    // The implementation ignores the argument and decides by the number of explosions alone.
    Routine WaitForEndOfAnimationRoutine(bool stopExploding) override;
    void CleanUp() override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    std::vector<Ref<Entity>> GetPrewarmedObjects() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

    boosters::ExplodedBy BlastsAs() override { return boosters::ExplodedBy::MegaBomb; }

    bool DestroyWhenOutOfView() override { return true; }

private:
    void ShowHit();
    void UpdateVisuals();
    void OnExplosionEvent();
    void ShootTrail(Vec2 direction);
    std::size_t TrailCount() const;

    // The last hit or the start of an explosion sets this, and loading the level clears it. While
    // it is set, CanBeActivated returns false and matches show no hit.
    bool m_armed = false;
    // The explosion event raises this, and the waiting routine compares it with the count at its
    // start.
    int m_explosionsShown = 0;
    Ref<objects::SkeletalAnimator> m_skeletalAnimator;
    Ref<objects::MultiExplosionBoosterComponent> m_multiExplosionBoosterComponent;
    std::string m_explosion1EventName, m_explosion2EventName;
    Ref<ParticleSystem> m_onExplosionParticle, m_onExplosionParticleHit, m_onHitParticle;
    Ref<Entity> m_particleMegabombTrailReference;
    float m_velocityOfTrailSeconds = 0;  // A trail takes this long to reach a barrier.
};

}  // namespace game::mechanics

// FireSpirit explodes with every hit and then flies to a bubble nearby. Its third explosion is larger and its last.
#pragma once
#include <string>
#include <vector>

#include "core/boosters/explosion/ExplodedBy.h"
#include "core/objects/elements/MultiHPBoosterBlock.h"
#include "engine/Forward.h"
#include "engine/core/Curve.h"
#include "engine/core/Delegate.h"
#include "engine/core/Fields.h"
#include "engine/core/Math.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {

class SkeletalAnimator;

class FireSpirit : public MultiHPBoosterBlock {
public:
    void Describe(Fields& f) override;
    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;
    void OnReset(bool resetHealth) override;

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) override { OnFireSpiritHit(); }

    boosters::ExplodedBy BlastsAs() override { return boosters::ExplodedBy::FireSpirit; }

    bool CanExplodeOnMatchNeighbour() override { return true; }

    bool AllowTargeting() override { return !Activated() && !IsExploding() && MultiHPBoosterBlock::AllowTargeting(); }

    float GetBoosterSize(records::BlastFlag) override {
        return m_health < 1 ? m_finalExplosionScale : m_baseExplosionRadius;
    }

    bool DelayActivation() override;
    Routine ActivationRoutine(bool initial, Action<> callback) override;
    void OnHit() override;
    bool CanProceedWithExplosion() override;
    void OnPostHit() override;
    void OnPostExplosion() override;

    // This is called for every hit that it survives, and when it is moved back into the play area.
    Actions<> OnFireSpiritHit;

private:
    void Play(const std::string& animation, bool loop, bool thenIdle = false);
    void FlyTo(Vec2 target);
    void Land();

    float m_finalExplosionScale = 1.2f;
    std::vector<Ref<ParticleSystem>> m_onHitParticles;  // They follow the order of the hits.
    Curve m_animationCurve = Curve::Smooth(0, 0, 1, 1);
    Ref<SkeletalAnimator> m_skeletalAnimator;
    Ref<CircleCollider> m_collider;
};

}  // namespace game::objects

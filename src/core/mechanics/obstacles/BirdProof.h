// BirdProof makes its object a barrier that blasts do not pass, and shows where a blast struck it.
#pragma once
#include "core/objects/LevelElement.h"
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::boosters {
class ParticleManager;
}

namespace game::contracts {
class IAudioGameplaySystem;
}

namespace game::mechanics {

class BirdProof : public Component,
                  public objects::IBlastable,
                  public objects::IBirdProof,
                  public objects::IShowsBlockedBlast {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnFrame() override;

    bool CanBlockExplosion() override { return true; }

    void OnBlast(const OnBlastData&) override {}

    void BlastBlockParticles(Vec2 blastPosition) override;

private:
    Vec2 FlashPoint(Vec2 blastPosition) const;

    Ref<ParticleSystem> m_blastParticles, m_sparkParticles;
    Ref<Entity> m_proofParticles;  // This is the barrier's own instance of the flash.
    float m_disableTimer = 0;
    bool m_isBirdProofWall = false;
    Ref<Collider> m_collider;
    Ref<boosters::ParticleManager> m_particleManager;
    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
};

}  // namespace game::mechanics

// At its last hit a sponge stops, soaks up water while an animation plays, and then bursts.
#pragma once
#include <string>
#include <vector>

#include "core/mechanics/water/WaterLevelAffectingBlock.h"
#include "engine/Forward.h"

namespace game::objects {
class SkeletalAnimator;
}

namespace game::mechanics {

class AnimatedWaterAffectingBlock : public WaterLevelAffectingBlock, public objects::IMeshedInteractable {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnReset() override;

    void TakeDamage(bool blast) override;
    void UpdateMaterial(bool highlight) override;
    Ref<Entity> SeparableVisuals() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    Ref<game::Renderer> Renderer() override;

    void SetRenderer(const Ref<game::Renderer>&) override {}

protected:
    virtual void Suck() { EmitParticles(m_suckParticle); }

    virtual Routine DelayedDestroySelf();
    void PlaySpawnAnimation();
    Routine PlaySuckAnimation();

    Ref<objects::SkeletalAnimator> m_animation;
    bool m_preDestroyStarted = false;

private:
    void Enlarge();

    Ref<ParticleSystem> m_popParticle, m_suckParticle;
    float m_enlargeMultiplier = 2;
    Ref<CircleCollider> m_collider;
    float m_colliderRadius = 0;
};

// Only a match of its own colour hits this sponge.
class Sponge : public AnimatedWaterAffectingBlock, public objects::IColor {
public:
    void Describe(Fields& f) override;
    void UpdateVisuals() override;
    void SetMatchIndex(int index) override;

    int GetMatchIndex() override { return m_matchIndex; }

private:
    std::vector<std::string> m_matchIndexSkinNames;
};

class SpongeColorless : public AnimatedWaterAffectingBlock {};

}  // namespace game::mechanics

// Jelly pops at once beside a match of its colour, and starts a chain that costs each touching jelly one health.
#pragma once
#include "core/mechanics/jelly/JellyLike.h"
#include "core/objects/Destroyable.h"
#include "engine/Forward.h"

namespace game::mechanics {

class Jelly : public JellyLike<objects::Destroyable>, public objects::ICriticalCameraObject {
public:
    static constexpr int EDITOR_MAX_HEALTH = 3;

    void Describe(Fields& f) override;
    void OnStart() override;
    void OnDisabled() override;
    void OnCollisionEnter(const Contact& contact) override;

    int GetMaxHealth() override { return EDITOR_MAX_HEALTH; }

    bool IsCriticalForCamera() override { return IsStatic(); }

    bool IsStatic() const;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void UpdateVisuals() override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnDamaged() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

    // Gives a jelly that another element has just released its colour and health.
    void Become(int color, int health);
    void PlayInstaPopParticles();

protected:
    void RegisterComponentTypes() override;
    void OnChainHit(const ChainHit& hit) override;

private:
    void Wiggle(float magnitude);

    Ref<SpriteRenderer> m_sprite, m_pinSprite;
    Ref<ParticleSystem> m_twinkleParticle;
    // These lists are indexed by colour.
    std::vector<Ref<Sprite>> m_colorHP1Sprites, m_colorHP2Sprites, m_colorHP3Sprites;
    std::vector<Ref<Sprite>> m_colorPin2Sprites, m_colorPin4Sprites;
    std::vector<Ref<ParticleSystem>> m_colorDeathParticles, m_instaPopParticles;
    Ref<Tween> m_wiggleSequence;
};

}  // namespace game::mechanics

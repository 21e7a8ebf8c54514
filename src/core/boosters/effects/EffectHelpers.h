// Effects that pieces of the board have: by colour, as a push, or as one of several that they show.
#pragma once
#include "engine/Forward.h"
#include "engine/particles/ParticleSystem.h"
#include "framework/runtime/Config.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::boosters {

class MatchableParticleWrapper : public ConfigAsset {  // It holds what belongs to one colour of bubbles.
public:
    void Describe(Fields& f) override;
    Ref<ParticleSystem> MatchableBoosterMerge, TargetMatchableBoostMerge, BoosterLine;
    Ref<ParticleSystem> Bubbly, MagicJuicy, Electric, TovinStreakBot, Tnt, FireSpiritExplosion, Gem, Hatchling,
        BoomClam, MegaBomb;
    Ref<Sprite> ChainSprite, ChainMagicSprite;
    int Index = 0;  // The colour.
};

class ExplosionForceEffect : public runtime::SceneBehaviour {  // The object's picture shrinks from a blast beside it.
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDisabled() override;
    void ApplyForce(Vec2 amount);

private:
    void Jiggle(Vec2 amount);
    void Move(Vec2 amount);
    Ref<Entity> m_visuals;
    Ref<runtime::AnimationCurveVariable> m_forceMovement, m_movementTime, m_movementEase, m_forceJiggle, m_jiggleTime;
    Vec2 m_originalScale;
    Ref<Tween> m_jiggleTween, m_movementTween;
};

class ParticleAdder : public Component {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void SetParticleSystem(const Ref<ParticleSystem>& particles, bool enable);

private:
    Ref<ParticleSystem> m_particleTemplate, m_instanceParticle;
};

class ParticleAdderExtended : public Component {
public:
    void GenerateParticles(const std::vector<Ref<ParticleSystem>>& particles);
    void SetParticles(int index);  // Shows only that one.

private:
    std::vector<Ref<ParticleSystem>> m_particles;
    int m_index = -1;
};

class CausticPosition : public Component {  // It keeps the light in the water at its surface.
public:
    void Describe(Fields& f) override;
    void OnFrame() override;

private:
    Ref<SpriteRenderer> m_caustic, m_spriteRenderer;
    Ref<Entity> m_root;
};

}  // namespace game::boosters

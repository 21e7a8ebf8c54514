// Splatter balls roll among the bubbles. Any match beside one bursts it, and its splat changes some of the bubbles.
#pragma once
#include <vector>

#include "core/mechanics/paint/PaintSystem.h"
#include "core/objects/Destroyable.h"
#include "core/objects/MechanicHooks.h"

namespace game::runtime {
class AnimationCurveVariable;
}

namespace game::mechanics {

// A concrete ball supplies Splatter and, if its look depends on its colour, SetupVisuals.
// Bursting, the guard against bursting twice and the ending stay here.
class SplatterBallBase : public objects::Destroyable {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;

    int Amount() const { return m_amount; }

    bool IsLevelCompleted() const { return m_isLevelCompleted; }

    Ref<Entity> SeparableVisuals() override { return m_visualsRoot; }

    // The data of the match is ignored, so its colour does not matter.
    void OnMatchInNeighbor(const OnMatchInNeighborData&) override { DestroySelf(); }

    bool IsBlastedLater() override { return true; }

    void DestroySelf() override;

    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int, int) override { return {}; }

protected:
    // Called from OnStart, by which time the ball's colour should be settled.
    virtual void SetupVisuals() {}

    // The callback ends the ball.
    virtual void Splatter(Action<> callback) = 0;
    // Fills in only what the balls share. The caller adds the effects or the flyer template and
    // decides on enlarging.
    Splat MakeSplat() const;
    rules::CountResult CountSplattedBubbles(const rules::ObjectScope& scope) const;

private:
    void OnLevelCompleted() { m_isLevelCompleted = true; }

    // Runs at the end of a splat, never directly from DestroySelf, which only hands it over.
    void DestroyCallback();

    // The number of bubbles that one burst changes, which is also what the count for the level
    // rules reports.
    int m_amount = 1;
    // Parts that stay upright while the ball rolls. Each entry must be set, as the late update
    // does not check them.
    std::vector<Ref<Entity>> m_rotationLocked;
    Ref<Entity> m_visualsRoot;
    Ref<runtime::AnimationCurveVariable> m_flightCurve;
    float m_flightDuration = 1;  // A flight takes this many seconds.
    // Set by the level's signal and cleared whenever the ball is enabled.
    bool m_isLevelCompleted = false;
};

// This is the base of the balls that throw paint, which flies as particles.
class PaintBallBase : public SplatterBallBase {
protected:
    // Sends the splat with the ball's own match index, so that index must be final before the ball
    // bursts.
    void ThrowPaint(const Ref<ParticleSystem>& flyer, const Ref<ParticleSystem>& landing, bool makeLarge,
                    Action<> callback);
};

class PaintBall : public PaintBallBase,
                  public objects::IColor,
                  public objects::IMagicTarget,
                  public rules::IMatchableSpawnerCountProvider {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    // Passes the index to Destroyable, so the colour has no second copy here that could drift
    // apart.
    void SetMatchIndex(int index) override { Destroyable::SetMatchIndex(index); }

    int GetMatchIndex() override { return m_matchIndex; }

    // The optional always holds a value here, which is the ball's match index.
    std::optional<int> PaintColor() override { return m_matchIndex; }

    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

    rules::CountResult CountSpawnerMatchables(const rules::ObjectScope& scope) override {
        return CountSplattedBubbles(scope);
    }

protected:
    void RegisterComponentTypes() override;
    void SetupVisuals() override;
    void Splatter(Action<> callback) override;

private:
    Ref<SpriteRenderer> m_indexLabel, m_indexPaint;
    // These lists are indexed by colour. A colour counts as known when m_paintSprites has an entry
    // for it, and LevelDataLoaded replaces any other.
    std::vector<Ref<Sprite>> m_labelSprites, m_paintSprites;
    std::vector<Ref<ParticleSystem>> m_indexParticles, m_indexFlyParticles, m_indexEndParticles;
};

// Has no colour of its own, so it uses one fixed set of effects where PaintBall looks them up by
// colour.
class EnlargingBall : public PaintBallBase {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    Ref<ParticleSystem> GetDestroyParticles() override { return m_rainbowDestroyParticle; }

    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

protected:
    void Splatter(Action<> callback) override;

private:
    Ref<ParticleSystem> m_rainbowDestroyParticle, m_rainbowFlyParticle, m_rainbowEffectParticle;
};

class MagicBall : public SplatterBallBase, public rules::IMatchableSpawnerCountProvider {
public:
    void Describe(Fields& f) override;

    rules::CountResult CountSpawnerMatchables(const rules::ObjectScope& scope) override {
        return CountSplattedBubbles(scope);
    }

protected:
    void RegisterComponentTypes() override;
    void Splatter(Action<> callback) override;

private:
    // Used only for a splat. With m_immediateMagic set, neither this nor the two effects below are
    // read.
    bool m_makeLarge = false;
    bool m_immediateMagic = false;  // The ball fires magic attacks itself instead of making bubbles magic.
    Ref<Entity> m_flyParticle;
    Ref<ParticleSystem> m_flyEndParticle;
};

}  // namespace game::mechanics

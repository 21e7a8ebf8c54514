// Rope is a chain that can be cut. Blasts and neighbouring matches cost it at most one hit point a frame.
#pragma once
#include "core/level/analytics/RemainingWork.h"
#include "core/mechanics/chains/Chain.h"
#include "core/objects/Highlighting.h"
#include "core/objects/MechanicHooks.h"
#include "engine/Forward.h"

namespace game::mechanics {

// Two health values live side by side. Data().Hp is the record's starting value, which the editor
// reads and writes, and m_currentHP is what is left during play. Targeting, remaining work and
// looks go by the second. The links do not keep health of their own, so a hit on one link weakens
// the whole rope.
class Rope : public Chain,
             public objects::IPreWarmable,
             public objects::ICleanable,
             public objects::ILevelGoal,
             public objects::IBlastTargetable,
             public objects::IHealth,
             public objects::ICollectedElsewhere,
             public objects::IMagicTarget,
             public level::IProgressObstacle,
             public contracts::IAudioGameplayObject {
public:
    // This is the upper bound for EditorSetHealth and the answer of GetMaxHealth.
    static constexpr int MAX_HEALTH = 5;

    // One state describes the rope at one hit point count. Its sprite and thickness are applied
    // when the rope reaches that count, and its particle is used when the rope drops below it.
    struct HPState {
        Ref<Sprite> sprite;
        Ref<ParticleSystem> particle;  // It plays when this state is lost.
        // This becomes the y size of each link's box collider. A value of 0 or less leaves the
        // collider as it was built.
        float colliderThickness = 0.1f;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void UpdateVisuals() override;
    void CleanUp() override;
    void EditorSetHealth(int health) override;
    bool AllowTargeting() override;
    void AddRemainingWork(level::ProgressCount& count) override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;

    // Further calls within the same frame have no effect. The call that takes the last point ends
    // in Remove, so callers should not count on the links afterwards.
    void TakeDamage();
    Ref<Entity> GetMiddlePieceTransform() const;

    int CurrentHP() const { return m_currentHP; }

    // RopePiece asks this for matches only.
    bool MatchImmune() const { return m_matchImmune; }

    // Returns the hit points that the rope starts with.
    int GetHealth() override { return Data().Hp; }

    int GetMaxHealth() override { return MAX_HEALTH; }

    // A rope with 3 hit points gives 2. The lower bound keeps a spent rope at 0 instead of -1.
    int HitsBeyondTheFirst() override { return std::max(0, m_currentHP - 1); }

    // Collecting and magic both aim at the middle link, because the owner's own position need not
    // lie on the rope.
    Vec2 CollectedAt() override { return GetMiddlePieceTransform()->Position(); }

    Ref<Entity> MagicHitPoint() override { return GetMiddlePieceTransform(); }

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return true; }

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) override {}

    std::vector<Ref<Entity>> GetPrewarmedObjects() override { return {}; }

    Ref<Entity> GetOverrideCollectableTemplate() override { return nullptr; }

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

private:
    // The result is null when no state is authored for that count, and it points into
    // m_damageStates, so it must not be kept across a change of that vector.
    const HPState* StateFor(int hitPoints) const;
    void EmitParticles(const Ref<ParticleSystem>& particles);
    void PostAudio(records::AudioGameplayTrigger trigger);
    // Call this before Remove.
    void SendDestroyed();

    Inject<contracts::IAudioGameplaySystem> m_audioSystem;
    bool m_matchImmune = false;
    Ref<ParticleSystem> m_defaultDamageParticle, m_destroyParticle;
    std::vector<HPState> m_damageStates;  // The first is for one hit point.
    Ref<ConfigAsset> m_audioData;

    // At 0 the rope is spent: TakeDamage returns at once and no remaining work is reported.
    int m_currentHP = 1;
    // The start value matches no real frame, so the first hit counts.
    int64_t m_frameOfLastHit = -1;
};

// RopePiece is a link that passes hits on to its rope.
class RopePiece : public ChainLink,
                  public objects::IBlastable,
                  public objects::INeighborMatchListener,
                  public objects::IPowerUpTarget {
public:
    void OnAwake() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnBlast(const OnBlastData& data) override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;

    bool IsBlastedLater() override { return true; }

    bool CanBeHitByPowerUp() override { return true; }

    Ref<Entity> PowerUpVisuals() override { return m_graphics; }

private:
    // This is null for a piece with no rope above it, and hits on such a piece are dropped.
    Ref<Rope> m_rope;
    // The parent of these graphics can change while a power-up is aimed, so compare it with the
    // owner before relying on the hierarchy.
    Ref<Entity> m_graphics;
};

}  // namespace game::mechanics

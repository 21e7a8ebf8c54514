// Matchable: a bubble, which the player taps. It may be chained, magic or large.
#pragma once
#include "core/objects/GoalElement.h"
#include "core/objects/Spawnable.h"
#include "core/rules/safeguard/Counting.h"
#include "engine/Forward.h"
#include "shared/contracts/IMatchable.h"

namespace game::boosters {
class BoosterMergeData;
class MatchableParticleWrapper;
// The fixed underlying type lets the enum be declared here without its values and still be passed
// by value to OnBlast. It must match the type in the full definition.
enum class ExplodedBy : int;
}  // namespace game::boosters

namespace game::rules {
class MatchManager;
}  // namespace game::rules

namespace game::runtime {
class AnimationCurveVariable;
}

namespace game::objects {

class LevelCamera;

ENUM(MatchableState, Clear, Highlighted, Hint, Negative)
ENUM(UseParticleOnDeath, Bubbly, MagicJuicy)

class Matchable : public Spawnable,
                  public IData<level::MatchableData>,
                  public IPreWarmable,
                  public ISeparableVisuals,
                  public IBlastTargetable,
                  public IColor,
                  public IPortalAccessible,
                  public ILevelGoal,
                  public contracts::IMatchable,
                  public rules::IMatchableCountProvider {
public:
    // SpawnInfo::CountSpawnerMatchables uses this worth for the bubbles an element holds: 3 large
    // ones of the wanted colour count as 15, 3 ordinary ones as 3.
    static constexpr int LARGE_MATCHABLE_COUNTS_AS = 5;
    static constexpr float NegativeHighlightDuration = 0.5f;         // In seconds.
    static constexpr float DelayBeforeHighlightWhenTouching = 0.5f;  // In seconds. A press of this length is no tap.
    static constexpr const char* ShaderWaveColor = "_WaveColor";
    static constexpr const char* ShaderTime = "_time";

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;

    using Spawnable::Init;
    // Declaring this overload would hide the inherited Init functions if the using line above did
    // not bring them back.
    void Init(int matchIndex, bool chained, bool magic, bool isPrePlaced);

    // The qualified name runs Spawnable's own version. An unqualified call would come back to this
    // override without end.
    int Index() const override { return Spawnable::Index(); }

    void SetIndex(int index);                // It also shows the colour.
    void SetMatchIndex(int index) override;  // It does not show the colour.

    // The colour has no field of its own in this class. It is the inherited m_index, which
    // Spawnable describes as "index".
    int GetMatchIndex() override { return m_index; }

    // Spawnable::RegisterComponentTypes calls this and adds ComponentType::Matchable because the
    // result is not null.
    Ref<Matchable> AsMatchable() override { return this; }

    Ref<Entity> SceneObject() const override { return Owner(); }

    bool Chained() const { return m_isChained; }

    // Only the flag changes here, and the same holds for SetIsMagic. Neither setter touches a
    // renderer, so a caller must not expect the bubble to look different at once.
    void SetChained(bool chained) { m_isChained = chained; }

    bool IsMagic() const { return m_isMagic; }

    void SetIsMagic(bool magic) { m_isMagic = magic; }

    bool ColorLocked() const { return m_colorLocked; }  // Nothing else ever replaces it.

    void SetColorLocked(bool locked) { m_colorLocked = locked; }

    bool Large() const override { return m_large; }

    const Ref<CircleCollider>& Collider() const { return m_circleCollider; }

    float Radius() const;  // Returns its size in the world.

    const Ref<boosters::BoosterMergeData>& BoosterMergeData() const { return m_boosterMergeData; }

    static const Ref<Material>& SharedHighlightMaterial();
    static const Ref<Material>& SharedHintMaterial();

    void UpdateMaterial(MatchableState state);
    // Spawnable reaches this override through its virtual calls: HighlightFor passes true, and the
    // end of the timed highlight passes false.
    void ShowHighlight(bool enable) override;

    void PulseHighlight() { ShowHighlight(true); }

    void PulseTouchHighlight();  // It pulses its whole group.
    // A wave runs over all that are highlighted while the condition holds.
    Routine HighlightRoutine(Func<bool> condition);
    void StopNegativeHighlight();
    // The list comes by value, so the wave works on its own vector and later changes to the
    // caller's vector do not reach it. A static method has no bubble of its own, hence the runner.
    static void PlayBoosterHintWave(const Ref<runtime::SceneBehaviour>& runner, std::vector<Ref<Matchable>> matchables,
                                    Vec2 center, float stepDelay, float holdTime);

    void OnBlast(const Ref<boosters::ParticleManager>& particleManager, boosters::ExplodedBy explodedBy);
    Ref<boosters::MatchableParticleWrapper> GetParticleWrapper(int index) const;
    // Colour and magic are arguments and are not read from the bubble, so a caller can ask for a
    // look that the bubble does not have yet.
    Ref<Sprite> GetMatchableSprite(int matchIndex, bool magic) const;
    // It flies in. A negative colour changes nothing.
    void AnimateFromPosition(Vec2 position, int newMatchIndex, bool isMagic);
    bool IsVisibleOnPlayArea(const Ref<LevelCamera>& camera) const;
    void SetLayer(const std::string& layerName) override;
    // Spawnable's version emits its single m_destroyParticle, while this class keeps particle
    // lists with one entry for each colour.
    void EmitParticles(const Ref<boosters::ParticleManager>& particleManager) override;

    bool AllowTargeting() override;

    // The answer depends on no state, so a chained or large bubble may enter as well.
    bool CanEnterPortal() override { return true; }

    void OnExitPortal() override {}

    // This is a different entity reference from the owner that SceneObject returns. Code that
    // wants to move or keep only the look must use this one.
    Ref<Entity> SeparableVisuals() override { return m_visualsRoot; }

    std::vector<Ref<Entity>> GetPrewarmedObjects() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

    Ref<Entity> GetOverrideCollectableTemplate() override { return nullptr; }

    // Besides its return value, this can change the caller's total, because totalFound is a
    // non-const reference.
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult CountMatchables(const rules::ObjectScope& scope) override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level);
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    // SaveTo and Apply are the two directions of one record. A property added to only one of them
    // is lost between saving and loading.
    void SaveTo(level::MatchableData& data) const override;
    Actions<> onDestroyed;

protected:
    void Apply(const level::MatchableData& data) override;

private:
    void UpdateVisuals();
    void OnTouchStarted();
    void OnTouchEnded(bool stillOnObject);

    // Zero counts as a valid start time, so the idle value has to be negative and the test has to
    // include zero.
    bool IsTouched() const { return m_touchStarted >= 0; }

    const Ref<rules::MatchManager>& FindMatchManager();
    Ref<ParticleSystem> ParticlesOfDeathBy(boosters::ExplodedBy explodedBy,
                                           const Ref<boosters::MatchableParticleWrapper>& colour) const;
    Routine NegativeHighlight();
    Routine HideBoosterHint();
    Routine PulseOverlay();

    Ref<boosters::BoosterMergeData> m_boosterMergeData;
    std::vector<Ref<boosters::MatchableParticleWrapper>> m_matchableParticleWrappers;  // The index is the colour.
    UseParticleOnDeath m_particleToUseOnDeathWithoutStreakByBooster = UseParticleOnDeath::Bubbly;
    Ref<Material> m_highlightMaterial, m_hintMaterial, m_matchableMaterial;
    float m_highlightWaveSpeed = 2, m_highlightWaveMaxScale = 5;
    Ref<Entity> m_visualsRoot, m_boosterHint;
    Ref<SpriteRenderer> m_icon, m_blastHighlight, m_negativeHighlight;
    Ref<SpriteRenderer> m_chain, m_magicChain;
    // The first two flags and the last have setters above. m_large has none, so code outside the
    // class can only read it through Large.
    bool m_isChained = false, m_isMagic = false, m_large = false, m_colorLocked = false;
    std::vector<Ref<Sprite>> m_ballIcons, m_magicIcons;  // This and the next list are by colour.
    std::vector<Ref<ParticleSystem>> m_particles, m_magicParticles;
    Ref<ParticleSystem> m_chainBreakParticle;
    Ref<runtime::AnimationCurveVariable> m_positionCurve;  // It shapes the flight in.
    Ref<Entity> m_flyerTemplate;
    std::vector<Ref<SpriteRenderer>> m_renderers;  // Its own and those of its children.
    Ref<rules::MatchManager> m_matchManager;
    Ref<CircleCollider> m_circleCollider;  // It belongs to the child "Collider".
    // A press that begins at 12.0 reaches DelayBeforeHighlightWhenTouching at 12.5. A double keeps
    // such differences exact over long running times, whereas a float near 100,000 seconds moves
    // in steps of about 0.008.
    double m_touchStarted = -1;            // In real time. It is negative if nobody touches the bubble.
    // Each effect has its own handle, so one can be stopped while the others run on.
    RoutineHandle m_highlightRoutine, m_boosterHintRoutine, m_negativeHighRoutine;
    float m_highlightPulseDuration = 2;  // In seconds.
};

}  // namespace game::objects

// PaintObjectBase is the base of the spinners. Every second hit makes a spinner fire a splat.
#pragma once
#include <vector>

#include "core/level/format/ElementRecords.h"
#include "core/mechanics/chains/Chain.h"
#include "core/mechanics/paint/PaintSystem.h"
#include "core/objects/Highlighting.h"
#include "core/objects/Interactable.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/SingleUse.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "shared/Forward.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game::runtime {
class AnimationCurveVariable;
}

namespace game::mechanics {

// Holds what spinners share: hit counting, animations, particles and removal. A subclass supplies
// IsEnabledBy, which decides whether the level's settings allow the spinner, and CreateFlyers,
// which fires the splats. The many interfaces let blasts, power-ups, chains and the cleanup at the
// end of a level treat it like other board objects.
class PaintObjectBase : public objects::Interactable,
                        public objects::IBlastable,
                        public objects::IPreWarmable,
                        public objects::ILevelReferencer,
                        public objects::IMeshedInteractable,
                        public objects::IBlastTargetable,
                        public objects::ICleanable,
                        public objects::IData<level::PaintObjectData>,
                        public objects::IPowerUpTarget,
                        public objects::IMagicTarget,
                        public objects::ISingleUse,
                        public IChainAnchor,
                        public contracts::IAudioGameplayObject {
public:
    // A hit moves Undamaged to Damaged, and the next one moves it to Activated, where further hits
    // have no effect until ResetWhenLaunched's action runs. Inactive is set when the level is
    // complete.
    enum class State { Undamaged, Damaged, Activated, Inactive };
    static constexpr int SPAWN_AMOUNT = 12;  // One activation changes this many bubbles.

    void Describe(Fields& f) override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void SaveTo(level::PaintObjectData& data) const override;

    State CurrentState() const { return m_state; }

    // While this is false, the spinner reacts only to blasts and never runs out.
    bool UpdateEnabled() const { return m_updateEnabled; }

    // Returns -1 for a spinner that never runs out.
    int SpawnsRemaining() const { return m_maxSpawnTimes < 1 ? -1 : m_maxSpawnTimes - m_spawnCount; }

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;

    bool IsBlastedLater() override { return true; }

    // A spinner that is already selected or has a targeter is refused, so two blasts don't go for
    // the same one.
    bool AllowTargeting() override { return m_updateEnabled && Targetable() && !Selected() && Targeters().empty(); }

    // This is looser than AllowTargeting: a disabled or selected spinner still qualifies.
    bool CanBeHitByPowerUp() override { return Targetable(); }

    Ref<Entity> PowerUpVisuals() override { return m_animator->Owner(); }

    std::optional<int> PaintColor() override { return Data().MatchIndex; }

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return true; }

    void CleanUp() override;

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) override {}

    // The list holds twelve copies of the same template, enough for the flyers of one activation.
    std::vector<Ref<Entity>> GetPrewarmedObjects() override { return {SPAWN_AMOUNT, m_flyerTemplate}; }

    Ref<game::Renderer> Renderer() override;

    // A renderer set here is kept, because Renderer() falls back to the animator's only when there
    // is none.
    void SetRenderer(const Ref<game::Renderer>& renderer) override { m_renderer = renderer; }

    void UpdateMaterial(bool highlight) override;

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

    // Chains anchored here come loose when the spinner is removed, not when it is merely hit.
    Actions<>& ReleasesChains() override { return onDestroyed; }

    // WaitToDie calls this just before it destroys the owner.
    Actions<> onDestroyed;

protected:
    void RegisterComponentTypes() override;

    // LevelDataLoaded may set this value back to 0 when the spinner is disabled.
    void Apply(const level::PaintObjectData& data) override { m_maxSpawnTimes = data.MaxSpawnTimes; }

    // Called from LevelDataLoaded, and only when the parameters are there.
    virtual bool IsEnabledBy(const parameters::GameParametersBase& parameters) const = 0;
    // The amount is 12 for one activation, or a multiple of 12 from CleanUp. The state is
    // Activated during an activation, and an override has to see to its reset, for instance with
    // ResetWhenLaunched, or the spinner takes no more hits.
    virtual void CreateFlyers(int amount) = 0;
    virtual void UpdateVisuals();
    virtual void OnLevelComplete();
    virtual void AdvanceState();
    // An override has to call onDestroyed and destroy the owner itself, or chains stay attached.
    virtual Routine WaitToDie();

    // Fills in the flight and the particles at the end. Colour, sprite and size are left for the
    // caller to set.
    Splat MakeSplat(int amount, int endParticleIndex) const;
    Action<> ResetWhenLaunched();

    int m_maxSpawnTimes = 0;  // Below 1, the spinner never runs out.
    Ref<objects::SkeletalAnimator> m_animator;
    // MakeSplat picks one of these by its endParticleIndex.
    std::vector<Ref<ParticleSystem>> m_indexEndParticles;

private:
    struct Animations {
        using Animation = objects::SkeletalAnimator::Animation;
        Animation fullStill{"FULL_Still"}, fullHit{"FULL_Hit"}, fullHitLoop{"FULL_HitLoop", /*loop=*/true},
            fullTrigger{"FULL_Trigger"};
        Animation halfStill{"HALF_Still"}, halfHit{"HALF_Hit"}, halfHitLoop{"HALF_HitLoop", /*loop=*/true},
            halfTrigger{"HALF_Trigger"};
        Animation lowStill{"LOW_Still"}, lowHit{"LOW_Hit"}, lowHitLoop{"LOW_HitLoop", /*loop=*/true},
            lowTrigger{"LOW_Trigger"};
        Animation removed{"Removed"};

        void Describe(Fields& f);
    };

    // These are the animations for one fill level.
    struct Band {
        // These refer into m_animations of the same spinner, so a Band must not outlive it.
        const Animations::Animation &still, &hit, &hitLoop, &trigger;
    };

    Band CurrentBand() const;
    void Play(const Animations::Animation& first, const Animations::Animation& afterwards);
    void Activate();
    void EmitOnEvent(const std::string& eventName, const Ref<ParticleSystem>& particles);

    // The spawn count only goes up. The thresholds are compared with the activations left, not
    // with those used, and the full one should be the higher because it is tested first.
    int m_spawnCount = 0, m_fullStateThreshold = 3, m_halfStateThreshold = 2;
    State m_state = State::Undamaged;
    // This stays false until LevelDataLoaded has found parameters that enable the spinner.
    bool m_updateEnabled = false;
    Ref<runtime::AnimationCurveVariable> m_paintFlightCurve;
    float m_paintFlightDuration = 1;  // A flight takes this many seconds.
    Ref<Entity> m_flyerTemplate;
    Animations m_animations;
    Ref<ParticleSystem> m_hitParticle, m_triggerParticle, m_destroyParticle;
    Ref<game::Renderer> m_renderer;
    Ref<ConfigAsset> m_audioData;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::mechanics

// BoosterBlock: a booster that stands in the level as a block; a match beside it sets it off.
#pragma once
#include "core/boosters/Booster.h"
#include "core/objects/GoalElement.h"
#include "core/rules/safeguard/Counting.h"
#include "engine/Forward.h"

namespace game::boosters {

class BoosterBlock : public Booster,
                     public objects::INeighborMatchListener,
                     public objects::IBlastable,
                     public objects::ISeparableVisuals,
                     public objects::IBlastTargetable,
                     public objects::ILevelReferencer,
                     public objects::ILevelGoal,
                     public objects::ICleanable,
                     public rules::IMechanicCounterProvider,
                     public objects::ICriticalCameraObject,
                     public virtual objects::IDataBase {
public:
    // Added to the colour that is told to a block when the match sets it off, and not only happens beside it.
    static constexpr int FIRST_TNT_MATCHED = 99;

    void Describe(Fields& f) override;
    void OnEnabled() override;

    Ref<BoosterBlock> AsBoosterBlock() override { return this; }

    // --- what kinds of blocks override
    virtual bool CanBeActivated();

    virtual bool IsTnt() const { return false; }

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    bool DestroyWhenOutOfView() override { return false; }

    void CleanUp() override {}

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;

    bool AllowTargeting() override { return !Selected(); }

    bool DelayActivation() override;
    bool Activate(bool initial, Action<> callback) override;
    Routine ActivationRoutine(bool initial, Action<> callback) override;
    Routine GetBoosterActivationParticles(Ref<ParticleManager> particleManager) override;

    Ref<Entity> SeparableVisuals() override { return m_visuals; }

    Ref<Entity> GetOverrideCollectableTemplate() override { return nullptr; }

    bool HasManualCleanUpRoutine() override { return false; }

    rules::CountResult OnCount(const rules::ObjectScope& scope) override;

    bool IsCriticalForCamera() override { return IsStatic(); }

    bool IsStatic() const;  // Returns true if no body moves it.
    using Spawnable::EmitParticles;
    void EmitParticles(const Ref<ParticleSystem>& particles);

    bool Spawned = false;  // The spawner has made it, not the level document.
    Actions<> onDestroyed;

protected:
    // Goals that ask for one variant compare it with this. A negative one counts for all of them.
    virtual int DestroyedMatchIndex() const { return -1; }

    void TellDestroyed();  // Sends DestroyedEvent, then calls onDestroyed.
    Ref<ClipPlayer> m_activationAnimation;
    std::string m_activationPulseAnimationName, m_activationExplosionAnimationName;
    Ref<Entity> m_visuals;
    Ref<SpriteRenderer> m_sprite;
    Ref<Entity> m_triggeredParticle;   // It is shown while the block burns.
    float m_initialBlastDelay = 0.7f;  // In seconds after the player's own match.
};

}  // namespace game::boosters

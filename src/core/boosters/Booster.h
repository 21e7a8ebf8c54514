// Booster: the base of all pieces that blast a part of the board when they are set off.
#pragma once
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/objects/Spawnable.h"
#include "engine/Forward.h"

namespace game::parameters {
struct GameParameterData;
}

namespace game::records {
struct CoreModifierCheats;
}

namespace game::boosters {

class BoosterExplosion;
class BoosterManager;

class Booster : public objects::Spawnable, public objects::IPortalAccessible {
public:
    static constexpr records::BlastFlag MaxBlastFlag = records::BlastFlag::Circle;
    static constexpr float highlightPulseDuration = 0.4f;  // The seconds of half a pulse.
    static constexpr float BoosterReachBorder = 10;        // The length of a band on any screen.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    Ref<Booster> AsBooster() override { return this; }

    // --- what kinds of boosters override
    virtual Ref<game::Renderer> Renderer() { return nullptr; }  // It draws the animation.

    virtual void OnPostExplosion() {}

    virtual bool CanDispose() { return true; }  // Returns true if it leaves the board after its blast.

    virtual records::BirdType GetBirdType() { return records::BirdType::None; }

    virtual ExplodedBy BlastsAs() { return ExplodedBy::None; }  // Bubbles that it hits receive this.

    using Spawnable::Init;
    virtual int Init(records::BlastFlag blastFlags, int matchAmount, const Ref<BoosterExplosion>& explosion,
                     records::BoosterFormType createType);  // It sets the level.
    virtual void SetupBoosterLevel(int matchAmount);
    virtual Routine UpdateVisualsFirstTime(bool frozen);

    virtual void UpdateSprite(bool /*firstTime*/, bool /*frozen*/) {}

    virtual void UpdateParticles() {}

    virtual float GetBoosterSize(records::BlastFlag forFlag);
    virtual bool DelayActivation();  // Takes its place in the queue. Returns false if it has none.
    // Its turn has come: the callback starts the blast. false: it declines, and stays as it is, without a blast.
    virtual bool Activate(bool initial, Action<> callback);
    virtual Routine ActivationRoutine(bool initial, Action<> callback);
    virtual Routine WaitForEndOfAnimationRoutine(bool stopExploding);
    virtual Routine GetBoosterActivationParticles(Ref<ParticleManager> particleManager);

    bool CanEnterPortal() override { return !m_isExploding && !m_activated; }

    void OnExitPortal() override {}

    virtual Routine WaitForExplosionsRoutine();

    bool HasFlags(records::BlastFlag flags) const { return Has(m_blastFlags, flags); }

    int GetBoosterIntegerType() const;  // Returns the bird of its blast shape, or -1.
    // The size of one shape: a band's width and height, or twice a disc's radius.
    Vec2 GetBlastSize(records::BlastFlag forFlag);
    void UpdateSize();
    void PulseHighlight();
    void PulseHighlightedMatchables();  // They pulse together for half a second.
    Task<> WaitForEndOfAnimation(CancelToken ct, bool stopExploding);
    Task<> WaitForExplosion(CancelToken ct);

    void Deactivate() { m_activated = false; }

    bool Activated() const { return m_activated; }

    bool IsExploding() const { return m_isExploding; }  // It is, from its place in the queue until its blast ends.

    void SetIsExploding(bool exploding) { m_isExploding = exploding; }

    int BoosterLevel() const { return m_boosterLevel; }  // 0 small, 1 medium, 2 big

    records::BlastFlag BlastFlags() const { return m_blastFlags; }

    records::BoosterFormType BoosterFormType() const { return m_boosterFormType; }

protected:
    static int LevelForMatch(int matchAmount);
    static int BirdOf(records::BlastFlag blastFlags);
    const parameters::GameParameterData* Parameters() const;  // It is null without a level. Do not keep it.
    Routine HighlightPulse();

    Ref<BoosterManager> m_boosterManager;  // It belongs to the same scene.
    Inject<records::CoreModifierCheats> m_cheats{Optional};
    Ref<BoosterExplosion> m_boosterExplosion;
    int m_boosterLevel = 0;
    records::BlastFlag m_blastFlags = records::BlastFlag::None;
    float m_baseExplosionRadius = 1.2f;
    Ref<Collider> m_triggerCollider, m_baseCollider;  // They belong to the children "Trigger" and "Collider".
    records::BoosterFormType m_boosterFormType = records::BoosterFormType::Matched;
    bool m_activated = false, m_isExploding = false;
};

}  // namespace game::boosters

// BoomClam is a clam with a bomb in it. One hit opens it and the next sets it off, unless it has shut again meanwhile.
#pragma once
#include "core/boosters/BoosterBlock.h"
#include "core/mechanics/clams/ClamShell.h"

namespace game::mechanics {

class TurnBased;

class BoomClam : public boosters::BoosterBlock,
                 public objects::IData<level::BoomClamData>,
                 public objects::IBirdProof,
                 public objects::IPreWarmable {
public:
    static constexpr int MAX_HEALTH = 2;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    bool DelayActivation() override;
    bool Activate(bool initial, Action<> callback) override;
    void CleanUp() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

    std::vector<Ref<Entity>> GetPrewarmedObjects() override { return {}; }

    void SaveTo(level::BoomClamData& data) const override { m_shell.Write(data); }

    boosters::ExplodedBy BlastsAs() override { return boosters::ExplodedBy::BoomClam; }

    bool CanBeActivated() override { return m_health == 1; }

    bool CanBlockExplosion() override { return m_shell.isBirdProof; }

    bool DestroyWhenOutOfView() override { return m_shell.isStatic; }

protected:
    void Apply(const level::BoomClamData& data) override { m_shell.Read(data); }

private:
    void ReduceHealth() { m_health = std::max(0, m_health - 1); }

    void OnTurnBasedStep();
    void OnMaxStepsReached();

    ClamShell m_shell;
    Ref<TurnBased> m_turnBased;
    int m_health = MAX_HEALTH;  // At 2 the clam is closed, at 1 it is open, and at 0 it is spent.
    bool m_staticCleaned = false;
    Ref<ParticleSystem> m_damagedParticle, m_birdProofDestroyParticle, m_plainDestroyParticle;
};

}  // namespace game::mechanics

// MultiHPBoosterBlock: a booster block that goes off after several hits.
#pragma once
#include "core/boosters/BoosterBlock.h"

namespace game::objects {

class MultiHPBoosterBlock : public boosters::BoosterBlock, public ILevelLoadedListener {
public:
    void Describe(Fields& f) override;

    int MaxHealth() const { return m_maxHealth; }

    int CurrentHealth() const { return m_health; }

    // --- what kinds of blocks override
    virtual bool CanExplodeOnMatchNeighbour() { return m_health < 1; }

    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;
    virtual void OnReset(bool resetHealth);  // Prepares it for the next hit.

    virtual bool CanProceedWithExplosion() { return true; }

    virtual void OnPostHit() {}

    virtual void OnHit() {}

    Routine ActivationRoutine(bool initial, Action<> callback) override;
    void OnPostExplosion() override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;

    bool CanDispose() override { return m_health < 1; }

    void OnBlast(const OnBlastData& data) override;

    bool AllowTargeting() override { return static_cast<int>(Targeters().size()) < m_health; }

protected:
    int m_maxHealth = 3, m_health = 3;
};

}  // namespace game::objects

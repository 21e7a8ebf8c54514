// Coin lies in reward levels and is collected by a match beside it or a blast. A chained one needs a blast first.
#pragma once
#include "core/objects/Destroyable.h"
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

class Coin : public objects::Destroyable {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void UpdateVisuals() override;

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) override { ComeLoose(); }

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    void TakeDamage(bool blast) override;
    void DestroySelf() override;

    bool Chained() const { return m_chained; }

    Actions<> onCollected;

protected:
    void RegisterComponentTypes() override;

private:
    void ComeLoose();

    Ref<Entity> m_chain;
    Ref<ParticleSystem> m_chainBreakParticle;
    bool m_chained = false;
};

// RewardObject reports the coin on its object to the level's reward goal.
class RewardObject : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    int Amount() const { return m_amount; }

private:
    void OnCollected();

    int m_amount = 1;
};

}  // namespace game::mechanics

// RewardContainer is an obstacle that pays coins: all when it breaks, or one for each hit and the rest at its end.
#pragma once
#include "core/objects/Destroyable.h"
#include "core/rules/safeguard/Counting.h"
#include "engine/core/Fields.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

class RewardContainer : public objects::Destroyable, public rules::ICoinHolder {
public:
    void Describe(Fields& f) override;

    int Coins() const override { return m_coinAmount; }

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnDamaged() override;
    void DestroySelf() override;

private:
    void Pay(int coins);

    int m_coinAmount = 5, m_remainingCoins = 0;
    bool m_coinsAreHP = false;
};

}  // namespace game::mechanics

/*
 * Pays out a fixed stock of coins through reward signals and tracks what is left, so that hits and
 * the final break together pay the full amount. With 5 coins as health, two paid hits leave 3 for
 * DestroySelf().
 */
#include "core/mechanics/rewards/RewardContainer.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"

namespace game::mechanics {

void RewardContainer::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_coinAmount", m_coinAmount)("m_coinsAreHP", m_coinsAreHP);
}

void RewardContainer::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Destroyable::LevelDataLoaded(level);
    m_remainingCoins = m_coinAmount;
    if (!m_coinsAreHP) return;
    // This follows the base call so that the coin amount has the last word on health.
    SetCurrentHealth(m_coinAmount);
    UpdateVisuals();
}

void RewardContainer::OnDamaged() {
    if (m_coinsAreHP && m_remainingCoins > 0) Pay(1);
}

void RewardContainer::DestroySelf() {
    if (m_destroyed) return;
    Pay(m_remainingCoins);
    Destroyable::DestroySelf();
}

void RewardContainer::Pay(int coins) {
    m_remainingCoins -= coins;
    auto placed = LevelObject();
    Signals::Send(rules::RewardCollectedEvent{
        .TemplateGuid = placed ? placed->Data().TemplateGuid : "", .Amount = coins, .Object = Owner()});
}

COMPONENT(RewardContainer);

}  // namespace game::mechanics

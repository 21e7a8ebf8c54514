// Made-up rewards for the previews of the reward popups.
#pragma once
#include "foundation/records/RewardItem.h"

namespace game::popups {

inline std::vector<records::InventoryItemStacked> SampleItems(int count) {
    std::vector<records::InventoryItemStacked> items{
        {"Currency", "HardCoin", 30},       {"PreLevelBooster", "Booster1", 1}, {"Progress", "UnlimitedLives", 30},
        {"PowerUp", "Hammer", 2},           {"PowerUp", "CherryBomb", 1},       {"PowerUp", "Shuffle", 3},
        {"PreLevelBooster", "Booster2", 2}, {"PreLevelBooster", "Booster3", 1}, {"Timed", "UnlimitedBooster1", 15},
        {"Timed", "UnlimitedBooster2", 60}, {"Timed", "UnlimitedBooster3", 90}, {"Progress", "LifeReward", 2}};
    items.resize(std::min(items.size(), static_cast<std::size_t>(count)));
    return items;
}

inline Ref<records::Reward> SampleReward(int itemCount) {
    auto reward = New<records::Reward>();
    for (auto& item : SampleItems(itemCount)) reward->items.push_back(New<records::RewardItem>(item));
    return reward;
}

}  // namespace game::popups

#include "shared/progression/RewardRules.h"

#include "Support.h"

namespace game::progression {
namespace {

using namespace records;

RewardBucket Coins(int count) { return {{{"Currency", "HardCoin", count}}}; }

TEST(RewardRules, LevelUpChestsCycleThroughThePoolOfTheLevel) {
    RewardConfigData config;
    config.LevelUpRewardThresholds = {{2, {}}, {4, {Coins(1), Coins(2), {}}}, {6, {}}, {9, {Coins(3)}}};
    for (auto [level, coins] : {std::pair{1, 0}, {3, 0}, {4, 1}, {5, 2}, {6, 0}, {7, 1}, {9, 3}, {50, 3}}) {
        auto chest = LevelUpChest(config, level);
        EXPECT_EQ(chest ? chest->Items[0].count : 0, coins) << level;
    }
}

TEST(RewardRules, DrawsFollowTheWeights) {
    std::vector<RandomReward> rewards = {
        {0, {"PowerUp", "Never"}}, {1, {"PowerUp", "Rare"}}, {4, {"PowerUp", "Often"}}};
    std::map<std::string, int> drawn;
    for (int seed = 0; seed < 1000; ++seed) ++drawn[GetRandomReward(rewards, seed)->itemID];
    EXPECT_EQ(drawn["Never"], 0);
    EXPECT_NEAR(drawn["Rare"], 200, 50);
    EXPECT_FALSE(GetRandomReward({}, 1));
}

}  // namespace
}  // namespace game::progression

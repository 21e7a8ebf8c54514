#include "foundation/records/Rewards.h"

#include "engine/core/Game.h"

namespace game::records {

void RewardConfigData::Describe(Fields& f) {
    f("ID", ID)("VideoAdChestReward", VideoAdChestReward)("BadgeRewards", BadgeRewards);
    f("FacebookRewards", FacebookRewards)("DailyRewardConfig", DailyRewardConfig);
    f("CorvaneAccountLoginRewards", CorvaneAccountLoginRewards)("LevelUpRewardThresholds", LevelUpRewardThresholds);
    f("RewardLevelCoinLimit", RewardLevelCoinLimit)("RewardLevelNuggetsPerCoin", RewardLevelNuggetsPerCoin);
}

int RewardConfigData::DailyRewardsCount() const {
    return DailyRewardConfig.empty() ? 0
                                     : static_cast<int>(DailyRewardConfig.size() * DailyRewardConfig[0].days.size());
}

CONFIG_ASSET(RewardConfig);

}  // namespace game::records

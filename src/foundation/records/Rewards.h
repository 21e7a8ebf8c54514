// The rewards that the game hands out outside events, as configured.
#pragma once
#include "foundation/records/Items.h"
#include "framework/runtime/Config.h"

namespace game::records {

struct RewardBucket {
    std::vector<InventoryItemStacked> items;

    void Describe(Fields& f) { f("items", items); }
};

struct RandomReward {
    int Weight = 0;
    InventoryItemStacked Item;

    void Describe(Fields& f) { f("Weight", Weight)("Item", Item); }
};

struct RewardList {
    std::string Id;
    std::vector<RewardBucket> Buckets;

    void Describe(Fields& f) { f("Id", Id)("Buckets", Buckets); }
};

struct DailyRewardWeek {
    std::string appConfig;  // The id of the week's configuration.
    std::vector<RewardBucket> days;

    void Describe(Fields& f) { f("appConfig", appConfig)("days", days); }

    bool ValidateDailyRewardWeek() const { return !appConfig.empty() && !days.empty(); }
};

struct ThresholdRewardPool {  // It is for players who have reached this level.
    int fromLevel = 0;
    std::vector<RewardBucket> rewards;

    void Describe(Fields& f) { f("fromLevel", fromLevel)("rewards", rewards); }
};

struct BadgeReward {
    int BadgeID = 0;
    records::UnlockType UnlockType = records::UnlockType::PlayerLevel;
    int UnlockRequirement = 0;

    void Describe(Fields& f) {
        f("BadgeID", BadgeID)("UnlockType", UnlockType)("UnlockRequirement", UnlockRequirement);
    }
};

struct DailyRewardsSourceData {
    int rewardNumber = 0, rewardsIndex = 0;  // These are the day and the week.

    void Describe(Fields& f) { f("rewardNumber", rewardNumber)("rewardsIndex", rewardsIndex); }

    friend bool operator==(const DailyRewardsSourceData&, const DailyRewardsSourceData&) = default;
};

struct LeaguesBundleSourceData {
    std::string eventId, groupId;
    int rankProgress = 0;  // 1: the player moved up, 0: stayed

    void Describe(Fields& f) { f("eventId", eventId)("groupId", groupId)("rankProgress", rankProgress); }
};

struct RewardConfigData : runtime::IConfigurable {
    std::string ID;
    std::vector<RandomReward> VideoAdChestReward;
    std::vector<BadgeReward> BadgeRewards;
    std::vector<RewardBucket> FacebookRewards;
    std::vector<DailyRewardWeek> DailyRewardConfig;
    std::vector<RewardBucket> CorvaneAccountLoginRewards;
    std::vector<ThresholdRewardPool> LevelUpRewardThresholds;
    int RewardLevelCoinLimit = 0, RewardLevelNuggetsPerCoin = 0;
    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }

    int DailyRewardsCount() const;  // Every week has as many days as the first.
};

class RewardConfig : public runtime::ConfigContainerBase<RewardConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }
};

}  // namespace game::records

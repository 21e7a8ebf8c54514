#include "shared/progression/RewardRules.h"

#include "framework/data/GameRandom.h"

namespace game::progression {

using namespace records;
using Source = InventoryItemBundleSourceType;

static int Draw(int seed) { return data::GameRandom(seed == 0 ? 1 : seed).NextInt(); }

int XpForNextLevel(const std::vector<parameters::PlayerXpThreshold>& thresholds, int playerLevel) {
    int64_t xp = 0;
    for (std::size_t i = 0; i < thresholds.size(); ++i) {
        int last = playerLevel;
        if (i + 1 < thresholds.size()) last = std::min(last, thresholds[i + 1].fromLevel - 1);
        xp += thresholds[i].gainPerLevel * std::max<int64_t>(0, int64_t{last} - thresholds[i].fromLevel + 1);
    }
    return static_cast<int>(std::min<int64_t>(xp, INT32_MAX));
}

std::optional<InventoryItemBundle> LevelUpChest(const RewardConfigData& config, int playerLevel) {
    const ThresholdRewardPool* pick = nullptr;
    for (auto& pool : config.LevelUpRewardThresholds) {
        if (pool.rewards.empty()) continue;
        if (pool.fromLevel > playerLevel) break;
        pick = &pool;
    }
    if (playerLevel <= 1 || !pick) return {};
    auto& bucket = pick->rewards[static_cast<std::size_t>(playerLevel - pick->fromLevel) % pick->rewards.size()];
    if (bucket.items.empty()) return {};
    return InventoryItemBundle{.Id = "LevelUpChestRewards" + std::to_string(playerLevel),
                               .Source = Source::LevelUp,
                               .SourceData = "PlayerLevelUpChest",
                               .Items = bucket.items};
}

std::optional<InventoryItemStacked> GetRandomReward(const std::vector<RandomReward>& rewards, int seed) {
    int64_t sum = 0;
    for (auto& reward : rewards) sum += reward.Weight;
    int64_t rest = sum == 0 ? Draw(seed) : Draw(seed) % sum;
    for (auto& reward : rewards) {
        if (rest < reward.Weight) return reward.Item;
        rest -= reward.Weight;
    }
    return {};
}

const RewardBucket* GetRandomBucket(const std::vector<RewardBucket>& buckets, int seed) {
    return buckets.empty() ? nullptr : &buckets[static_cast<std::size_t>(Draw(seed)) % buckets.size()];
}

std::optional<InventoryItemBundle> VideoChest(const RewardConfigData& config, std::string placement, int index) {
    auto item = GetRandomReward(config.VideoAdChestReward, index);
    if (!item) return {};
    return InventoryItemBundle{.Id = "videoad-" + std::to_string(index),
                               .Source = Source::VideoAdReward,
                               .SourceData = std::move(placement),
                               .Items = {*item}};
}

std::optional<InventoryItemBundle> OneTimeReward(const RewardConfigData& config, const std::string& type) {
    if (type != "FacebookLike" && type != "CorvaneAccountLogin") return {};
    auto& buckets = type == "FacebookLike" ? config.FacebookRewards : config.CorvaneAccountLoginRewards;
    if (buckets.empty()) return {};
    return InventoryItemBundle{.Id = "onetimereward-" + type,
                               .Source = Source::OneTimeReward,
                               .SourceData = type,
                               .Message = "{\"messageType\": \"" + type + "\"}",
                               .Items = buckets.front().items};
}

}  // namespace game::progression

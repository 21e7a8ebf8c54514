// The rules by which levels, videos and bundles pay. The game and the backend both call them, so that they agree.
#pragma once
#include "foundation/records/Rewards.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::progression {

int XpForNextLevel(const std::vector<parameters::PlayerXpThreshold>& thresholds, int playerLevel);

// The chest for reaching a player level. There is none for level 1, or when the level's pool or bucket is empty.
std::optional<records::InventoryItemBundle> LevelUpChest(const records::RewardConfigData& config, int playerLevel);

// The same seed always draws the same entry.
std::optional<records::InventoryItemStacked> GetRandomReward(const std::vector<records::RandomReward>& rewards,
                                                             int seed);
const records::RewardBucket* GetRandomBucket(const std::vector<records::RewardBucket>& buckets, int seed);

std::optional<records::InventoryItemBundle> VideoChest(const records::RewardConfigData& config, std::string placement,
                                                       int index);

// The type is "FacebookLike" or "CorvaneAccountLogin".
std::optional<records::InventoryItemBundle> OneTimeReward(const records::RewardConfigData& config,
                                                          const std::string& type);

}  // namespace game::progression

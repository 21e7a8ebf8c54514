// The boosters of live events, in the form in which the server sends them.
#pragma once
#include "engine/core/Fields.h"

namespace game::records {

// The boosters of one kind that a step of the win streak grants.
struct BoosterData {
    std::string item;  // The name of a BoosterType.
    int amount = 0;

    void Describe(Fields& f) { f("item", item)("amount", amount); }
};

// The game parameters hold a record of the same shape, with enumerations in place of the names.
struct ChargedBoosterConfig {
    ENUM_MEMBER(CollectingMethod, BoosterExplosion, Matching, MatchingAndBoosters)
    bool enabled = false, useEventConfig = false;
    CollectingMethod collectingMethod = CollectingMethod::BoosterExplosion;
    bool persistBetweenLevels = false, launchWhenCharged = false;
    int maxCharges = 0;
    std::vector<int> chargesPerBoosterType, chargesPerPowerUpType, chargesPerMatchSize;
    std::vector<std::string> spawnedBoosters;

    void Describe(Fields& f) {
        f("enabled", enabled)("useEventConfig", useEventConfig)("collectingMethod", collectingMethod);
        f("persistBetweenLevels", persistBetweenLevels)("launchWhenCharged", launchWhenCharged);
        f("maxCharges", maxCharges)("chargesPerBoosterType", chargesPerBoosterType);
        f("chargesPerPowerUpType", chargesPerPowerUpType)("chargesPerMatchSize", chargesPerMatchSize);
        f("spawnedBoosters", spawnedBoosters);
    }
};

}  // namespace game::records

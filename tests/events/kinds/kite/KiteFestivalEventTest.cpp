#include "events/kinds/kite/KiteFestivalEvent.h"

#include <gtest/gtest.h>

namespace game::events::kite {
namespace {

using Utils = KiteFestivalUtils;

const Utils::Prices PRICES = {100, 300, 600};

TEST(KiteFestivalEventTest, EachWinInARowMakesAFlightWorthMore) {
    KiteFestivalEvent kites;
    kites.scorePerLevel = {10, 25, 45};
    kites.scoreAddition = 30;
    constexpr std::pair<int, int> WORTH[] = {{-1, 0}, {0, 0}, {1, 10}, {3, 45}, {4, 75}, {6, 135}};
    for (auto [wins, score] : WORTH) EXPECT_EQ(kites.GetScoreForLevel(wins), score) << wins;
}

struct Place {
    int score, tier, inTier;
    std::vector<int> chests;  // Reached by a player who has opened the first one.
};

TEST(KiteFestivalEventTest, AScoreReachesChestsAndLiesWithinATier) {
    const Place PLACES[] = {{0, 0, 0, {}},     {99, 0, 99, {}},       {100, 1, 0, {}},
                            {350, 2, 50, {1}}, {600, 3, 300, {1, 2}}, {900, 3, 300, {1, 2}}};
    for (auto& place : PLACES) {
        EXPECT_EQ(Utils::GetRewardLevelForScore(place.score, PRICES), place.tier) << place.score;
        EXPECT_EQ(Utils::CalculateScoreWithinTheTier(place.tier, place.score, PRICES), place.inTier) << place.score;
        EXPECT_EQ(Utils::GetEarnedRewardsForTier(1, place.score, PRICES), place.chests) << place.score;
    }
    EXPECT_EQ(Utils::GetEarnedPricesForTier(3, 1, PRICES), (std::vector<float>{200, 300}));
}

}  // namespace
}  // namespace game::events::kite

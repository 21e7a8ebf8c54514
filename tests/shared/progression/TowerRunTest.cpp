#include "shared/progression/TowerRun.h"

#include <gtest/gtest.h>

namespace game::progression {
namespace {

const std::vector<TowerStage> TOWER{{{}, {{"Currency", "HardCoin", 5}}},
                                    {{}, {{"EventItem", TowerRun::PIG, 1}, {"PowerUp", "Hammer", 1}}}};

TEST(TowerRun, ThePigStopsTheRunUntilThePlayerPaysAndThenLeavesTheFloorAlone) {
    TowerRun run;
    EXPECT_FALSE(run.OpenDoor(TOWER, 0));
    ASSERT_TRUE(run.Start());
    EXPECT_FALSE(run.Start());
    ASSERT_TRUE(run.OpenDoor(TOWER, 0));
    EXPECT_FALSE(run.OpenDoor(TOWER, 2));
    EXPECT_FALSE(run.Continue());
    ASSERT_TRUE(run.OpenDoor(TOWER, 0));
    EXPECT_FALSE(run.OpenDoor(TOWER, 1));
    ASSERT_TRUE(run.Continue());
    EXPECT_FALSE(run.OpenDoor(TOWER, 0));
    ASSERT_TRUE(run.OpenDoor(TOWER, 1));
    EXPECT_FALSE(run.OpenDoor(TOWER, 0));  // Above the last floor there are no doors.
    EXPECT_EQ(run.stage, 2);
    EXPECT_EQ(run.accumulatedRewards.size(), 2u);
}

TEST(TowerRun, OnlyWhoLeavesWithoutThePigTakesThePrizesAndOnce) {
    for (bool meetsPig : {false, true}) {
        TowerRun run;
        TowerItems prizes;
        run.Start();
        run.OpenDoor(TOWER, 0);
        if (meetsPig) run.OpenDoor(TOWER, 0);
        EXPECT_TRUE(run.Finish(/*cashOut=*/true, prizes));
        EXPECT_FALSE(run.Finish(/*cashOut=*/true, prizes));
        EXPECT_EQ(prizes.size(), meetsPig ? 0u : 1u);
        EXPECT_EQ(run.currentRun, 1);
    }
}

TEST(TowerRun, TheLastPriceOfGoingOnStays) {
    TowerContinuationConfig prices{{100, 200}};
    EXPECT_EQ(prices.GetContinueCost(0), 100);
    EXPECT_EQ(prices.GetContinueCost(2), 200);
    EXPECT_EQ(TowerContinuationConfig().GetContinueCost(0), -1);
}

}  // namespace
}  // namespace game::progression

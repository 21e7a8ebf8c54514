#include <gtest/gtest.h>

#include "events/kinds/heist/NimbraHeistEvent.h"

namespace game::events::heist {
namespace {

Items Coins(int count) { return {{"Currency", "HardCoin", count}}; }

HeistNode Node(int level, NodeType type = NodeType::RewardChoice) {
    return {.level = level, .nodeType = type, .rewards = type == NodeType::CrossRoad ? Items() : Coins(level)};
}

int CoinsIn(const Items& items) { return items.empty() ? 0 : items[0].count; }

// Two crossroads: 0 leads to 1 or 2, and 2 leads to 3 or 4.
class NimbraHeistMapTest : public testing::Test {
protected:
    NimbraHeistMapTest() {
        using enum NodeType;
        evt.rounds = {{.paths = {{PathType::Center, {Node(1), Node(2, RewardInstant), Node(3, CrossRoad)}},
                                 {PathType::Left, {Node(4), Node(5), Node(6, Final)}},
                                 {PathType::Right, {Node(4), Node(5), Node(6, CrossRoad)}},
                                 {PathType::Left, {Node(7), Node(8, Final)}},
                                 {PathType::Right, {Node(7), Node(8), Node(9, Final)}}}}};
        evt.rounds[0].paths[0].nodes[1].checkPoint = true;
        state.CrossroadPathChoice = {{3, 2}, {6, 4}};
    }

    NimbraHeistMap At(int score) {
        state.CurrentScore = score;
        return {evt, state};
    }

    NimbraHeistEvent evt;
    NimbraHeistEventState state;
};

TEST_F(NimbraHeistMapTest, TheRouteFollowsTheChoicesOnlyForward) {
    EXPECT_EQ(At(5).GetRoundPaths(), (std::vector{0, 2, 4}));
    EXPECT_FALSE(At(5).IsPathIndexInActivePath(1));
    state.CrossroadPathChoice = {{3, 2}};
    EXPECT_TRUE(At(5).IsPathIndexInActivePath(3));
    EXPECT_FALSE(At(5).IsPathIndexInActivePath(1));
    for (int broken : {0, 3, 99, -1}) {
        state.CrossroadPathChoice = {{3, broken}};
        EXPECT_EQ(At(5).GetRoundPaths(), std::vector{0}) << broken;
    }
}

TEST_F(NimbraHeistMapTest, KnowsWhereThePlayerStandsAndWhatFollows) {
    EXPECT_EQ(At(0).GetCurrentNode().level, 1);
    auto map = At(5);
    EXPECT_EQ(map.GetCurrentPathIndex(), 2);
    EXPECT_EQ(map.GetCurrentNodeIndex(), 1);
    EXPECT_EQ(map.NextAnyNode(5).level, 6);
    EXPECT_EQ(map.NextRewardNode(5).level, 7);
    EXPECT_EQ(map.GetCurrentPathFinalNodeLevel(), 9);
    EXPECT_TRUE(At(9).IsFinalNode() && At(9).IsHighestFinalNode());
    EXPECT_EQ(At(9).NextRewardNode(9).level, 9) << "Nothing lies ahead.";
}

TEST_F(NimbraHeistMapTest, AddsUpWhatIsCarriedAtRiskAndAhead) {
    auto map = At(5);
    EXPECT_EQ(CoinsIn(map.GetRewardsCarried(5, NodeType::RewardChoice)), 1 + 4 + 5);
    EXPECT_EQ(CoinsIn(map.GetAllUnsecuredHeistRewards(5)), 4 + 5) << "The checkpoint has secured the first one.";
    EXPECT_EQ(CoinsIn(map.GetUpcomingRewards(5, NodeType::RewardChoice)), 7 + 8 + 9) << "The longer way counts.";
    evt.rounds[0].paths[2].nodes[0].claimTime = 1;
    EXPECT_EQ(CoinsIn(At(5).GetRewardsCarried(5, NodeType::RewardChoice)), 1 + 5);
}

TEST_F(NimbraHeistMapTest, ARoundNeedsAWayToAnEndWithAReward) {
    EXPECT_TRUE(evt.rounds[0].IsSound());
    auto expectBroken = [&](const char* what, auto change) {
        auto round = evt.rounds[0];
        change(round);
        EXPECT_FALSE(round.IsSound()) << what;
    };
    expectBroken("no paths", [](auto& round) { round.paths.clear(); });
    expectBroken("an empty path", [](auto& round) { round.paths[3].nodes.clear(); });
    expectBroken("a crossroad without its second way", [](auto& round) { round.paths.pop_back(); });
    expectBroken("a level that falls", [](auto& round) { round.paths[3].nodes[0].level = 6; });
    expectBroken("an end without a reward", [](auto& round) { round.paths[1].nodes[2].rewards.clear(); });
    expectBroken("a path without an end", [](auto& round) { round.paths[1].nodes.pop_back(); });
}

}  // namespace
}  // namespace game::events::heist

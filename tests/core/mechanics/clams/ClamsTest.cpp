/*
 * Plays turns on boards with clams that open when hit and shut again after some turns, and checks
 * the turn counter, healing, the release of held bubbles and the explosion of the boom clam.
 * TakeTurn taps a group and lets the board run briefly before the state is read.
 */
#include "core/mechanics/ElementBoard.h"
#include "core/mechanics/clams/BoomClam.h"
#include "core/mechanics/clams/BrambleBird.h"
#include "core/mechanics/clams/TurnBased.h"

namespace game::mechanics {

struct ClamsTest : GameTest {};

static constexpr auto CLAMS = R"({
    "#": { "template": "core/clams/PlacedClam" },
    "!": { "template": "core/clams/PlacedBoomClam", "m_boomClamDatas": { "isStatic": true } },
    "$": { "template": "core/clams/HolderClam",
           "spawnInfoDatas": { "spawnIndex": 1, "spawnHealthOrState": 5, "spawnAmount": 3 } } })";

// A failed ASSERT here leaves just this helper, so the calling test goes on after the failure is
// recorded.
static void TakeTurn(const SmallBoard& board, std::size_t x, std::size_t y) {
    ASSERT_TRUE(board.Tap(x, y));
    board.Run(0.3);
}

TEST_F(ClamsTest, TurnsCountOnlyAfterAHitAndTheThirdShutsAndHealsTheClam) {
    SmallBoard board({"..aa#.", "......", "bbccdd"}, CLAMS);
    auto clam = board.Get<BrambleBird>(4, 0);
    auto turns = clam->Find<TurnBased>();
    // This pair is away from the clam, which has not been hit yet, so the turn does not count. The
    // next pair touches the clam and starts the count.
    TakeTurn(board, 0, 2);
    EXPECT_EQ(turns->Steps(), 0);
    TakeTurn(board, 2, 0);
    TakeTurn(board, 2, 2);
    EXPECT_EQ(turns->Steps(), 2);
    EXPECT_EQ(clam->CurrentHealth(), 1);
    TakeTurn(board, 4, 2);
    EXPECT_EQ(turns->Steps(), 0);
    EXPECT_EQ(clam->CurrentHealth(), 2);
}

TEST_F(ClamsTest, SeveralKindsOfHitInOneTurnCountOneStep) {
    SmallBoard board({"#.aa"}, CLAMS);
    auto turns = board.Get<TurnBased>(0, 0);
    turns->OnBlast({});
    EXPECT_EQ(turns->Steps(), 1);
    // The first blast has already counted the step for this turn; the other kinds of hit and the
    // tapped match must not add to it.
    turns->OnBlast({.HitByMagicMatchable = true});
    turns->OnMatchInNeighbor();
    TakeTurn(board, 2, 0);
    EXPECT_EQ(turns->Steps(), 1);
}

TEST_F(ClamsTest, AHolderReleasesWhatItHoldsOnce) {
    SmallBoard board({"$"}, CLAMS);
    auto clam = board.Get<BrambleBird>(0, 0);
    // The number released must stay at the 3 of spawnAmount however many of these blasts follow
    // the opening one.
    for (int i = 0; i < 3; ++i) clam->OnBlast({});
    auto bubbles = board.level->Spawner()->GetMatchables();
    ASSERT_EQ(bubbles.size(), 3u);
    EXPECT_TRUE(bubbles[0]->Index() == GREEN && bubbles[0]->Chained() && bubbles[0]->Large() && !bubbles[0]->IsMagic());
}

TEST_F(ClamsTest, ABoomClamGoesOffOnlyWhileItIsOpen) {
    SmallBoard board({"aa!bb.", "..c...", "......", "......", "ddeedd"}, CLAMS, GoalOf("clams/BoomClam").c_str());
    auto clam = board.Get<BoomClam>(2, 0);
    EXPECT_FALSE(board.level->Boosters()->ActivateBooster(clam, /*discount=*/true));
    TakeTurn(board, 0, 0);
    EXPECT_TRUE(clam->CanBeActivated());
    TakeTurn(board, 0, 4);
    TakeTurn(board, 2, 4);
    EXPECT_FALSE(clam->CanBeActivated());
    // Two turns elsewhere have shut the clam, so this blast does not set it off and the c below
    // survives. The match beside it afterwards does.
    board.Blast(2, 0);
    board.Run(1);
    EXPECT_EQ(board.Text()[1], "..c...");
    TakeTurn(board, 3, 0);
    board.Run(4);
    EXPECT_EQ(board.Text()[0] + board.Text()[1], "............");
    EXPECT_EQ(board.GoalAmount(), 19);
}

}  // namespace game::mechanics

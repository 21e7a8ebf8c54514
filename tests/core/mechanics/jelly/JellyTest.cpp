/*
 * Starts matches beside jellies and jumbo blocks and follows what spreads or is released from
 * them. A match of the right colour sets off a chain that passes from jelly to jelly over time, so
 * the tests run the board in small steps to see how far it has come. Jumbo blocks instead give out
 * objects as they lose health.
 */
#include "core/mechanics/jelly/Jelly.h"

#include "core/mechanics/ElementBoard.h"
#include "core/mechanics/jelly/JumboJelly.h"

namespace game::mechanics {

struct JellyTest : GameTest {};

static constexpr auto JELLIES = R"({
    "1": { "template": "core/jelly/PlacedJelly", "destroyableDatas": { "matchIndex": "Red" } },
    "3": { "template": "core/jelly/PlacedJelly", "destroyableDatas": { "matchIndex": "Red", "health": 3 } },
    "+": { "template": "core/jelly/PlacedJelly", "destroyableDatas": { "matchIndex": "Blue" } },
    "?": { "template": "core/jelly/PlacedJelly" },
    "@": { "template": "core/jelly/JumboJelly", "destroyableDatas": { "matchIndex": "Red", "health": 2, "extraData": 7 } },
    "#": { "template": "core/jumbo/JumboBush", "destroyableDatas": { "health": 3 } } })";

TEST_F(JellyTest, AChainMovesOneRingAtATimeAndStopsAtAnotherColour) {
    SmallBoard board({"aa313+1", "+......"}, JELLIES, GoalOf("jelly/Jelly", RED).c_str());
    board.Tap(0, 0);
    // The match destroys the jelly beside it at once although that one has health 3; the chain
    // that follows takes one health from each jelly it reaches.
    EXPECT_EQ(board.Text(), (SmallBoard::Rows{"...13+1", "+......"}));
    board.Run(0.3);
    EXPECT_EQ(board.Text()[0], "....3+1");
    EXPECT_EQ(board.Get<Jelly>(4, 0)->CurrentHealth(), 3);
    board.Run(2.5);
    // The blue jelly at column 5 stops the chain, so the red one behind it survives. Two jellies
    // are gone in all, which takes the goal from 20 to 18.
    EXPECT_EQ(board.Text()[0], "....3+1");
    EXPECT_EQ(board.Get<Jelly>(4, 0)->CurrentHealth(), 2);
    EXPECT_EQ(board.GoalAmount(), 18);
}

TEST_F(JellyTest, AChainThatRunsInACircleHitsEachJellyOnce) {
    SmallBoard board({"133", ".33"}, JELLIES);
    MatchBeside(board.Get<Jelly>(0, 0), RED);
    board.Run(2);
    ASSERT_EQ(AllIn<Jelly>(board).size(), 4u);
    // The four jellies left form a square, so the chain can reach one from two sides; a second hit
    // would leave 1 instead of 2.
    for (auto& jelly : AllIn<Jelly>(board)) EXPECT_EQ(jelly->CurrentHealth(), 2);
}

TEST_F(JellyTest, AJellyWithoutAColourTakesOneThatTheLevelSpawns) {
    SmallBoard board({"?"}, JELLIES);
    EXPECT_EQ(board.Get<Jelly>(0, 0)->MatchIndex(), PINK);
}

TEST_F(JellyTest, AJumboBlockReleasesTwoObjectsForEachHealthAndNoMore) {
    SmallBoard board({"#"}, JELLIES, GoalOf("jumbo/JumboBush").c_str());
    auto bush = board.Get<JumboBlock>(0, 0);
    MatchBeside(bush, GREEN, {-2, 0});
    board.Run(0.5);
    auto& released = board.level->Spawner()->SpawnedObjects();
    ASSERT_EQ(released.size(), 2u);
    // The match was on the left, and the released objects come out towards that side.
    EXPECT_LT(released[0]->Owner()->Position().x + released[1]->Owner()->Position().x, -0.5f);
    // After the match two health are left, so two of these four blasts are surplus. The total
    // stays at 3 * 2 = 6 objects.
    for (int i = 0; i < 4; ++i) bush->OnBlast({});
    // The block remains on the board until its pending objects have been released.
    EXPECT_EQ(board.Text()[0], "#");
    board.Run(3);
    EXPECT_EQ(released.size(), 6u);
    EXPECT_EQ(board.Text()[0], ".");
    EXPECT_EQ(board.GoalAmount(), 19);
}

TEST_F(JellyTest, AJumboJellyAnswersOnlyItsColourAndReleasesJelliesOfThatColour) {
    SmallBoard board({"@3"}, JELLIES);
    auto jumbo = board.Get<JumboJelly>(0, 0);
    MatchBeside(jumbo, BLUE);
    EXPECT_EQ(jumbo->CurrentHealth(), 2);
    MatchBeside(jumbo, RED, {-2, 0});
    board.Run(1);
    EXPECT_EQ(jumbo->CurrentHealth(), 1);
    // The hit on the jumbo jelly also chains into the jelly next to it, taking it from 3 to 2.
    EXPECT_EQ(board.Get<Jelly>(1, 0)->CurrentHealth(), 2);
    ASSERT_EQ(board.level->Spawner()->SpawnedObjects().size(), 2u);
    for (auto& spawned : board.level->Spawner()->SpawnedObjects()) {
        EXPECT_EQ(spawned->Find<Jelly>()->MatchIndex(), RED);
        EXPECT_EQ(spawned->Find<Jelly>()->CurrentHealth(), 3);
    }
}

}  // namespace game::mechanics

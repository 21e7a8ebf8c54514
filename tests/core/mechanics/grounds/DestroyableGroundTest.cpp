/*
 * Destroys pieces of sand by matches beside them and checks which neighbours cave in and when
 * buried bubbles come out. The board text shows which pieces are gone, and the body type tells a
 * falling piece from a fixed one.
 */
#include "core/mechanics/grounds/DestroyableGround.h"

#include "core/mechanics/ElementBoard.h"
#include "engine/physics/Body.h"

namespace game::mechanics {

struct DestroyableGroundTest : GameTest {};

static constexpr auto SAND = R"({
    "0": { "template": "core/sand/Sand" },
    "1": { "template": "core/sand/Sand", "destroyableDatas": { "matchIndex": 1 } },
    "%": { "template": "core/sand/CrumblingSand", "destroyableDatas": { "matchIndex": 1 } },
    "$": { "template": "core/sand/Sand", "destroyableDatas": { "health": 2 },
           "spawnInfoDatas": { "spawnIndex": 2, "spawnHealthOrState": 1, "spawnAmount": 2 } } })";

TEST_F(DestroyableGroundTest, OnlyTheCollapsiblePiecesAboveAHoleCaveIn) {
    SmallBoard board({"0..%", "11.%", "11.%", "11.1"}, SAND);
    // The value 1 in matchIndex marks sand that can cave in and is not a colour here, since a blue
    // and a red match both destroy such pieces.
    MatchBeside(board.Get<DestroyableGround>(0, 3), BLUE);
    MatchBeside(board.Get<DestroyableGround>(3, 3), RED);
    // Crumbling sand over the hole vanishes at once, while plain collapsible sand stays and
    // becomes dynamic.
    EXPECT_EQ(board.Text(), (SmallBoard::Rows{"0...", "11..", "11..", ".1.."}));
    auto falls = [&](std::size_t x, std::size_t y) { return board.Get<Body>(x, y)->Type() == BodyType::Dynamic; };
    EXPECT_TRUE(falls(0, 1) && falls(0, 2));
    EXPECT_FALSE(falls(0, 0) || falls(1, 1) || falls(1, 2) || falls(1, 3));
}

TEST_F(DestroyableGroundTest, WhatIsBuriedComesOutWhenThePieceIsDestroyedOrCleanedUp) {
    SmallBoard board({"$..$"}, SAND);
    MatchBeside(board.Get<DestroyableGround>(0, 0), GREEN);
    // One match takes health 2 to 1 and frees nothing; the second frees two bubbles, and cleaning
    // up the other, undamaged piece frees two more.
    EXPECT_TRUE(board.level->Spawner()->GetMatchables().empty());
    MatchBeside(board.Get<DestroyableGround>(0, 0), RED);
    board.Get<DestroyableGround>(3, 0)->CleanUp();
    auto bubbles = board.level->Spawner()->GetMatchablesByIndex(BLUE);
    ASSERT_EQ(bubbles.size(), 4u);
    EXPECT_TRUE(bubbles[0]->Chained());
}

}  // namespace game::mechanics

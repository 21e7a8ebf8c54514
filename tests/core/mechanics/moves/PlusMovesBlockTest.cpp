#include "core/mechanics/moves/PlusMovesBlock.h"

#include "core/SmallBoard.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct PlusMovesBlockTest : GameTest {};

TEST_F(PlusMovesBlockTest, TheRewardIsTheStartingLivesUnlessItIsUnlinked) {
    SmallBoard board({"1.2"}, R"({
        "1": { "template": "core/moves/PlacedPlusMoves", "plusMovesBlockDatas": { "health": 7, "moveRewards": 9 } },
        "2": { "template": "core/moves/PlacedPlusMoves",
               "plusMovesBlockDatas": { "health": 7, "moveRewards": 9, "unlinkHPFromRewards": true } } })");
    EXPECT_EQ(board.Get<PlusMovesBlock>(0, 0)->GetHealth(), 5);
    EXPECT_EQ(board.Get<PlusMovesBlock>(0, 0)->MoveRewards(), 5);
    EXPECT_EQ(board.Get<PlusMovesBlock>(2, 0)->MoveRewards(), 9);
}

TEST_F(PlusMovesBlockTest, BreakingABlockWithTheLastMoveKeepsTheLevelGoing) {
    SmallBoard board({"aa1"},
                     R"({ "1": { "template": "core/moves/PlacedPlusMoves", "plusMovesBlockDatas": { "health": 2 } } })",
                     R"({ "levelGoalData": { "movesAmount": 1 } })");
    board.Blast(2, 0);
    board.Tap(0, 0);
    EXPECT_EQ(board.Text()[0], "...");
    EXPECT_EQ(board.level->LevelGoals()->Progress()->MovesLeft(), 0);
    board.Run(4);
    EXPECT_EQ(board.level->LevelGoals()->Progress()->MovesLeft(), 2);
    EXPECT_TRUE(board.level->IsLevelRunning());
}

}  // namespace
}  // namespace game::mechanics

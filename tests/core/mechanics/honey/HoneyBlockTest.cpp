/*
 * Breaks honey blocks to release bees, or sends out bees placed on the board, and checks which
 * blocks they fly to and destroy. A match beside a bee starts its flight, and the board must run
 * on before the result shows. The goal count confirms that a used bee counts once.
 */
#include "core/mechanics/honey/HoneyBlock.h"

#include "core/mechanics/ElementBoard.h"
#include "core/mechanics/honey/BeePig.h"

namespace game::mechanics {

struct HoneyBlockTest : GameTest {};

static constexpr auto HONEY = R"({
    "*": { "template": "core/honey/PlacedBee" },
    "0": { "template": "core/honey/Honey", "destroyableDatas": { "health": 2 } },
    "2": { "template": "core/honey/Honey", "destroyableDatas": { "health": 2, "extraData": 1 } },
    "3": { "template": "core/honey/Honey", "destroyableDatas": { "health": 3, "extraData": 1 } },
    "%": { "template": "core/honey/ColouredHoney", "destroyableDatas": { "health": 3, "extraData": 1, "matchIndex": "Blue" } } })";

TEST_F(HoneyBlockTest, ABlockOfTheOldFormatReleasesOneBeeHoweverOftenItIsHit) {
    SmallBoard board({"0"}, HONEY, GoalOf("honey/Bee").c_str());
    auto block = board.Get<HoneyBlock>(0, 0);
    // A record without extraData is read as the old format, where a stored health of 2 means 1.
    EXPECT_EQ(block->CurrentHealth(), 1);
    MatchBeside(block, RED);
    block->OnBlast({});
    board.Run(1);
    EXPECT_EQ(board.Text()[0], ".");
    ASSERT_EQ(AllIn<BeePig>(board).size(), 1u);
    MatchBeside(AllIn<BeePig>(board)[0], RED);
    board.Run(3);
    EXPECT_TRUE(AllIn<BeePig>(board).empty());
    EXPECT_EQ(board.GoalAmount(), 19);
}

TEST_F(HoneyBlockTest, BeesChooseTheStrongestBlocksThenTheNearestAndNeverTheSame) {
    SmallBoard board({"2.**2.3"}, HONEY);
    MatchBeside(board.Get<BeePig>(2, 0), RED);
    MatchBeside(board.Get<BeePig>(3, 0), RED);
    board.Run(3);
    // The first bee takes the block with health 3 at column 6. The second chooses between two
    // blocks of health 2 and takes column 4, one cell away, not column 0, three cells away.
    EXPECT_EQ(board.Text()[0], "2......");
}

TEST_F(HoneyBlockTest, ABeeWhoseTargetGoesDuringTheFlightDestroysNothingElse) {
    SmallBoard board({"*2....3"}, HONEY);
    MatchBeside(board.Get<BeePig>(0, 0), RED);
    board.Run(0.4);
    ASSERT_TRUE(board.Get<HoneyBlock>(6, 0)->IsBeingTargetedByBee());
    // The target goes while the bee is still in the air; the bee then ends its flight without
    // turning to the block at column 1.
    board.Get<HoneyBlock>(6, 0)->DestroySelf();
    board.Run(3);
    EXPECT_EQ(board.Text()[0], ".2.....");
}

TEST_F(HoneyBlockTest, ColouredHoneyBreaksAtOnceByItsColourAndDamagesItsNeighbour) {
    SmallBoard board({"%%"}, HONEY, GoalOf("honey/ColouredHoney", BLUE).c_str());
    MatchBeside(board.Get<HoneyBlock>(0, 0), RED);
    EXPECT_EQ(board.Get<HoneyBlock>(0, 0)->CurrentHealth(), 3);
    MatchBeside(board.Get<HoneyBlock>(0, 0), BLUE);
    board.Run(3);
    // A match of its own colour breaks the block at once despite its health of 3, while the
    // neighbour loses just one, 3 to 2.
    EXPECT_EQ(board.Text()[0], ".%");
    EXPECT_EQ(board.Get<HoneyBlock>(1, 0)->CurrentHealth(), 2);
    EXPECT_EQ(board.GoalAmount(), 19);
}

}  // namespace game::mechanics

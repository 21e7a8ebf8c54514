/*
 * Covers a row of objects with a leaf pile, opens the pile's lock with two matches and checks that
 * the objects come back intact and free to move. While they are hidden, the board text shows their
 * cells as empty.
 */
#include "core/mechanics/leaves/LeafPile.h"

#include "core/SmallBoard.h"
#include "core/mechanics/locks/Lock.h"
#include "core/objects/elements/MultiHPBoosterBlock.h"

namespace game::mechanics {
namespace {

using objects::LevelObject;
using rules::SmallBoard;

struct LeafPileTest : GameTest {};

TEST_F(LeafPileTest, APileHidesWhatIsUnderItUntilItsLockOpensAndFreesFixedBlocks) {
    SmallBoard board({"aa.aa", ".....", "b#.*1"}, R"({
        "*": { "template": "core/bombs/PlacedMegaBomb" },
        "#": { "template": "core/blocks/RockStatic", "destroyableDatas": {} },
        "1": { "template": "core/locks/Lock", "lockDatas": { "matchIndex": 0, "requiredAmount": 9 } } })",
                     R"({ "objects": [ { "template": "core/leaves/LeafPile", "at": [ 0, 0 ],
        "path": [ [ -2, -0.5, "Sharp" ], [ 2, -0.5, "Sharp" ], [ 2, -2, "Sharp" ], [ -2, -2, "Sharp" ] ],
        "m_leafPiles": { "lockPosY": -1 }, "m_lockMechanisms": { "matchIndex": 0, "requiredAmount": 4 } } ] })");
    board.Tap(0, 0);
    board.Run(1);
    // Two of the four bubbles needed have been collected, so the pile still hides the bubble, the
    // rock and the bomb.
    EXPECT_EQ(board.Text()[2], "....1");
    board.Tap(3, 0);
    board.Run(1);
    ASSERT_EQ(board.Text()[2], "b#.*1");
    EXPECT_FALSE(Scenes::Find<LeafPile>());
    EXPECT_FALSE(board.Get<LevelObject>(0, 2)->IsInsideLeafPile());
    EXPECT_EQ(board.Get<Body>(0, 2)->Type(), BodyType::Dynamic);
    // The rock was a static block; opening the pile turns it into a falling one.
    EXPECT_EQ(board.Get<Body>(1, 2)->Type(), BodyType::Dynamic);
    EXPECT_EQ(board.Get<objects::MultiHPBoosterBlock>(3, 2)->CurrentHealth(),
              6);  // It had loaded before the pile hid it.
    // Both locks want the same colour, yet the pile's lock took all four bubbles.
    EXPECT_EQ(board.Get<Lock>(4, 2)->CollectedAmount(), 0);
    EXPECT_TRUE(board.Get<Lock>(4, 2)->IsLockActive());
}

}  // namespace
}  // namespace game::mechanics

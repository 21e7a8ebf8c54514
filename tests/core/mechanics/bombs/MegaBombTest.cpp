/*
 * Hits one bomb six times, first by matches beside it and then by blasts, and checks that it stays
 * in place up to the sixth hit and then frees the board for the next move.
 */
#include "core/mechanics/bombs/MegaBomb.h"

#include "core/mechanics/ElementBoard.h"

namespace game::mechanics {

struct MegaBombTest : GameTest {};

TEST_F(MegaBombTest, TheSixthHitSetsOffExactlyTwoExplosions) {
    for (bool byBlast : {false, true}) {
        SCOPED_TRACE(byBlast);
        SmallBoard board({"@..#"}, R"({ "@": { "template": "core/bombs/PlacedMegaBomb" },
            "#": { "template": "core/blocks/Rock", "destroyableDatas": { "health": 3 } } })",
                         GoalOf("bombs/MegaBomb").c_str());
        for (int hit = 0; hit < 6; ++hit) {
            ASSERT_EQ(board.Text()[0], "@..#");
            byBlast ? board.Blast(0, 0) : MatchBeside(board.Get<MegaBomb>(0, 0), RED);
            board.Run(2);
        }
        board.Run(4);
        EXPECT_EQ(board.Text()[0], "...#");
        // Each explosion costs the rock one health, so 3 - 2 = 1; a third explosion would remove
        // it.
        EXPECT_EQ(board.Get<objects::Destroyable>(3, 0)->CurrentHealth(), 1);
        EXPECT_EQ(board.GoalAmount(), 19);
        EXPECT_TRUE(board.level->CanMakeMove());
    }
}

}  // namespace game::mechanics

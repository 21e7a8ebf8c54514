#include "core/mechanics/nested/NestedDestroyable.h"

#include "core/mechanics/ElementBoard.h"

namespace game::mechanics {

struct NestedDestroyableTest : GameTest {};

static constexpr auto PUFFBALLS =
    R"({ "#": { "template": "core/puffballs/PlacedBurr" }, "*": { "template": "core/puffballs/PlacedFluff" } })";

TEST_F(NestedDestroyableTest, EveryFamilyCountsSevenAlsoWhenItsPiecesComeFromThePool) {
    SmallBoard board({"#.#"}, PUFFBALLS, GoalOf("puffballs/Burr").c_str());
    EXPECT_EQ(board.Get<NestedDestroyable>(0, 0)->GetRecursiveTargetAmount(), 7);
    for (int hits = 0; hits < 30 && !AllIn<NestedDestroyable>(board).empty(); ++hits) {
        AllIn<NestedDestroyable>(board).back()->OnBlast({});
        board.Run(0.2);
    }
    board.Run(3);
    EXPECT_EQ(board.GoalAmount(), 6);
}

TEST_F(NestedDestroyableTest, MatchesSplitOnlyTheFragileKind) {
    SmallBoard board({"*.#"}, PUFFBALLS);
    SpawnReplaceableBubbles(board, 6);
    MatchBeside(board.Get<NestedDestroyable>(2, 0), RED);
    MatchBeside(board.Get<NestedDestroyable>(0, 0), BLUE);
    EXPECT_EQ(board.Text()[0], "..#");
    EXPECT_EQ(board.level->Spawner()->GetMatchables().size(), 4u);
    EXPECT_EQ(AllIn<FragileNestedDestroyable>(board).size(), 2u);
}

}  // namespace game::mechanics

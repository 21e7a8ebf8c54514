/*
 * Hits single segments of bars and checks how each bar splits: hit segments come loose, and the
 * unhit runs between them form shorter bars. The split happens a little after the hit, so the
 * board runs on before pieces and bar lengths are counted. Jelly bars add a colour rule and a
 * chain that can pass from a loose jelly to a bar.
 */
#include "core/mechanics/krindle/KrindleBlock.h"

#include "core/mechanics/ElementBoard.h"
#include "core/mechanics/jelly/Jelly.h"
#include "core/mechanics/krindle/KrindleJelly.h"

namespace game::mechanics {

struct KrindleBlockTest : GameTest {};

// The health field of a bar gives its number of segments.
static std::string Bar(const char* name, int length) {
    return fmt::format(R"({{ "=": {{ "template": "core/bars/{}",
        "destroyableDatas": {{ "health": {}, "matchIndex": "Green", "extraData": 2 }} }} }})",
                       name, length);
}

static std::vector<int> BarLengths(const SmallBoard& board) {
    std::vector<int> lengths;
    for (auto& bar : AllIn<KrindleBlock>(board))
        lengths.push_back(static_cast<int>(bar->GetActiveSubKrindles().size()));
    return lengths;
}

TEST_F(KrindleBlockTest, HitSegmentsAndLoneSegmentsBecomePiecesAndTheRestShorterBars) {
    struct Case {
        std::string hits;
        std::size_t pieces;
        std::vector<int> bars;
    };

    // In the last case segments 3 and 5 are hit and segment 4 is left alone between them, which
    // makes three pieces; segments 0 to 2 and 6 to 7 remain as bars of 3 and 2.
    const Case CASES[] = {{"..x..", 1, {2, 2}}, {".x.", 3, {}}, {"x...", 1, {3}}, {"...x.x..", 3, {3, 2}}};
    for (auto& [hits, pieces, bars] : CASES) {
        SCOPED_TRACE(hits);
        SmallBoard board({"=...."}, Bar("ChocolateBar", static_cast<int>(hits.size())).c_str());
        // Fetched once before the hits, so an index keeps meaning the same place in the bar.
        auto segments = board.Get<KrindleBlock>(0, 0)->GetActiveSubKrindles();
        for (std::size_t i = 0; i < hits.size(); ++i)
            if (hits[i] == 'x') MatchBeside(segments.at(i), BLUE);
        board.Run(0.2);
        EXPECT_EQ(AllIn<KrindlePiece>(board).size(), pieces);
        EXPECT_EQ(BarLengths(board), bars);
    }
}

TEST_F(KrindleBlockTest, ABarWaitsForWhatIsAimedAtItAndALongOneLeavesAPortalInPieces) {
    SmallBoard board({"=...."}, Bar("ChocolateBar", 6).c_str());
    auto segments = board.Get<KrindleBlock>(0, 0)->GetActiveSubKrindles();
    // Something aimed at segment 3 holds back the split of the whole bar, even though segment 0 is
    // the one hit.
    segments[3]->AddTargeter(board.level->Owner());
    segments[0]->Triggered();
    board.Run(1);
    EXPECT_EQ(BarLengths(board), std::vector{6});
    segments[3]->ClearTargeters();
    board.Run(0.2);
    ASSERT_EQ(BarLengths(board), std::vector{5});
    AllIn<KrindleBlock>(board)[0]->OnExitPortal();
    // The bar of 5 falls apart into 5 pieces, which join the one from the first split.
    EXPECT_EQ(AllIn<KrindlePiece>(board).size(), 6u);
}

TEST_F(KrindleBlockTest, AJellyBarBreaksOnlyByItsColourAndItsChainSparesWhatIsLeft) {
    SmallBoard board({"=...."}, Bar("JellyBar", 4).c_str());
    auto first = board.Get<KrindleBlock>(0, 0)->GetActiveSubKrindles()[0];
    MatchBeside(first, BLUE);
    board.Run(0.5);
    EXPECT_EQ(BarLengths(board), std::vector{4});
    MatchBeside(first, GREEN);
    board.Run(2);
    // One segment is lost, not two: the chain from this match must not damage the bar that the
    // split has just made.
    ASSERT_EQ(BarLengths(board), std::vector{3});
    EXPECT_EQ(AllIn<KrindleJelly>(board)[0]->MatchIndex(), GREEN);
    ASSERT_EQ(AllIn<Jelly>(board).size(), 1u);
    auto jelly = AllIn<Jelly>(board)[0];
    EXPECT_EQ(jelly->CurrentHealth(), 2);

    // The chain of a later match does reach the new bar.
    MatchBeside(jelly, GREEN);
    board.Run(2);
    EXPECT_EQ(BarLengths(board), std::vector{2});
}

}  // namespace game::mechanics

#include "core/rules/hints/SuggestedMoveSystem.h"

#include "Support.h"
#include "core/SmallBoard.h"
#include "core/rules/Board.h"
#include "engine/render/SpriteRenderer.h"

namespace game::rules {
namespace {

class SuggestedMoveSystemTest : public GameTest {
protected:
    // The hints of the next seconds: the colours of the groups that light up.
    static std::string Watch(Board& board, double seconds) {
        std::string hints;
        for (int i = 0; i < static_cast<int>(seconds * 10); ++i) {
            RunFrames(1, 0.1);
            auto hinted = board.matcher->SuggestedMatchable();
            if (hinted) hints += board.Letter(hinted);
            board.matcher->StopMoveSuggestion();
        }
        return hints;
    }
};

TEST_F(SuggestedMoveSystemTest, WhoDoesNotMoveIsShownTheLargestGroup) {
    Board board({"abb", "acb"});
    EXPECT_EQ(Watch(board, 20), "");  // The level is still being shown.
    Board::Start(board.level);
    EXPECT_EQ(Watch(board, 5.5), "");
    EXPECT_EQ(Watch(board, 1), "b");
    EXPECT_EQ(Watch(board, 9), "");
    EXPECT_EQ(Watch(board, 2), "b");

    board.Tap(1, 0);
    EXPECT_EQ(Watch(board, 3.5), "");
    EXPECT_EQ(Watch(board, 1.5), "a");
    Signals::Send(SuggestedMoveSystem::MatchableTouchStarted);
    EXPECT_EQ(Watch(board, 20), "");
    Signals::Send(SuggestedMoveSystem::MatchableTouchEnded);
    EXPECT_EQ(Watch(board, 5), "a");
    auto& moves = *board.level->LevelGoals()->Progress();
    moves.SetMovesAmount(0);
    EXPECT_EQ(Watch(board, 20), "");  // Nothing can be tapped until moves are added.
    moves.SetMovesAmount(5);
    EXPECT_EQ(Watch(board, 5), "a");
    board.Tap(0, 0);
    EXPECT_EQ(Watch(board, 20), "");  // One bubble is left.
}

TEST_F(SuggestedMoveSystemTest, ABoardWithoutAMoveIsShuffled) {
    Board board({"abab"});
    Board::Start(board.level);
    EXPECT_TRUE(board.matcher->FindAllMatches().empty());
    Watch(board, 8);
    EXPECT_FALSE(board.matcher->FindAllMatches().empty());
}

TEST_F(SuggestedMoveSystemTest, WhereAShuffleCannotHelpMoreBubblesCome) {
    SmallBoard board({"a...b"});
    board.Run(12);
    EXPECT_FALSE(board.level->Matcher()->FindAllMatches().empty());
}

TEST_F(SuggestedMoveSystemTest, GroupsUnderGlassAreNotShown) {
    Board board({"aaab", "...b"});
    auto glass = board.Place(R"({"layer": "GlassPane", "SpriteRenderer": {"mode": "Sliced", "size": [1.5, 0.4]},
        "BoxCollider": {"size": [0.9, 0.4], "trigger": true}})",
                             (board.At(0, 0) + board.At(2, 0)) / 2);
    Signals::Send(RegisterGlassPaneEvent{glass->Find<Renderer>()});
    EXPECT_EQ(board.matcher->FindLargestAvailableMatch()->Index(), 1);
    glass->Find<BoxCollider>()->SetSize({0.3f, 0.4f});  // Its picture is larger than the pane.
    EXPECT_EQ(board.matcher->FindLargestAvailableMatch()->Index(), 0);
    glass->Find<BoxCollider>()->SetSize({0.9f, 0.4f});
    DestroyNow(glass);
    EXPECT_EQ(board.matcher->FindLargestAvailableMatch()->Index(), 0);
}

}  // namespace
}  // namespace game::rules

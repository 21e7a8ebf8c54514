#include "core/rules/match/MatchableReplacementSystem.h"

#include "Support.h"
#include "core/rules/Board.h"
#include "core/rules/spawn/SpawnDefinitions.h"

namespace game::rules {
namespace {

using System = MatchableReplacementSystem;

class MatchableReplacementSystemTest : public GameTest {
protected:
    static Ref<level::TevikLevel> LevelOf(Board& board) {
        auto data = New<level::SpawnDefinitionData>();
        for (int color : {0, 1, 2, 3})
            data->Matchables.push_back({.MatchIndex = color, .SpawnWeight = color == 3 ? 0 : 1});
        board.level->SpawnDefinitions()->SetData(data);
        return board.level;
    }
};

TEST_F(MatchableReplacementSystemTest, OnlySomeBubblesMayBecomeSomethingElse) {
    Board board({"bbabd.c", "bbbbdcc"});
    System::ReplacementSpecifications all{.amount = 99, .level = LevelOf(board)};

    struct Case {
        const char* what;
        int amount;
        Action<System::ReplacementSpecifications&> change;
    };

    for (auto& c : std::vector<Case>{
             {"without the first colour, and without what does not spawn", 10, [](auto&) {}},
             {"every colour", 11, [](auto& s) { s.unallowedColor = -1; }},
             {"all but one", 4, [](auto& s) { s.unallowedColor = 1; }},
             {"near a place", 3, [&](auto& s) { s.origin = board.At(0, 0), s.maxRange = 0.45f; }},
             {"as it is said", 3, [](auto& s) { s.additionalCondition = [](auto& b) { return b->Index() == 2; }; }},
             {"among others", 6, [](auto& s) { s.checkNeighborCount = true; }},
             {"too few are there", 0, [](auto& s) { s.minVisibleMatchables = 11; }}}) {
        auto specs = all;
        c.change(specs);
        auto [found, missing] = System::GetMatchables(specs);
        EXPECT_EQ(static_cast<int>(found.size()), c.amount) << c.what;
        EXPECT_EQ(missing, 99 - c.amount) << c.what;
    }
    all.amount = 12;
    auto padded = System::GetMatchablesWithNullForAmountNotFound(all);
    EXPECT_EQ(padded.size(), 12u);
    EXPECT_TRUE(padded[9]);
    EXPECT_FALSE(padded[10]);
}

TEST_F(MatchableReplacementSystemTest, LockedLimitedAndBuriedOnesStay) {
    Board board({"bbbbb"});
    System::ReplacementSpecifications specs{.amount = 9, .level = LevelOf(board)};
    board.Bubble(0, 0)->SetColorLocked(true);
    board.Bubble(1, 0)->SetSelected(true);
    board.Place(R"({"layer": "Ground", "BoxCollider": {"size": [0.2, 0.2]}})", board.At(2, 0));
    board.Bubble(3, 0)->Owner()->SetPosition({50, 0});
    EXPECT_EQ(System::GetMatchables(specs).first, System::Matchables{board.Bubble(4, 0)});
    EXPECT_EQ(System::GetMatchable(specs), board.Bubble(4, 0));
    board.level->SpawnDefinitions()->CurrentSessionSpawnData()->GoalSpawnLimits.emplace()["1"] = 3;
    EXPECT_FALSE(System::GetMatchable(specs));
}

}  // namespace
}  // namespace game::rules

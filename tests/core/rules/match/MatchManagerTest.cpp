#include "core/rules/match/MatchManager.h"

#include "Support.h"
#include "audio/Core.h"
#include "audio/nodes/AudioNode.h"
#include "audio/playback/PlaybackInstance.h"
#include "core/boosters/BoosterBlock.h"
#include "core/rules/Board.h"
#include "engine/input/Input.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::rules {
namespace {

using Rows = Board::Rows;

class Link : public Component, public objects::INeighborMatchListener {  // A link of a rope is no element.
public:
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override { heard.push_back(data.MatchIndex); }

    std::vector<int> heard;
};

COMPONENT(Link);

class Tnt : public boosters::BoosterBlock {
public:
    bool IsTnt() const override { return true; }

    bool CanBeActivated() override { return !trapped; }

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override { heard.push_back(data.MatchIndex); }

    bool trapped = false;
    std::vector<int> heard;
};

COMPONENT(Tnt);

class MatchManagerTest : public GameTest {};

TEST_F(MatchManagerTest, ATapRemovesWhatTouchesInItsColour) {
    for (auto& [before, after] : std::vector<std::pair<Rows, Rows>>{
             {{"ab", "ba"}, {"ab", "ba"}},  // Bubbles across a corner do not touch.
             {{"aab"}, {"..b"}},            // Two are enough.
             {{"aAa"}, {"aAa"}},            // A chained one stays and leads nowhere.
             {{"aaab", "bbab", "aaab"}, {"...b", "bb.b", "...b"}},
             {{"a.a", "a#a"}, {"..a", ".#a"}},
         }) {
        Board board(before);
        EXPECT_EQ(board.Tap(0, 0), before != after) << before[0];
        EXPECT_EQ(board.Text(), after) << before[0];
        DestroyNow(board.root);
    }
}

TEST_F(MatchManagerTest, ThePopsOfEachGroupClimbTheSameScale) {
    Instantiate(Assets::Get<Entity>("sounds/radio/RadioContext"));
    RunFrames(1);
    Board board({"aaaabbbb", "aaaabbbb"});
    std::vector<std::vector<float>> scales;
    for (std::size_t x : {0, 4}) {
        EXPECT_TRUE(board.Tap(x, 0));
        auto& scale = scales.emplace_back();
        std::vector<audio::PlaybackInstance*> before;
        for (int frame = 0; frame < 100; ++frame, RunFrames(1)) {
            auto playing =
                audio::Core::GetNodesForEventName("gp_matchable_destroyed").at(0)->GetBranchPlaybackInstances();
            for (auto* pop : playing)
                if (!std::ranges::count(before, pop))
                    scale.push_back(pop->AudioClipNode()->GetCombinedValue(audio::FloatParameter::Pitch));
            before = playing;
        }
        EXPECT_EQ(scale.size(), 8u);
        EXPECT_EQ(std::ranges::adjacent_find(scale, std::greater_equal()), scale.end());
    }
    EXPECT_EQ(scales[0], scales[1]);
}

TEST_F(MatchManagerTest, TheMatchIsToldWhileItsBubblesAreStillInPlace) {
    Board board({"bcb", "bbb"});
    int told = 0;
    Signals::Connect<contracts::MatchablesMatchedEvent>([&](contracts::MatchablesMatchedEvent& e) {
        ++told;
        EXPECT_EQ(e.MatchIndex, 1);
        EXPECT_EQ(e.Amount, 5);
        // The nearest one comes first.
        for (auto [i, x, y] : {std::tuple(0, 2, 0), {1, 2, 1}, {2, 1, 1}, {3, 0, 1}, {4, 0, 0}})
            EXPECT_EQ(e.Matched.at(i)->SceneObject(), board.Bubble(x, y)->Owner()) << i;
        EXPECT_EQ(board.Text(), (Rows{"bcb", "bbb"}));
    });
    EXPECT_FALSE(board.matcher->TryMatch(board.Bubble(2, 0)));  // The level does not run yet.
    Board::Start(board.level);
    EXPECT_FALSE(board.matcher->TryMatch(board.Bubble(1, 0)));
    EXPECT_TRUE(board.matcher->TryMatch(board.Bubble(2, 0)));
    EXPECT_EQ(told, 1);
    EXPECT_EQ(board.level->LevelGoals()->Progress()->MovesLeft(), 19);
}

TEST_F(MatchManagerTest, WhatLiesBesideAGroupHearsOfItOnce) {
    Board board({"aaa", "a#a", "aaa"});
    int hits = 0;
    Signals::Connect<contracts::DestroyableDamagedEvent>([&] { ++hits; });
    auto link = board.Place(R"({"layer": "Chain", "CircleCollider": {"radius": 0.2}, "Link": {}})", board.At(3, 1));
    std::vector<Ref<Tnt>> tnts;
    for (std::size_t x = 0; x < 3; ++x)
        tnts.push_back(
            board.Place(R"({"layer": "Touchable", "CircleCollider": {"radius": 0.2}, "Tnt": {}})", board.At(x, 3))
                ->Find<Tnt>());
    tnts[2]->trapped = true;
    board.Tap(2, 2);
    EXPECT_EQ(hits, 1);
    EXPECT_EQ(link->Find<Link>()->heard, std::vector{0});
    EXPECT_EQ(tnts[2]->heard, std::vector{0});  // It is reached first and cannot go off.
    EXPECT_EQ(tnts[1]->heard, std::vector{99});
    EXPECT_EQ(tnts[0]->heard, std::vector{0});
}

TEST_F(MatchManagerTest, AHintNamesTheLargestGroup) {
    Board board({"abbA", "accA", "a.cd"});
    EXPECT_EQ(board.matcher->FindAllMatches().size(), 3u);
    EXPECT_EQ(board.matcher->FindAllMatches()[0].size(), 3u);
    board.Tap(0, 0);
    EXPECT_EQ(board.matcher->FindLargestAvailableMatch(), board.Bubble(1, 1));
    board.Tap(1, 1);
    board.Tap(1, 0);
    EXPECT_FALSE(board.matcher->FindLargestAvailableMatch());
}

TEST_F(MatchManagerTest, AShuffleKeepsTheColoursAndPutsEqualOnesTogether) {
    Board board({"abab", "baBa", "abab", "baba"});
    auto largest = [&] { return board.matcher->FindAllMatches().at(0).size(); };
    board.matcher->Shuffle();
    std::string colors;
    for (auto& row : board.Text()) colors += row;
    EXPECT_EQ(std::count(colors.begin(), colors.end(), 'a'), 8);
    EXPECT_EQ(std::count(colors.begin(), colors.end(), 'b'), 7);
    EXPECT_EQ(board.Text()[1][2], 'B');
    EXPECT_GE(largest(), 5u);
}

TEST_F(MatchManagerTest, TheLastBubblesPopOneByOneUntilATap) {
    Board board(Rows(12, std::string(15, 'a')));
    int taps = 0;
    board.matcher->StartRoutine(board.matcher->LevelEndPopMatchablesRoutine(false, [&] { ++taps; }));
    RunFrames(25);
    EXPECT_NEAR(static_cast<double>(board.matcher->GetAllMatchables().size()), 90, 5);  // 180 in a second
    Input::Press(0, {10, 10});
    RunFrames(2);
    EXPECT_EQ(taps, 1);
    EXPECT_TRUE(board.matcher->GetAllMatchables().empty());
}

}  // namespace
}  // namespace game::rules

#include "Support.h"
#include "events/kinds/flockrush/FlockRushEvent.h"

namespace game::events::flockrush {
namespace {

using enum records::BirdType;
using records::DifficultyLabelType;

TEST(ChainMultiplier, EachBirdAddsItsNumberAndTheLastOneRepeats) {
    struct {
        const char* increments;
        int birds;
        double multiplier;
        bool isHighest;
    } const CASES[] = {
        {"1,0.5,0", 0, 0, false}, {"1,0.5,0", 1, 1, false},      {"1,0.5,0", 2, 1.5, true}, {"1,0.5,0", 9, 1.5, true},
        {"1,1", 3, 3, false},     {" 1, 1.5 ,2", 4, 6.5, false}, {"1,2,0", 1, 1, false},
    };

    for (auto& [increments, birds, multiplier, isHighest] : CASES) {
        ChainMultiplier chain(increments);
        EXPECT_TRUE(chain.IsValid()) << increments;
        EXPECT_DOUBLE_EQ(chain.After(birds), multiplier) << increments << " after " << birds;
        EXPECT_EQ(chain.IsHighestAfter(birds), isHighest) << increments << " after " << birds;
    }
}

TEST(ChainMultiplier, ABrokenListCountsEachChainOnce) {
    for (auto increments : {"", "1,,0", "1;0", "1,x", "nan"}) {
        ChainMultiplier chain(increments);
        EXPECT_FALSE(chain.IsValid()) << increments;
        EXPECT_DOUBLE_EQ(chain.After(5), 1) << increments;
    }
}

TEST(FlockRushScore, ChainsAreMultipliedAndSummedAndRoundedUp) {
    FlockRushEvent rush;
    ReadJson(Json::Parse(R"({"birdScores":{"rusk":10,"quillo":20,"gusk":30,"superBomb":100},
                             "levelDifficultyMultiplier":{"normal":1,"hard":2,"extreme":3},
                             "chainMultiplierIncrement":"1,0.25"})"),
             rush);
    rush.Setup(nullptr);

    struct {
        std::vector<FlockRushEvent::Chain> chains;
        DifficultyLabelType difficulty;
        bool superBomb;
        int score;
    } const CASES[] = {
        {{}, DifficultyLabelType::Normal, false, 0},
        {{{None, None}}, DifficultyLabelType::Normal, false, 0},
        {{{Rusk}}, DifficultyLabelType::Normal, false, 10},
        {{{Rusk, None, Quillo}, {Gusk}}, DifficultyLabelType::Normal, false, 68},
        {{{Rusk, None, Quillo}, {Gusk}}, DifficultyLabelType::Hard, false, 135},
        {{{Gusk}}, DifficultyLabelType::VeryHard, true, 300},
    };

    for (auto& [chains, difficulty, superBomb, score] : CASES)
        EXPECT_EQ(rush.ScoreOf(chains, difficulty, superBomb), score);
}

}  // namespace
}  // namespace game::events::flockrush

#include "events/kinds/race/RaceEvent.h"

#include <gtest/gtest.h>

namespace game::events::race {
namespace {

constexpr int64_t START = 1'000'000;

class RaceEventTest : public testing::Test {
protected:
    RaceEventTest() {
        race.SetId("race-1");
        race.end = START + 1'000 * MINUTE;
        race.winsRequired = 3;
        race.opponentCount = 2;
        race.attemptDurationMins = 10;
        race.raceDifficulty = {0, 1};
        for (float score : {2.0f, 2.5f, 9.0f, 4.0f, 6.0f}) race.bots.push_back({.endScore = {score, score}});
        state.joined = true;
    }

    bool Start(int64_t now = START) { return state.StartAttempt(race, now, random, names); }

    void Win(int64_t now) { state.CountLevel(race, /*isWon=*/true, now, random); }

    std::vector<int> Scores(int64_t now) const {
        return {state.GetBotScore(race, 0, now), state.GetBotScore(race, 1, now)};
    }

    RaceEvent race;
    RaceEventState state;
    EventRandom random;
    NameGenerator names;
};

TEST_F(RaceEventTest, OpponentsGainWithTheTimeAndATieGoesToThePlayer) {
    EXPECT_EQ(state.GetBotScore(race, 0, START), -1);
    ASSERT_TRUE(Start());
    EXPECT_EQ(Scores(START - MINUTE), (std::vector{0, 0}));
    EXPECT_EQ(Scores(START + 5 * MINUTE), (std::vector{1, 1}));
    EXPECT_EQ(Scores(START + 99 * MINUTE), (std::vector{2, 3}));
    EXPECT_EQ(state.GetPlayerPosition(race, START + 5 * MINUTE), 3);
    Win(START + 5 * MINUTE);
    EXPECT_EQ(state.GetPlayerPosition(race, START + 5 * MINUTE), 1);
}

TEST_F(RaceEventTest, ThePlayerComesBeforeAnOpponentWhoFinishesAtTheSameTime) {
    ASSERT_TRUE(Start());
    int64_t last = START + 10 * MINUTE;
    state.playerScore = 2;
    Win(last);
    EXPECT_EQ(state.playerEndResult, 1);
    EXPECT_EQ(state.endResults, (std::vector{-1, 2}));
    EXPECT_TRUE(state.CanClaim(race, last));
    state.EndAttempt();
    EXPECT_FALSE(state.CanClaim(race, last));
}

TEST_F(RaceEventTest, AnAttemptThatRanOutOfTimeCanBeClaimedWithoutAPlace) {
    ASSERT_TRUE(Start());
    EXPECT_FALSE(state.CanClaim(race, START + 10 * MINUTE));
    Win(START + 11 * MINUTE);
    EXPECT_EQ(state.playerScore, 0);
    EXPECT_TRUE(state.CanClaim(race, START + 11 * MINUTE));
    EXPECT_EQ(state.playerEndResult, -1);
}

TEST_F(RaceEventTest, ExtraPointsKeepAnOpponentCloseAndLastIntoTheNextAttempt) {
    for (auto& bot : race.bots) {
        bot.increaseChance = 1;
        bot.maxDeltaToPlayer = 1;
    }
    ASSERT_TRUE(Start());
    Win(START);
    Win(START);
    EXPECT_EQ(Scores(START), (std::vector{2, 2}));
    state.EndAttempt();
    ASSERT_TRUE(Start());
    EXPECT_EQ(Scores(START), (std::vector{2, 2}));
    EXPECT_EQ(state.bots[0].endScore.max, 4) << "The second attempt is a hard one.";
}

TEST_F(RaceEventTest, ABrokenRecordStartsNothing) {
    race.opponentCount = 6;
    EXPECT_FALSE(Start());
    race.opponentCount = 2;
    race.raceDifficulty.clear();
    EXPECT_FALSE(Start());
    EXPECT_FALSE(state.attemptRunning);
}

}  // namespace
}  // namespace game::events::race

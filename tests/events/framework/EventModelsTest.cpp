#include "Support.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventRandom.h"
#include "events/framework/EventStates.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/SinglePlayerEvent.h"

namespace game::events {
namespace {

using EventModels = GameTest;

TEST_F(EventModels, ALadderKnowsWhereAScoreStands) {
    auto ladder = FromJson<SinglePlayerEvent>(R"({"rewards":[{"price":10,"claimTime":5},{"price":20},{"price":40}]})");

    struct Case {
        int score, tier, span, unclaimed;
        float progress;
    };

    for (auto c :
         {Case{0, 0, 10, 0, 0}, {15, 1, 10, 0, 0.5f}, {20, 2, 20, 1, 0}, {30, 2, 20, 1, 0.5f}, {99, 3, 0, 2, 1}}) {
        SCOPED_TRACE(c.score);
        ladder.score = c.score;
        EXPECT_EQ(ladder.GetCurrentTier(), c.tier);
        EXPECT_EQ(ladder.GetScoreToNextReward(), c.span);
        EXPECT_EQ(ladder.UnclaimedTiersCount(), c.unclaimed);
        EXPECT_EQ(ladder.HasReachedNewTier(), c.unclaimed > 0);
        EXPECT_FLOAT_EQ(ladder.GetProgressToNextReward(c.score), c.progress);
    }
    EXPECT_TRUE(FromJson<SinglePlayerEvent>(R"({"rewards":[]})").AllEventRewardsClaimed());
    EXPECT_FALSE(SinglePlayerEvent().AllEventRewardsClaimed());
}

TEST_F(EventModels, ALeaderboardSortsByScoreAndThenByName) {
    Leaderboard board{{{.name = "bob", .score = 50, .tag = "B"},
                       {.name = "Alice", .score = 50, .playerTag = "A"},
                       {.name = "zed", .score = 70, .tag = "Z", .playerTag = "B"}}};
    board.Sort();
    for (auto [tag, position] : {std::pair{"Z", 1}, {"A", 2}, {"B", 3}, {"nobody", 0}, {"", -1}})
        EXPECT_EQ(board.GetPlayerPosition(tag), position) << tag;
    EXPECT_EQ(board.GetPlayer("B")->name, "zed");
}

TEST_F(EventModels, StoredEventsComeBackAsTheirOwnClasses) {
    auto ladder = New<SinglePlayerTierEvent>();
    ladder->rewards = {{.claimTime = 77}};
    auto read = EventClass::ReadWithTypeHints(EventClass::WriteWithTypeHints({ladder, New<LevelCollectionEvent>()}));
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[0].As<SinglePlayerTierEvent>()->Rewards()[0].claimTime, 77);
    EXPECT_TRUE(EventClass::Cast(&KeyName<LeaderboardEvent>, read[1]));
    EXPECT_FALSE(EventClass::Cast(&KeyName<LeaderboardEvent>, read[0]));
}

TEST_F(EventModels, AFlagTravelsAsANumberOnly) {
    EXPECT_EQ(ToJson(std::vector<IntBoolean>{true, false}), "[1,0]");
    EXPECT_EQ(ToJson(FromJson<std::vector<IntBoolean>>("[5,0,-3]")), "[1,0,0]");
    EXPECT_THROW(FromJson<std::vector<IntBoolean>>("[true]"), Error);
}

TEST_F(EventModels, ASeedGivesTheKnownSequence) {
    EventRandom random;
    random.SetSeed(1);
    EXPECT_EQ(random.GetNextFloat(), 0.99999988f);
    EXPECT_THROW(random.SetSeed(0), ArgumentError);
    EXPECT_EQ(random.GetNextInt(), 2139084799);
}

}  // namespace
}  // namespace game::events

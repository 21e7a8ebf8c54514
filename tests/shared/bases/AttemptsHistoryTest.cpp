#include "shared/bases/AttemptsHistory.h"

#include "Support.h"

namespace game::bases {
namespace {

TEST(AttemptsHistoryTest, TheNewestAttemptAtALevelAnswers) {
    AttemptsHistory history;
    for (int level : {12, 13, 12}) history.RegisterAttempt({.Level = level, .Attempts = 1});
    history.Last()->Attempts = 4;
    EXPECT_EQ(history.GetAttemptsAmount(12), 4);
    EXPECT_EQ(history.GetAnalyticsAttemptsAmount(12), 1) << "at least the one that runs";
    EXPECT_EQ(history.GetAnalyticsAttemptsAmount(99), 1);
    EXPECT_EQ(history.GetLastCompletedLevelAttemptCount(), 0);
    history.GetAttemptData(13)->Completed = true;
    EXPECT_EQ(history.GetLastCompletedLevelAttemptCount(), 1);
    history.CleanUpAttemptsHistory(2);
    EXPECT_EQ(history.LevelAttempts.front().Level, 13);
    history.CleanUpAttemptsHistory(5);
    EXPECT_EQ(history.LevelAttempts.size(), 2u);
}

TEST(AttemptsHistoryTest, OffersOfExtraMovesAreReportedByScreen) {
    ExtraMovesScreenStatistics offers({});
    for (int screen : {0, 0, 1, 2}) offers.OnExtraMovesShown(screen);
    offers.OnExtraMovesAdsShown(0);
    offers.OnExtraMovesAdsShown(2);
    std::string told;
    for (auto& [name, value] : offers.GetLevelEndAnalytics()) told += name + "=" + value + " ";
    EXPECT_EQ(told,
              "screen_extra_moves_1=0 screen_extra_moves_2=0 screen_extra_moves_3=1 screen_extra_moves_videoad=0 ");
    offers.Reset();
    EXPECT_TRUE(offers.GetLevelEndAnalytics().Empty());
}

}  // namespace
}  // namespace game::bases

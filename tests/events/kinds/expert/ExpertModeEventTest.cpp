#include "events/kinds/expert/ExpertModeEvent.h"

#include <gtest/gtest.h>

namespace game::events::expert {
namespace {

using Rules = ExpertModeRetryRules;

constexpr int64_t TODAY = 20'000 * DAY;

TEST(ExpertModeEventTest, TheCurveOfTheLongestStreakThatIsReachedChangesTheMoves) {
    ExpertModeEvent ev;
    EXPECT_EQ(ev.GetMovesModification(5, 0), 0);
    ev.eventLevelDifficultyModifiers = {
        {0, {{0.1f, 0.2f}}}, {3, {{-0.1f, -0.2f, -0.3f}}}, {3, {{9}}}, {4, std::nullopt}, {6, {{}}}};
    constexpr std::tuple<int, int, float> CASES[] = {{0, 0, 0.1f},  {2, 7, 0.2f}, {3, 1, -0.2f},
                                                     {5, 9, -0.3f}, {3, -1, 0},   {7, 0, 0}};
    for (auto [streak, level, change] : CASES)
        EXPECT_EQ(ev.GetMovesModification(streak, level), change) << streak << ", " << level;
}

struct Loss {
    const char* name;
    int64_t time, end;  // Since the beginning of the day.
    bool isSameDay;
    int64_t retry;
};

TEST(ExpertModeEventTest, ALostRunMayBeRepeatedAfterTheCooldownIfTimeIsLeftForIt) {
    constexpr Loss LOSSES[] = {{"at noon", 12 * HOUR, DAY + 8 * HOUR, true, 13 * HOUR},
                               {"near midnight", DAY - 10 * MINUTE, DAY + 8 * HOUR, true, DAY},
                               {"near the end", 7 * HOUR + 20 * MINUTE, 8 * HOUR, false, DAY}};
    for (auto& loss : LOSSES) {
        ExpertModeEvent ev;
        ev.end = TODAY + loss.end;
        ev.retrySettings = {.allowed = true, .timerSkipCoinPricePerMinute = 12};
        ExpertModeEventState state;
        state.ChallengeFailed = true;
        state.ChallengeFailedTime = TODAY + loss.time;
        EXPECT_EQ(Rules::IsSameDayRetryAvailable(ev, state), loss.isSameDay) << loss.name;
        EXPECT_EQ(Rules::IsRetryPurchasable(ev, state), loss.isSameDay) << loss.name;
        EXPECT_EQ(Rules::GetRetryAvailableTimeMs(ev, state), TODAY + loss.retry) << loss.name;
    }
}

TEST(ExpertModeEventTest, ThePriceOfARetryFallsWithTheTimeThatIsLeft) {
    ExpertModeEvent ev;
    ev.end = TODAY + DAY;
    ev.retrySettings = {.allowed = true, .timerSkipCoinPricePerMinute = 10};
    ExpertModeEventState state;
    state.ChallengeFailed = true;
    state.ChallengeFailedTime = TODAY;
    constexpr std::pair<int64_t, int> PRICES[] = {{HOUR, 600}, {90 * SECOND + 500, 16}, {1, 1}, {-5 * MINUTE, 1}};
    for (auto [left, price] : PRICES) EXPECT_EQ(Rules::GetRetryPrice(ev, state, TODAY + HOUR - left), price) << left;
}

}  // namespace
}  // namespace game::events::expert

#include "driver/LevelRun.h"
#include "journeys/Journey.h"
#include "shared/contracts/ICoreManager.h"

namespace game::driver {
namespace {

constexpr int SHARES = 8;  // Each test plays every eighth level, so that all cores can help.

class EveryLevelTest : public Journey, public testing::WithParamInterface<int> {};

TEST_P(EveryLevelTest, TheBotWinsEachLevelWithItsOwnMoves) {
    constexpr uint64_t MOST_ATTEMPTS = 30;  // A very hard level is won in 15 % of the attempts or more.
    Settings().mixesSound = false;
    Begin();
    for (int level = 1 + GetParam(), last = Service<contracts::ICoreManager>()->TotalLevelCount(); level <= last;
         level += SHARES) {
        SCOPED_TRACE("Level " + std::to_string(level));
        bool isWon = false;
        for (uint64_t seed = 1; seed <= MOST_ATTEMPTS && !isWon; ++seed) {
            Begin({.level = level});
            EXPECT_NO_THROW(isWon = RunLevel(*this, seed).outcome == Outcome::Won);
            if (!isWon && Level() && IsPlaying()) break;  // The level hangs.
        }
        EXPECT_TRUE(isWon);
    }
}

INSTANTIATE_TEST_SUITE_P(Share, EveryLevelTest, testing::Range(0, SHARES));

}  // namespace
}  // namespace game::driver

#include "driver/LevelRun.h"
#include "journeys/Journey.h"
#include "shared/contracts/ICoreManager.h"

namespace game::driver {
namespace {

constexpr int SHARES = 8;  // Each test plays every eighth level, so that all cores can help.

// The sanitizers make a level ten times as slow, and see each element in a fifth of the levels too: others in each
// pack.
bool IsPlayed(int level) {
#if __has_feature(address_sanitizer)
    return (level + level / 10) % 5 == 0;
#else
    return level > 0;
#endif
}

class EveryLevelTest : public Journey, public testing::WithParamInterface<int> {};

TEST_P(EveryLevelTest, TheBotWinsEachLevelWithItsOwnMoves) {
    constexpr uint64_t MOST_ATTEMPTS = 30;  // A very hard level is won in 15 % of the attempts or more.
    Settings().mixesSound = false;
    Begin();
    for (int level = 1 + GetParam(), last = Service<contracts::ILevelLibrary>()->TotalLevelCount(); level <= last;
         level += SHARES) {
        if (!IsPlayed(level)) continue;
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

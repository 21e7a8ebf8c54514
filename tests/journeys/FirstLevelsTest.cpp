#include "journeys/Journey.h"

namespace game {
namespace {

TEST_F(Journey, ANewPlayerWinsTheFirstLevelAndReturnsTheNextDay) {
    Begin();
    WaitForLevel(1);
    WinLevel();
    EnterLevel();
    WaitForLevel(2);

    LetHoursPass(20);
    Restart();
    EnterLevel();
    WaitForLevel(2);
}

TEST_F(Journey, APlayerLosesALevelAndWinsItAtTheSecondAttempt) {
    Begin({.level = 5});
    EnterLevel();
    LoseLevel();
    EXPECT_EQ(MovesLeft(), 0);

    EnterLevel();
    WaitForLevel(5);
    WinLevel();
    EXPECT_EQ(NextLevel(), 6);
}

}  // namespace
}  // namespace game

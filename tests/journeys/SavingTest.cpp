#include "journeys/Journey.h"

namespace game {
namespace {

TEST_F(Journey, AKillRightAfterAWinKeepsTheWin) {
    Begin({.level = 4});
    for (int next : {5, 6}) {
        EnterLevel();
        WinLevel();
        Kill();
        EXPECT_EQ(NextLevel(), next);
    }
}

}  // namespace
}  // namespace game

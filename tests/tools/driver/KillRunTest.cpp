#include "driver/KillRun.h"

#include <gtest/gtest.h>

namespace game::driver {
namespace {

// tools/kill-test makes 200 kills.
TEST(KillRunTest, TheSaveSurvivesAFewKillsOfTheProcess) {
    auto report = RunKills(/*seed=*/1, /*kills=*/4);
    EXPECT_EQ(report.kills, 4);
    EXPECT_EQ(report.problems, std::vector<std::string>());
}

}  // namespace
}  // namespace game::driver

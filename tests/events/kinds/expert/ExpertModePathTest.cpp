#include <gtest/gtest.h>

#include "events/kinds/expert/ExpertModeLevelPath.h"

namespace game::events::expert {
namespace {

using Path = ExpertModePathLayout;
using Drop = ExpertModeChestDrop;

TEST(ExpertModePathTest, TheShapeWithTheNearestNumberOfPlacesIsChosen) {
    EXPECT_EQ(Path::GetBestPathIndex(5, {4, 6, 8}), 1);
    EXPECT_EQ(Path::GetBestPathIndex(3, {4, 6}), 0);
    EXPECT_EQ(Path::GetBestPathIndex(5, {6, 4, 6}), 0);
    EXPECT_EQ(Path::GetBestPathIndex(5, {}), -1);
}

TEST(ExpertModePathTest, TheLastPlacesAreUsedAndTheLongestDistancesDivided) {
    std::vector<Vec2> places = {{0, 0}, {0, 4}, {0, 6}};
    EXPECT_EQ(Path::FitSpots(places, 2), (std::vector<Vec2>{{0, 4}, {0, 6}}));
    EXPECT_EQ(Path::FitSpots(places, 5), (std::vector<Vec2>{{0, 0}, {0, 1}, {0, 2}, {0, 4}, {0, 6}}));
    EXPECT_EQ(Path::FitSpots({{1, 1}}, 5).size(), 1u);
}

TEST(ExpertModePathTest, WithoutPlacesThePathIsAZigzag) {
    EXPECT_EQ(Path::GetNodePosition(0, 1, 900, 200), Vec2(-200, 0));
    EXPECT_EQ(Path::GetNodePosition(1, 4, 900, 200), Vec2(200, -150));
}

TEST(ExpertModePathTest, ANodeShowsWhatHasBecomeOfItsLevel) {
    using enum ExpertModeLevelNodeState;
    constexpr std::tuple<int, bool, ExpertModeLevelNodeState> CASES[] = {
        {0, false, Completed}, {2, false, Active}, {2, true, Failed}, {3, true, Upcoming}};
    for (auto [index, hasFailed, state] : CASES) EXPECT_EQ(Path::GetNodeState(index, 2, hasFailed), state);
    EXPECT_EQ(Path::GetShownProgress(-1, 2), 0);
    EXPECT_EQ(Path::GetShownProgress(4, 2), 2);
}

TEST(ExpertModePathTest, TheChestKeepsItsAreaAndItsTimesAreExactAtBothEnds) {
    for (auto& pose : Drop::CreateDefaultPoses()) EXPECT_NEAR(pose.Scale().x * pose.Scale().y, 1, 0.001f);
    EXPECT_EQ(Drop::EvaluateBezier(0.3f, 0, 0), 0.3f);
    EXPECT_NEAR(Drop::EvaluateBezier(0, 0.7f, 0.2f), 0, 0.001f);
    EXPECT_NEAR(Drop::EvaluateBezier(1, 0.7f, 0.2f), 1, 0.001f);
    EXPECT_LT(Drop::EvaluateBezier(0.5f, 0.7f, 0), 0.5f);
}

}  // namespace
}  // namespace game::events::expert

#include "events/ui/ScrollableBarControl.h"

#include <gtest/gtest.h>

namespace game::events {
namespace {

struct SpacedBar : ScrollableBarControl {
    SpacedBar() { m_spacing = 20; }
};

TEST(ScrollableBarControlTest, ACellsPositionIsItsShareOfTheLengthThatCanScroll) {
    struct Case {
        int index;
        float viewport, position;
    };

    // Five cells of 200 and their gaps are 1,080 long.
    auto bar = New<SpacedBar>();
    for (auto c : {Case{0, 400, 0}, {2, 400, 420.0f / 680}, {4, 400, 1}, {0, 2000, 1}, {2, 1080, 0}})
        EXPECT_FLOAT_EQ(bar->CalculateNormalizedPosition(c.index, 200, c.viewport, 1000, 0, 0), c.position) << c.index;
}

}  // namespace
}  // namespace game::events

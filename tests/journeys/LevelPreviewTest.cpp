// Small things of the HUD around the start of a level.
#include "core/level/root/TevikLevel.h"
#include "engine/scene/Frame.h"
#include "journeys/Journey.h"
#include "shared/services/PerformanceLiveMonitor.h"

namespace game {
namespace {

TEST_F(Journey, ThePlayerSkipsThePreviewOfATallLevel) {
    Begin({.level = 8});
    WaitUntil("the skip button", [&] { return Shows("Skip") && CanTap("SkipPreview"); });
    ASSERT_FALSE(Level()->IsLevelRunning());
    TapOver("SkipPreview");
    Wait(0.1);
    EXPECT_TRUE(Level()->IsLevelRunning());
    EXPECT_FALSE(Shows("Skip"));
}

TEST_F(Journey, ASlowFrameShowsTheFrameRateForFiveSecondsWhileTrackingIsOn) {
    Begin({.level = 5});
    EnterLevel();
    Frame::Run(0.24);
    EXPECT_FALSE(Shows("FPS"));

    Service<services::PerformanceLiveMonitor>()->EnableLowFramesTracking(true);
    for (int i = 0; i < 2; ++i) {
        Frame::Run(0.24);
        Wait(3);
        EXPECT_TRUE(Shows("FPS: 4"));
    }
    Wait(2.1);
    EXPECT_FALSE(Shows("FPS"));
}

}  // namespace
}  // namespace game

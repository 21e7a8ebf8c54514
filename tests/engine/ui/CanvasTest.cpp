/*
 * Checks how a canvas fits its design size of 1080 by 1920 to the screen and converts between
 * design pixels and screen pixels. Each test sets a screen size and runs a frame before it reads
 * the rectangles.
 */
#include "UiFixture.h"

namespace game {
namespace {

class CanvasTest : public UiTest {};

TEST_F(CanvasTest, ShowsMoreOnOtherScreensNeverLess) {
    struct Case {
        Vec2 screen, size;
    };

    // The smaller of the two ratios sets the scale, so the other side gains room. For 1536 by 2048
    // they are 1.42 and 1.07. The height stays 1920 and the width becomes 1440.
    for (auto& c : {Case{{540, 960}, {1080, 1920}}, {{1080, 2400}, {1080, 2400}}, {{1536, 2048}, {1440, 1920}}}) {
        Screen::SetSize(c.screen);
        RunFrames(1);
        EXPECT_NEAR(Distance(canvas->OwnerPtr()->Rect().Size(), c.size), 0, 1e-3);
        Area seen = canvas->OwnerPtr()->Rect().World(), view = camera->View();
        EXPECT_NEAR(seen.min.x, view.min.x, 1e-4);
        EXPECT_NEAR(seen.max.y, view.max.y, 1e-4);
    }
}

TEST_F(CanvasTest, FollowsItsCameraAndMapsPixels) {
    Screen::SetSize({540, 960});
    camera->Owner()->SetPosition({7, -3});
    camera->SetHalfHeight(1.5f);
    RunFrames(1);
    auto box = Box("Box", {100, 200}, {10, 10});
    Vec2 pixel = camera->ToScreen(box->Position());
    // At half scale, 100 and 200 design pixels are 50 and 100 screen pixels from the middle.
    // Neither the camera's place nor its zoom may change that.
    EXPECT_NEAR(pixel.x, 270 + 50, 1e-3);
    EXPECT_NEAR(pixel.y, 480 + 100, 1e-3);
    EXPECT_NEAR(canvas->FromScreen(pixel).y, 200, 1e-2);
    EXPECT_NEAR(canvas->ToScreen({100, 200}).x, pixel.x, 1e-3);
    EXPECT_EQ(canvas->ScaleFactor(), 0.5f);
}

TEST_F(CanvasTest, AnInnerCanvasKeepsItsPlaceWhileTheOuterOneIsSwitchedOff) {
    auto box = Box("Inner", {100, 200}, {10, 10});
    box->Add<Canvas>();
    canvas->SetEnabled(false);
    RunFrames(1);
    EXPECT_EQ(box->Rect().Size(), Vec2(10, 10));
}

TEST_F(CanvasTest, TheSafeAreaLeavesOutTheNotch) {
    auto safe = Box("Safe", {}, {});
    safe->Add<SafeArea>();
    Screen::SetSize({540, 1200}, Area({0, 30}, {540, 1140}));
    RunFrames(1);
    // The safe part is 1110 pixels high, or 2220 at scale 0.5. Its middle is at 585 instead of
    // 600, hence -30.
    EXPECT_NEAR(safe->Rect().Size().y, 2220, 1e-3);
    EXPECT_NEAR(safe->Rect().AnchoredPosition().y, -30, 1e-3);
}

}  // namespace
}  // namespace game

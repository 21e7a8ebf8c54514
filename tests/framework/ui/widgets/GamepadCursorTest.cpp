#include "engine/input/Gamepad.h"
#include "engine/ui/Button.h"
#include "engine/ui/VirtualMouse.h"
#include "framework/ui/WidgetFixture.h"
#include "framework/ui/widgets/GamepadCursor.h"

namespace game::ui {

namespace {

class GamepadCursorTest : public WidgetTest {
protected:
    void SetUp() override {
        WidgetTest::SetUp();
        root = Instantiate(Assets::Get<Entity>("ui/GamepadCursor"));
        Box("Button", {0, 400}, {200, 200})->Add<Button>()->OnClick().Add([this] { ++clicks; });
        Gamepad::SetCount(1);
    }

    void TearDown() override {
        Gamepad::SetCount(0);
        WidgetTest::TearDown();
    }

    // Returns how many pixels the cursor has moved.
    float Hold(Gamepad::State controls, double seconds) {
        Vec2 start = root->Find<VirtualMouse>()->Position();
        Gamepad::Controls() = controls;
        RunSeconds(seconds);
        Gamepad::Controls() = {};
        RunFrames(2);
        return Distance(start, root->Find<VirtualMouse>()->Position());
    }

    void Click() { Hold({{}, {}, /*button=*/true}, 0.06); }

    bool IsVisible() { return Part<Image>("Cursor")->IsEnabled(); }

    int clicks = 0;
};

TEST_F(GamepadCursorTest, TheStickShowsAndMovesTheCursorAndATouchHidesIt) {
    RunFrames(2);
    EXPECT_FALSE(IsVisible());
    EXPECT_NEAR(Hold({{0, 1}, {}}, 0.2), 384, 1);
    Click();
    EXPECT_TRUE(IsVisible());
    EXPECT_EQ(clicks, 1);
    Tap({});
    EXPECT_FALSE(IsVisible());
    Click();
    EXPECT_EQ(clicks, 1);
}

TEST_F(GamepadCursorTest, TheDpadStartsSlowlyEachTime) {
    RunFrames(2);
    float tap = Hold({{}, {1, 0}}, 0.1);
    EXPECT_LT(tap, 60);
    EXPECT_GT(Hold({{}, {0, -1}}, 0.4), 8 * tap);
    EXPECT_NEAR(Hold({{}, {-1, 0}}, 0.1), tap, 0.1);
}

TEST_F(GamepadCursorTest, ABlockerOrAMissingGamepadStopsTheCursor) {
    Hold({{0, 1}, {}}, 0.2);
    auto blocker = Entity::Make("Blocker")->Add<GamepadCursorBlocker>();
    EXPECT_EQ(Hold({{1, 0}, {}}, 0.2), 0);
    Click();
    EXPECT_EQ(clicks, 0);
    EXPECT_FALSE(IsVisible());
    blocker->SetEnabled(false);
    RunFrames(1);
    EXPECT_TRUE(IsVisible());
    Gamepad::SetCount(0);
    RunFrames(1);
    EXPECT_FALSE(IsVisible());
}

}  // namespace
}  // namespace game::ui

// A gamepad that is plugged into the running game can press its buttons.
#include "core/level/root/TevikLevel.h"
#include "engine/input/Gamepad.h"
#include "engine/ui/VirtualMouse.h"
#include "journeys/Journey.h"

namespace game {
namespace {

class GamepadJourney : public Journey {
protected:
    void TearDown() override {
        Gamepad::SetCount(0);
        Journey::TearDown();
    }

    void Hold(Gamepad::State controls) {
        Gamepad::Controls() = controls;
        Wait(0.1);
        Gamepad::Controls() = {};
        Wait(0.1);
    }
};

TEST_F(GamepadJourney, TheCursorComesWithTheGamepadSurvivesASceneChangeAndPausesALevel) {
    Begin({.level = 5});
    EXPECT_TRUE(Scenes::FindAll<VirtualMouse>().empty());
    Gamepad::SetCount(1);
    EnterLevel();
    PassTutorials();
    Wait(1);

    auto cursors = Scenes::FindAll<VirtualMouse>();
    ASSERT_EQ(cursors.size(), 1u);
    Hold({{0, 1}, {}});
    cursors.front()->SetPosition(View::OnScreen(*Level()->CoreHUD()->FindDeep("Pause")).Center());
    Hold({{}, {}, /*button=*/true});
    WaitForPopup("PausePopup");
}

}  // namespace
}  // namespace game

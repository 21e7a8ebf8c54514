// The charged birds: each event introduces itself once, and its charge goes on in the next level.
#include "events/hub/EventManager.h"
#include "events/kinds/charged/ChargedBoosterEvent.h"
#include "journeys/Journey.h"

namespace game {
namespace {

using events::charged::ChargedBoosterEventManager;

class ChargedBirds : public Journey {
protected:
    void BeginEvent() {
        Command({"event", "charged", "48"});
        Restart();
        GoHome();
    }

    int Charge() {
        auto manager = Service<ChargedBoosterEventManager>();
        return manager->GetCharge(manager->GetParticipatingEvent());
    }

    void ExpectIntroduction() {
        Tap("LevelButton/Play");
        WaitForText("When it's full, tap it!");
        Tap("InfoPopup/Continue");
        GoHome();
    }
};

TEST_F(ChargedBirds, TheChargeGoesOnInTheNextLevelAndTheNextEventBeginsAnew) {
    Settings().events = "charged";
    Settings().mixesSound = false;
    Begin({.level = 17, .atHome = true});
    BeginEvent();
    ExpectIntroduction();
    EnterLevel();
    MakeMove(driver::Bot::Aim::Lose);
    Wait(2);
    EXPECT_GT(Charge(), 0);
    WinLevel();
    GoHome();
    int charge = Charge();
    Restart();
    GoHome();
    EXPECT_EQ(Charge(), charge);
    Audit();

    BeginEvent();
    EXPECT_EQ(Charge(), 0);
    ExpectIntroduction();
}

}  // namespace
}  // namespace game

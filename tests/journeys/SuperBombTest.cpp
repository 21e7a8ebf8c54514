// The super bomb, from the first charge to its loss.
#include "Kinds.h"
#include "journeys/Journey.h"
#include "shared/contracts/ICoreManager.h"

namespace game {
namespace {

class SuperBomb : public Journey {
protected:
    void BeginBomb() {
        Settings().events = "superbomb";
        Settings().mixesSound = false;
        Begin({.level = 17, .atHome = true});
        Command({"schedule", "superbomb", R"({"record": {"fullBombScore": 2}})"});
        Command({"event", "superbomb", "48"});
        Restart();
        GoHome();
    }

    void LoseBomb() {
        LoseLevel();
        Tap("OutOfMovesPopup/Close");
        WaitForText("Give up now, and the full bomb is gone!");
        Tap("OutOfMovesPopup/Close");
        GoHome();
    }

    void ExpectPopup(const std::string& text) {
        Tap("SuperBomb_EventBadge/Badge");
        WaitForText(text);
        GoHome();
    }

    bool IsLevelWithBomb() { return Service<contracts::ICoreManager>()->IsSuperBombActive(); }
};

// Then the bomb's bird is the emblem of the win streak, and it lights up like the usual one.
TEST_F(SuperBomb, AWinStreakGrowsWhileTheBombIsFull) {
    BeginBomb();
    NeedKinds("streak");
    Command({"events", "superbomb,streak"});
    Command({"schedule", "streak", R"({"editions": [{}]})"});
    Command({"schedule", "superbomb", R"({"record": {"fullBombScore": 1}})"});
    Restart();
    for (int wins = 0; wins < 2; ++wins) {
        Win();
        GoHome();
    }
}

TEST_F(SuperBomb, ItsPopupInvitesNobodyAfterTheEnd) {
    BeginBomb();
    Tap("SuperBomb_EventBadge/Badge");
    WaitForPopup("SuperBombEventPopup");
    LetHoursPass(48);
    WaitUntil("the popup is gone", [this] { return !IsOpen("SuperBombEventPopup"); });
}

TEST_F(SuperBomb, WonLevelsFillItTheNextOneHasItAndALossTakesIt) {
    BeginBomb();
    Win();
    GoHome();
    ExpectPopup("One more win, and the bomb is full!");
    Win();
    Meet("ActivatedPopup");
    Restart();
    GoHome();
    ExpectPopup("It's charged! Each Gusk now brings a second, bigger one.");
    EnterLevel();
    EXPECT_TRUE(IsLevelWithBomb());
    LoseBomb();
    ExpectPopup("Win levels to charge the bomb! Still to go: 2");
    EnterLevel();
    EXPECT_FALSE(IsLevelWithBomb());
    Audit();
}

TEST_F(SuperBomb, ALossKeepsTheChargeOfABombThatIsNotFullAndWarnsOfNone) {
    BeginBomb();
    Win();
    EnterLevel();
    LoseLevel();
    Tap("OutOfMovesPopup/Close");
    Wait(1);
    EXPECT_FALSE(IsOpen("OutOfMovesPopup"));
    GoHome();
    ExpectPopup("One more win, and the bomb is full!");
}

}  // namespace
}  // namespace game

// The team chest for a player whose team is made up.
#include "journeys/Journey.h"

namespace game {
namespace {

class TeamChest : public Journey {
protected:
    void JoinTeam(const std::string& button) {
        Tap("Navigation/TeamTab");
        Tap("FindTeam");
        Wait(1);
        Tap(button);
        Wait(2);
    }
};

TEST_F(TeamChest, ItsPrizeIsPaidAlsoAfterAChangeOfTeam) {
    Settings().events = "teamchest";
    Settings().mixesSound = false;
    Begin({.level = 30, .atHome = true});
    Command({"schedule", "teamchest",
             R"({"record":{"rewards":[{"score":1,"rewards":[{"type":"PowerUp","id":"Shuffle","amount":7}]}]}})"});
    GoHome();
    JoinTeam("TeamBlock/Join");
    Restart();
    Meet("TeamEventStartPopup");
    EnterLevel();
    WinLevel();
    GoHome();
    Command({"event", "teamchest", "0"});
    Tap("Navigation/TeamTab");
    Tap("Summary/TeamInfo");
    Tap("MemberArea/Leave");
    Tap("ConfirmationPopup/Yes");
    Wait(3);
    LetHoursPass(2);  // Until the next team may be joined.
    GoHome();
    JoinTeam("TeamBlock/Join[1]");
    int shuffles = ItemCount("Shuffle");
    Restart();
    Meet("EventLeaderboardPopup");
    GoHome();
    EXPECT_EQ(ItemCount("Shuffle"), shuffles + 7);
    Audit();
}

}  // namespace
}  // namespace game

// The tower of fortune: a run with its doors, the pig, and the prizes, also when answers are lost or the game is ended.
#include "journeys/Journey.h"

namespace game {
namespace {

using driver::Fault;
using driver::FaultScope;

// Three floors. The second one holds only the pig and a hammer, and the pig comes first.
constexpr const char* TOWER = R"({"record": {"ticketCost": 1, "stages": [
    {"revealCandidates": [{"type": "Currency", "id": "HardCoin", "amount": 5}]},
    {"itemWeights": [1, 0], "revealCandidates": [{"type": "EventItem", "id": "Pig", "amount": 1},
                                                 {"type": "PowerUp", "id": "Hammer", "amount": 1}]},
    {"revealCandidates": [{"type": "Currency", "id": "HardCoin", "amount": 40}]}]}})";

class Tower : public Journey {
protected:
    void BeginTower(const std::string& schedule = TOWER) {
        Settings().events = "tower";
        Settings().mixesSound = false;
        Begin({.level = 32, .atHome = true});
        Command({"schedule", "tower", schedule});
        Command({"event", "tower", "48"});
        Restart();
        GoHome();
    }

    Json OnServer() { return StateOnServer()["towerEvents"][0]; }

    void StartRun() {
        WinAndGoHome();
        Tap("TowerOfFortune_EventBadge/Badge");
        WaitForPopup("IntroPopup");
        Wait(1);
        Tap("IntroPopup/Start");
        WaitForPopup("RunPopup");
        Wait(2);
        if (CanTap("TowerInfogram/Continue")) Tap("TowerInfogram/Continue");
        Wait(2);
    }

    void OpenDoor(const std::string& door = "Door1") { Tap("Doors/" + door + "/Offset"); }

    void WinFloor(const std::string& door = "Door1") {
        OpenDoor(door);
        Wait(8);
    }

    void TakePrizes() {
        Tap("RunPopup/CashOut");
        WaitForPopup("QuitPopup");
        Wait(1);
        Tap("QuitPopup/Leave");
    }
};

TEST_F(Tower, ARunToTheTopPaysAllPrizesOnce) {
    BeginTower();
    StartRun();
    EXPECT_EQ(ItemCount("TowerTicket"), 0);
    int coins = ItemCount("HardCoin"), hammers = ItemCount("Hammer");
    WinFloor();
    OpenDoor();
    WaitForPopup("FailPopup");
    Wait(1);
    Tap("FailPopup/Continue");
    Wait(4);
    WinFloor("Door2");
    WinFloor();
    Meet("DirectRewardsPopup");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins - 15 + 5 + 40);
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    Audit();
    EXPECT_FALSE(OnServer()["runActive"].AsBool());
}

TEST_F(Tower, ALostAnswerToADoorLeadsOneFloorUpWithOnePrize) {
    BeginTower();
    StartRun();
    Network().SetFault(Fault::Unanswered, FaultScope::Batches);
    OpenDoor();
    WaitForPopup("MessagePopup");
    Network().SetFault(Fault::None);
    Wait(1);
    Tap("MessagePopup/Confirm");
    Wait(3);
    Sync();
    EXPECT_EQ(OnServer()["stage"].AsInt(), 1);
    EXPECT_EQ(OnServer()["accumulatedRewards"].Size(), 1u);
    int coins = ItemCount("HardCoin");
    Meet("RunPopup");
    Wait(2);
    TakePrizes();
    Meet("DirectRewardsPopup");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 5);
    Audit();
}

TEST_F(Tower, AfterAKillThePigStillWaitsAndGoingOnCostsCoinsOnce) {
    BeginTower();
    StartRun();
    WinFloor();
    OpenDoor();
    WaitForPopup("FailPopup");
    int coins = ItemCount("HardCoin");
    Kill();
    Meet("FailPopup");
    Wait(1);
    Tap("FailPopup/Continue");
    Wait(4);
    EXPECT_EQ(ItemCount("HardCoin"), coins - 15);
    WinFloor("Door2");
    EXPECT_EQ(OnServer()["stage"].AsInt(), 2);
    Audit();
}

TEST_F(Tower, ADoorThatIsTappedWhileThePigReturnsBringsNoSecondPig) {
    BeginTower();
    StartRun();
    WinFloor();
    OpenDoor();
    WaitForPopup("FailPopup");
    Kill();
    Meet("RunPopup");
    Network().SetFault(Fault::Unanswered, FaultScope::Batches);
    if (CanTap("Doors/Door2/Offset")) OpenDoor("Door2");
    WaitForPopup("FailPopup");
    Wait(5);
    EXPECT_FALSE(IsOpen("MessagePopup"));
}

TEST_F(Tower, PrizesThatWereNotClaimedWaitForThoseOfTheNextRun) {
    BeginTower();
    StartRun();
    WinFloor();
    int coins = ItemCount("HardCoin");
    TakePrizes();
    WaitForPopup("DirectRewardsPopup");
    Sync();
    Kill();
    Meet("UnclaimedRewardsPopup");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 5);
    Audit();
}

TEST_F(Tower, ARunMayBeFinishedAfterTheEventHasEnded) {
    BeginTower();
    StartRun();
    WinFloor();
    LetHoursPass(60);
    Restart();
    Meet("RunPopup");
    Wait(2);
    int coins = ItemCount("HardCoin");
    TakePrizes();
    Meet("DirectRewardsPopup");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 5);
    Audit();
    Restart();
    GoHome();
    EXPECT_FALSE(CanTap("TowerOfFortune_EventBadge/Badge"));
}

}  // namespace
}  // namespace game

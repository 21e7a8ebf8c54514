// Journeys of the milestone event.
#include "events/kinds/milestone/MilestoneEvent.h"

#include "events/hub/EventManager.h"
#include "journeys/TwoDevices.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::events::milestone {
namespace {

class MilestoneEventJourney : public Journey {
protected:
    void SetUp() override {
        Settings().events = "milestone";
        Begin({.level = 18, .atHome = true});
        GoHome();
    }

    Ref<MilestoneEvent> Current() { return Service<EventManager>()->GetFirstEventOfType<MilestoneEvent>(); }

    Ref<MilestoneEventState> State() { return Current()->GetMilestoneEventState(); }

    // Replaces the chain by 10 coins, a chest with 20 coins and a hammer, and 40 coins.
    void SetTargets(int first, int second, int third) {
        auto coins = [](int amount) {
            return R"({ "type": "Currency", "id": "HardCoin", "amount": )" + std::to_string(amount) + " }";
        };
        auto milestone = [](int target, const std::string& items) {
            return R"({ "targetScore": )" + std::to_string(target) + R"(, "reward": [ )" + items + " ] }";
        };
        auto chest = coins(20) + R"(, { "type": "PowerUp", "id": "Hammer", "amount": 1 })";
        Command({"schedule", "milestone",
                 R"({ "record": { "milestones": [ )" + milestone(first, coins(10)) + "," + milestone(second, chest) +
                     "," + milestone(third, coins(40)) + " ] } }"});
        Refresh();
    }

    void Refresh() {
        Service<EventManager>()->RefreshData({});
        Wait(1);
    }

    void RestartAndSettle() {
        Restart();
        GoHome();
        Sync();
        GoHome();
    }
};

using MilestonesOnTwoDevices = OnTwoDevices<MilestoneEventJourney>;

TEST_F(MilestonesOnTwoDevices, APrizeThatWasShownOfflineIsKeptThoughThePhoneHasPlayedSince) {
    SetTargets(30, 100'000, 100'000);
    Sync();
    TakeUp("tablet");
    TakeUp("phone");
    TakeUp("tablet");
    SetOnline(false);
    WinAndGoHome(2);
    int coins = ItemCount("HardCoin"), score = State()->TotalScore;
    EXPECT_GT(State()->LastShownMilestone, 0);

    TakeUp("phone");
    SetOnline(true);
    for (int loss = 0; loss < 2; ++loss) {
        EnterLevel();
        LoseLevel();
        GoHome();
    }
    WinAndGoHome();
    Sync();
    EXPECT_LT(State()->TotalScore, score);

    TakeUp("tablet");
    Sync();
    GoHome();
    EXPECT_GE(ItemCount("HardCoin"), coins);
    EXPECT_GE(State()->TotalScore, score);
    TakeUp("phone");
    Sync();
    GoHome();
    EXPECT_GE(ItemCount("HardCoin"), coins);
    EXPECT_GE(State()->TotalScore, score);
}

TEST_F(MilestoneEventJourney, AWinPassesTwoMilestonesAndEachIsPaidOnce) {
    SetTargets(4, 6, 100'000);
    EnterLevel();
    MakeMove();
    WaitUntil("the points of a match", [] { return !View::Named("MatchEffect").empty(); });
    WinLevel();
    Sync();
    int hammers = ItemCount("Hammer");

    Meet("ChestReceivedPopup");
    EXPECT_EQ(State()->ChestsOpened, 1);
    GoHome();
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    EXPECT_EQ(State()->LastShownMilestone, 2);
    EXPECT_EQ(State()->LastShownScore, State()->TotalScore - 10);

    int coins = ItemCount("HardCoin");
    RestartAndSettle();
    EXPECT_EQ(ItemCount("HardCoin"), coins);
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    Audit();
}

TEST_F(MilestoneEventJourney, AWinRightAfterAPopupPaysAtOnce) {
    SetTargets(4, 6, 40);
    WinAndGoHome();
    ASSERT_EQ(State()->ChestsOpened, 1) << "The chest is a popup.";
    Current()->AddScore(40);
    WinAndGoHome();
    EXPECT_FALSE(Current()) << "The last prize ends the event.";
}

TEST_F(MilestoneEventJourney, AShowingThatIsCutShortPaysAtTheNextVisitAndTheLastMilestoneEndsTheEvent) {
    SetTargets(10, 20, 30);
    int coins = ItemCount("HardCoin");
    Current()->AddScore(65);
    Restart();
    WaitUntil("the first milestone", [&] { return ItemCount("HardCoin") == coins + 10; });
    RestartAndSettle();
    RestartAndSettle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 70);
    EXPECT_FALSE(CanTap("Milestone_EventBadge/Badge"));
}

TEST_F(MilestoneEventJourney, MilestonesThatWereReachedButNeverShownArePaidAtTheEnd) {
    SetTargets(10, 20, 30);
    int coins = ItemCount("HardCoin");
    Current()->AddScore(35);
    Sync();
    Command({"event", "milestone", "0"});
    RestartAndSettle();
    RestartAndSettle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 30);
    EXPECT_FALSE(CanTap("Milestone_EventBadge/Badge"));
}

TEST_F(MilestoneEventJourney, AnEventThatEndsWhileItsBarFillsPaysEachPrizeOnce) {
    SetTargets(10, 20, 30);
    int coins = ItemCount("HardCoin");
    Current()->AddScore(35);
    Restart();
    WaitUntil("the first milestone", [&] { return ItemCount("HardCoin") == coins + 10; });
    Command({"event", "milestone", "0"});
    // The game learns of the end, but keeps the event until the next answer, which is late.
    Service<server::ClientOperationManager>()->Flush([this](bool) { Network().SetFault(driver::Fault::Slow); });
    Wait(6);
    EXPECT_FALSE(IsOpen("ChestReceivedPopup"));
    Network().SetFault(driver::Fault::None);
    RestartAndSettle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 30);
    Audit();
}

TEST_F(MilestoneEventJourney, AMilestoneThatIsShownAfterAnUnheardEndIsNotOfferedAgain) {
    SetTargets(10, 20, 30);
    int coins = ItemCount("HardCoin");
    Current()->AddScore(15);
    Sync();
    Command({"event", "milestone", "0"});
    StateOnServer();  // The server concludes the event, but the game does not hear of it.
    Network().SetFault(driver::Fault::Gone);
    Restart();
    WaitUntil("the first milestone", [&] { return ItemCount("HardCoin") == coins + 10; }, /*seconds=*/60);
    Network().SetFault(driver::Fault::None);
    Sync();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 10);
    RestartAndSettle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 10);
    Audit();
}

TEST_F(MilestoneEventJourney, AMilestoneThatWasShownOfflineIsKeptAlthoughTheNextEventHasBegun) {
    SetTargets(10, 20, 30);
    int coins = ItemCount("HardCoin");
    Sync();
    Network().SetFault(driver::Fault::Gone, driver::FaultScope::Batches);
    Current()->AddScore(15);
    Restart();
    WaitUntil("the first milestone", [&] { return ItemCount("HardCoin") == coins + 10; }, /*seconds=*/60);
    Command({"event", "milestone", "24"});
    StateOnServer();  // The server moves on before it hears of the score.
    Audit();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 10);
}

TEST_F(MilestoneEventJourney, AMilestoneIsPaidAlthoughTheServerHasDroppedItsEventUnheard) {
    Network().SetFault(driver::Fault::Unanswered, driver::FaultScope::Batches);
    Command({"event", "milestone", "0.01"});
    Restart();
    WinAndGoHome();
    Audit();
}

TEST_F(MilestoneEventJourney, AMilestoneIsPaidAlthoughTwoLaterEventsHaveBegunUnheard) {
    Command({"event", "milestone", "0"});
    Sync();
    Network().SetFault(driver::Fault::Unanswered, driver::FaultScope::Batches);
    Command({"event", "milestone", "0.01"});
    Restart();
    GoHome();
    Network().SetFault(driver::Fault::Gone, driver::FaultScope::Batches);
    LetHoursPass(121);
    WinAndGoHome();
    Audit();
}

TEST_F(MilestoneEventJourney, AClockThatIsSetBackShowsNoPrizeAgain) {
    EnterLevel();
    WinLevel();
    Command({"event", "milestone", "0"});
    Sync();
    Network().SetFault(driver::Fault::NoInventory);
    GoHome();
    JumpClock(-3);
    Restart();
    GoHome();
    Audit();
}

TEST_F(MilestoneEventJourney, AChestWaitsForTheNextVisitWhileThePlayerStartsALevel) {
    SetTargets(10, 20, 100'000);
    int coins = ItemCount("HardCoin");
    Current()->AddScore(35);
    Restart();
    WaitUntil("the first milestone", [&] { return ItemCount("HardCoin") == coins + 10; });
    Tap("LevelButton/Play");
    Wait(30);
    EXPECT_FALSE(IsOpen("ChestReceivedPopup"));
    EnterLevel();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 10);

    Restart();
    Meet("ChestReceivedPopup");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 30);
    Audit();
}

TEST_F(MilestoneEventJourney, TheLastChestIsPaidAlthoughTheGameIsKilledWhileItIsShown) {
    Command({"schedule", "milestone", R"({ "record": { "milestones": [ { "targetScore": 10, "reward": [
        { "type": "Currency", "id": "HardCoin", "amount": 80 }, { "type": "PowerUp", "id": "Hammer", "amount": 1 } ] } ] } })"});
    Refresh();
    int coins = ItemCount("HardCoin");
    Current()->AddScore(10);
    Restart();
    Meet("ChestReceivedPopup");
    Sync();
    Kill();
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 80);
    Audit();
    GoHome();
    EXPECT_FALSE(CanTap("Milestone_EventBadge/Badge"));
}

TEST_F(MilestoneEventJourney, TheServerPaysNoMilestoneThatWasNotReachedOrWasPaidBefore) {
    SetTargets(10, 20, 30);
    Current()->AddScore(29);
    int coins = ItemCount("HardCoin");
    for (int index : {0, 0, 1}) {
        Service<server::ClientOperationManager>()->ApplyOperation(New<MilestoneClaimOperation>(Current()->Id(), index));
        Service<contracts::IRewardManager>()->ClaimReward(Current()->Id() + "_" + std::to_string(index),
                                                          /*flagEventClaimed=*/false);
        Sync();
    }
    EXPECT_EQ(ItemCount("HardCoin"), coins + 10);
}

TEST_F(MilestoneEventJourney, LeftoverPointsCarryOverAndTheLastBarStaysFull) {
    SetTargets(100, 200, 300);
    Current()->AddScore(350);
    EXPECT_FALSE(Current()->CheckForMilestonesCompleted());
    EXPECT_EQ(std::pair(State()->CurrentMilestone, State()->CurrentScore), std::pair(2, 50));
    EXPECT_EQ(Current()->GetTiersToAnimate(), (std::vector<float>{100, 200, 300}));
    EXPECT_EQ(Current()->GetProgressAnalyticsParameters(0)["maximum_score_required"], "250");

    Current()->AddScore(300);
    EXPECT_TRUE(Current()->CheckForMilestonesCompleted());
    Current()->AddScore(50);
    EXPECT_EQ(std::pair(State()->CurrentMilestone, State()->CurrentScore), std::pair(2, 300));
    EXPECT_EQ(Current()->GetEndAnalyticsParameters(nullptr)["event_complete_status"], "1");
}

using NewMilestones = Journey;

TEST_F(NewMilestones, TheFirstVisitOffersOnlyTheWayToALevel) {
    Settings().events = "milestone";
    Begin({.level = 18, .atHome = true});
    Meet("MilestoneInfogram");
    Tap("Panel/Continue");
    WaitUntil("the explanation closes", [&] { return CanTap("MilestonePopup/Play"); });
    EXPECT_FALSE(CanTap("MilestonePopup/Close"));
    Tap("MilestonePopup/Play");
    Meet("PlayLevelPopup");
    GoHome();
    Tap("Milestone_EventBadge/Badge");
    Tap("MilestonePopup/Close");
}

TEST_F(MilestoneEventJourney, ThePopupListsThePrizesAndALossWarnsButKeepsTheProgress) {
    Current()->AddScore(40);
    Tap("Milestone_EventBadge/Badge");
    WaitForText("Grand prize");
    Tap("MilestonePopup/Switch");
    Wait(5);
    Tap("Node/Chest");
    WaitUntil("the preview", [] { return !View::Named("RewardPreviewToolTip").empty(); });
    TapOver("MilestonePopup/Ribbon");
    Tap("MilestonePopup/Play");

    EnterLevel();
    LoseLevel();
    Tap("OutOfMovesPopup/Close");
    WaitForText("won't count for the rainbow");
    Wait(2);
    GoHome();
    EXPECT_EQ(State()->TotalScore, 40);
}

}  // namespace
}  // namespace game::events::milestone

// Runs of the expert mode in the real game, with plain popups in place of its own.
#include "events/MadeUpEvents.h"
#include "events/kinds/expert/ExpertModeDataProvider.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "events/kinds/expert/ExpertModeLevelSource.h"
#include "events/kinds/expert/ExpertModePopupControllers.h"
#include "journeys/Journey.h"
#include "shared/bases/LifeManagerBase.h"

namespace game {
namespace {

using namespace events::expert;

class ExpertRun : public Journey {
protected:
    void BeginRun() {
        Settings().events = "expert,expertnext";
        Settings().mixesSound = false;
        Begin({.level = 45, .items = {{"HardCoin", 500}}, .atHome = true});
        Command({"schedule", "expert", R"({"periodHours":48,"lengthHours":24,"offsetHours":8,
            "record":{"eventType":"ExpertMode","configuration":"ExpertMode","requiredSagaLevel":40,"manualClaiming":true,
                "retrySettings":{"allowed":true,"cooldownInSeconds":3600,"timerSkipCoinPricePerMinute":1},
                "rewards":[{"price":5,"items":[{"type":"Currency","id":"HardCoin","amount":70}]}]}})"});
        Sync();
        AddLook();
        GoHome();
        Finish(Manager().Join(*Today()));
    }

    static void AddLook() {
        events::AddConfiguration(R"({"Name":"ExpertMode","ScoreType":"ExpertMode","IsSinglePlayer":true,
            "BundleSourceType":"ExpertMode","UseSecondaryBundle":true,"SecondaryBundleType":"SinglePlayerEventProgress",
            "JoinPopupType":"EventInfoPopup","OnGoingPopupType":"EventInfoPopup","EndedPopupType":"EventInfoPopup"})");
    }

    ExpertModeEventManager& Manager() { return *Service<ExpertModeEventManager>(); }

    Ref<ExpertModeEvent> Today() { return Service<ExpertModeDataProvider>()->CurrentEvent(); }

    void StartLevel() {
        int number = Service<ExpertModeLevelSource>()->GetCurrentLevelNumber();
        Service<ExpertModeLevelSource>()->LoadCurrentLevel();
        WaitForLevel(number);
    }
};

TEST_F(ExpertRun, AWonLevelMovesTheRunOnAndNothingElse) {
    BeginRun();
    int lives = Service<bases::LifeManagerBase>()->GetLives(true);
    StartLevel();
    EXPECT_EQ(Service<ExpertModeLevelSource>()->GetHudLevelText(), "1/5");
    WinLevel();
    WaitForText("1/5");
    Meet("SpecialEventInfoPopup");
    GoHome();
    EXPECT_EQ(Manager().GetLevelsCompleted(*Today()), 1);
    EXPECT_EQ(NextLevel(), 45);
    EXPECT_EQ(Service<bases::LifeManagerBase>()->GetLives(true), lives);
    EXPECT_EQ(StateOnServer()["expertModeEvents"][0]["score"].AsInt() +
                  StateOnServer()["expertModeEvents"][1]["score"].AsInt(),
              1);
}

TEST_F(ExpertRun, ALevelThatIsNotFinishedCostsTheRunAndARetryIsPaidOnce) {
    BeginRun();
    StartLevel();
    for (int move = 0; move < 4; ++move) MakeMove(driver::Bot::Aim::Lose);
    EXPECT_TRUE(Manager().HasLevelInProgress(*Today()));
    Sync();
    Kill();
    AddLook();
    Finish(Service<ExpertModeDataProvider>()->CurrentEvent() ? Manager().MarkCountdownShown(*Today())
                                                             : FromResult(events::EventRequestResponse::NoError));
    WaitUntil("the loss", [&] { return Today() && Manager().HasFailed(*Today()); });

    auto controller = Service<ExpertModeChallengeUnbeatenPopupController>();
    controller->Open(nullptr, Today());
    auto offer = controller->GetRetryOffer();
    EXPECT_GT(offer.price, 0);
    int coins = ItemCount("HardCoin");
    auto first = controller->PurchaseRetryAsync(offer.price), second = controller->PurchaseRetryAsync(offer.price);
    EXPECT_EQ(Finish(second), ExpertModeRetryPurchaseResult::Unavailable);
    EXPECT_EQ(Finish(first), ExpertModeRetryPurchaseResult::Restarted);
    EXPECT_EQ(ItemCount("HardCoin"), coins - offer.price);
    EXPECT_FALSE(Manager().HasFailed(*Today()));
    EXPECT_EQ(Manager().GetCurrentRun(*Today()), 2);
}

TEST_F(ExpertRun, TheChestIsPaidOnceAndEndsTheChallenge) {
    BeginRun();
    for (int level = 0; level < 5; ++level) Finish(Manager().MarkLevelCompleted(*Today(), {}));
    auto id = Today()->Id();
    int coins = ItemCount("HardCoin");
    auto controller = Service<ExpertModeEventPopupController>();
    EXPECT_TRUE(controller->Open(nullptr, Today(), {}));
    controller->ClaimChestAsync(id, {}).Forget();
    ExpectFinding("EndPopup is not assigned");
    Sync();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 70);
    Restart();
    AddLook();
    Sync();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 70);
    EXPECT_FALSE(Manager().TryGetEvent(id));
}

}  // namespace
}  // namespace game

// The expert mode, played from popup to popup.
#include "Kinds.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "journeys/Journey.h"
#include "shared/bases/LifeManagerBase.h"

namespace game {
namespace {

using events::expert::ExpertModeEventManager;

class ExpertRun : public Journey {
protected:
    void BeginRun(int coins = 500, const std::string& hours = "", const std::vector<std::string>& others = {}) {
        Settings().events = "expert,expertnext";
        for (auto& kind : others) Settings().events += "," + kind;
        Settings().mixesSound = false;
        Begin({.level = 45, .items = {{"HardCoin", coins}}, .atHome = true});
        if (!hours.empty()) {
            Command({"event", "expert", hours});
            Restart();
        }
        for (auto& kind : others) Command({"event", kind, "48"});
        if (!others.empty()) {
            Restart();
            GoHome();
            Tap("ExpertMode_EventBadge/Badge");  // Only one event introduces itself at a visit.
        }
        Meet("StartPopup");
        Tap("StartPopup/Enter");
        WaitForPopup("Infogram");
        Tap("Infogram/Continue");
    }

    void StartLevel() {
        Tap("MainPopup/Play/Start");
        WaitForLevel();
    }

    void WinLevels(int count) {
        for (int level = 0; level < count; ++level) {
            StartLevel();
            WinLevel();
            WaitForPopup("MainPopup");
        }
    }

    void LoseRun() {
        StartLevel();
        LoseLevel();
        Tap("OutOfMovesPopup/GiveUp");
        WaitForText("Better luck next time!");
        WaitForPopup("UnbeatenPopup");
    }

    int RunsStarted() {
        auto& manager = *Service<ExpertModeEventManager>();
        int runs = 0;
        for (auto& ev : manager.Events()) runs += manager.GetCurrentRun(*ev.As<events::expert::ExpertModeEvent>());
        return runs;
    }
};

TEST_F(ExpertRun, FiveLevelsInARowOpenAChestThatIsPaidOnce) {
    BeginRun();
    int lives = Service<bases::LifeManagerBase>()->GetLives(true);
    WinLevels(5);
    WaitForText("You did it!");
    WaitForPopup("ChestReceivedPopup");
    int coins = ItemCount("HardCoin");
    Sync();
    Kill();
    GoHome();
    Tap("ExpertMode_EventBadge/Badge");
    WaitForPopup("ChestReceivedPopup");
    Tap("ChestReceivedPopup/Claim");
    WaitForText("You won every level of the challenge!");
    Tap("CompletedPopup/Confirm");
    GoHome();
    Audit();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 70);
    EXPECT_EQ(NextLevel(), 45);
    EXPECT_EQ(Service<bases::LifeManagerBase>()->GetLives(true), lives);
    Restart();
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 70);
}

TEST_F(ExpertRun, ALevelThatIsNotFinishedCostsTheRun) {
    BeginRun();
    WinLevels(1);
    StartLevel();
    for (int move = 0; move < 4; ++move) MakeMove(driver::Bot::Aim::Lose);
    Kill();
    WaitForText("Better luck next time!");
    WaitForPopup("UnbeatenPopup");
    WaitForText("Next attempt in");
}

TEST_F(ExpertRun, AWonLevelCountsForNoOtherEvent) {
    NeedKinds("heist,arena,milestone");
    BeginRun(/*coins=*/500, /*hours=*/"", {"heist", "arena", "milestone"});
    WinLevels(1);
    Sync();
    auto state = StateOnServer();
    EXPECT_EQ(Json::Parse(state["heistEvents"][0]["state"]["NimbraHeist"].AsText())["TotalScore"].AsInt(), 0);
    for (auto* list : {"zodidozUvovoEvents", "milestoneEvents"}) {
        EXPECT_TRUE(state[list][0]["id"]) << list;
        EXPECT_EQ(state[list][0]["score"].AsInt(), 0) << list;
    }
    EXPECT_EQ(NextLevel(), 45);
}

TEST_F(ExpertRun, TwoQuickTapsBuyOneRetry) {
    BeginRun();
    LoseRun();
    int coins = ItemCount("HardCoin");
    Tap("UnbeatenPopup/EnterNow");
    TapOver("UnbeatenPopup/EnterNow");
    WaitForPopup("MainPopup");
    WaitForText("Level 1/5");
    int price = coins - ItemCount("HardCoin");
    EXPECT_GE(price, 55);
    EXPECT_LE(price, 60);
    EXPECT_EQ(RunsStarted(), 2);
    WinLevels(1);
    WaitForText("Level 2/5");
    Audit();
}

TEST_F(ExpertRun, WithTooFewCoinsARetryLeadsToTheShop) {
    BeginRun(/*coins=*/20);
    LoseRun();
    Tap("UnbeatenPopup/EnterNow");
    WaitForPopup("OutOfCoinsPopup");
    Tap("OutOfCoinsPopup/Confirm");
    WaitForPopup("ShopPopup");
    EXPECT_EQ(ItemCount("HardCoin"), 20);
    EXPECT_EQ(RunsStarted(), 1);
}

TEST_F(ExpertRun, EndsWithTheEventAndOfflineTheButtonSaysWhyItWaits) {
    BeginRun(/*coins=*/500, /*hours=*/"0.1");
    WinLevels(1);
    WaitForText("Level 2/5");
    SetOnline(false);
    Tap("MainPopup/Offline/Cover");
    EXPECT_TRUE(Shows("reach the server"));
    SetOnline(true);
    WaitUntil("the end of the event", [&] { return Shows("This event has ended."); }, /*seconds=*/400);
    GoHome();
    EXPECT_FALSE(CanTap("ExpertMode_EventBadge/Badge"));
}

}  // namespace
}  // namespace game

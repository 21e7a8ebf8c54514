// The home screen during a season pass: its banner, and the band that wakes up.
#include "engine/scene/Scene.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/seasonpass/SeasonPassBanner.h"
#include "events/kinds/seasonpass/SeasonPassDataProvider.h"
#include "events/kinds/seasonpass/SeasonPassEvent.h"
#include "events/kinds/seasonpass/SeasonPassMetaBackground.h"
#include "events/kinds/seasonpass/SeasonPassSignals.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "server/queue/ClientOperationManager.h"

namespace game::events::seasonpass {
namespace {

class SeasonPassHome : public Journey {
protected:
    void BeginPass(int level = 21) {
        Settings().events = "seasonpass";
        Settings().mixesSound = false;
        Begin({.level = level, .atHome = true});
        Command({"schedule", "seasonpass", R"({"record":{"backgroundUnlockTiers":[0,1,2,3,4,5],"rewards":[
            {"price":0,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
            {"price":5,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
            {"price":6,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
            {"price":7,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
            {"price":8,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
            {"price":9,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
            {"price":40,"items":[{"type":"Currency","id":"HardCoin","amount":10}]}]}})"});
        Command({"event", "seasonpass", "100"});
        Restart();
        GoHome();
    }

    Ref<SeasonPassEvent> Pass() {
        return Scenes::Services()->Resolve<EventManager>()->GetCurrentEvent<SeasonPassEvent>();
    }

    void Claim(int tier) {
        Scenes::Services()->Resolve<EventRewardService>()->ClaimReward(Pass(), tier, {}, /*premium=*/false);
        Wait(1);
    }

    static int AwakePieces() {
        int count = 0;
        for (auto& figure : Scenes::FindAll<SeasonPassAnimationController>()) count += figure->Owner()->IsActive();
        return count;
    }

    void WakeUp() {
        auto isOver = New<bool>(false);
        StartReveal::Send([isOver] { *isOver = true; });
        WaitForPopup("MetaRevealOverlayPopup");
        Tap("MetaRevealOverlayPopup/Tap");
        WaitUntil("the pieces are awake", [&] { return *isOver; });
    }
};

TEST_F(SeasonPassHome, TheBandWakesUpGiftByGift) {
    BeginPass();
    EXPECT_EQ(AwakePieces(), 0);
    Claim(0);
    WakeUp();
    EXPECT_EQ(AwakePieces(), 1);
    WinAndGoHome();
    EXPECT_EQ(AwakePieces(), 1);
    for (int tier : {1, 2, 4, 5}) Claim(tier);  // The gift between them still waits.
    WakeUp();
    EXPECT_EQ(AwakePieces(), 5);
    Claim(3);
    WakeUp();
    EXPECT_EQ(AwakePieces(), 6);
    Restart();
    GoHome();
    EXPECT_EQ(AwakePieces(), 6);
}

TEST_F(SeasonPassHome, TheBannerCallsForAGiftAlsoWhenTheNextTierIsFartherFilled) {
    BeginPass();
    auto banner = Scenes::Find<SeasonPassBanner>();
    banner->UpdateProgress(/*selectedEventScore=*/10, 0);  // From 0 of 5 to 1 of 31, several tiers later.
    WaitUntil("the banner calls", [&] { return banner->Owner()->FindDeep("Claim")->IsActive(); });
}

TEST_F(SeasonPassHome, ANewLoginDuringTheFilmLeavesTheGameAtItsUsualSpeedWithItsButtons) {
    BeginPass();
    Claim(0);
    auto isOver = New<bool>(false);
    StartReveal::Send([isOver] { *isOver = true; });
    WaitForPopup("MetaRevealOverlayPopup");
    Tap("MetaRevealOverlayPopup/Tap");
    LetHoursPass(12);
    GoHome();
    EXPECT_TRUE(*isOver);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_EQ(AwakePieces(), 1);
    Tap("LevelButton/Play");
    WaitForPopup("PlayLevelPopup");
}

TEST_F(SeasonPassHome, APlayerBelowItsLevelSeesWhenItOpens) {
    BeginPass(/*level=*/16);
    WaitForText("The concert opens at level 21");
    EXPECT_EQ(View::Named("Concert").size(), 0u);
}

TEST_F(SeasonPassHome, ASeasonThatEndsOfflineAsksTheServerOnlyAFewTimes) {
    BeginPass();
    Command({"event", "seasonpass", "0.01"});
    Sync();
    Restart();  // At this visit, no other popup keeps the season's end waiting.
    GoHome();
    SetOnline(false);
    Service<SeasonPassDataProvider>()->UnderClosingProcess = true;  // So the season is not concluded yet.
    int failures = 0;
    Signals::Connect<server::ClientOperationManager::OperationQueueFailureEvent>([&] { ++failures; });
    for (int i = 0; i < 60 && failures < 10; ++i) Wait(1);
    EXPECT_GT(failures, 0);
    EXPECT_LT(failures, 10);
}

}  // namespace
}  // namespace game::events::seasonpass

// The flock rush, from the invitation to the chest.
#include "events/kinds/flockrush/FlockRushEvent.h"
#include "journeys/Journey.h"
#include "shared/bases/LifeManagerBase.h"

namespace game {
namespace {

using events::flockrush::FlockRushEventManager;

class FlockRush : public Journey {
protected:
    void BeginRush(const std::string& changes = "{}") {
        Settings().events = "flockrush";
        Settings().mixesSound = false;
        Begin({.level = 30, .atHome = true});
        Command({"schedule", "flockrush", R"({"rivals":{"firstScore":1,"lowestScore":1,"highestScore":1}})"});
        Command({"schedule", "flockrush", changes});
        Command({"event", "flockrush", "48"});
        Restart();
        Meet("FlockRushJoinPopup");
    }

    void Join() {
        Tap("FlockRushJoinPopup/Join");
        WaitForPopup("DirectRewardsPopup");
        GoHome();
    }

    Json OnServer() { return StateOnServer()["flockRushEvents"][0]; }

    Ref<events::FlockRushEvent> Rush() { return Service<FlockRushEventManager>()->GetEvent(); }

    double MinutesLeft() { return Rush()->GetTimeLeft(std::llround(Time::Utc() * 1000)) / 60; }

    bool HasFreeLives() { return Service<bases::LifeManagerBase>()->IsUnlimitedLivesEnabled(); }
};

TEST_F(FlockRush, JoiningGivesFreeLivesOnceAndOnlyThenLevelsScore) {
    BeginRush();
    Tap("FlockRushJoinPopup/Later");
    WinAndGoHome();
    EXPECT_EQ(OnServer()["score"].AsInt(), 0);
    EXPECT_FALSE(HasFreeLives());
    Tap("FlockRush_EventBadge/Badge");
    WaitForPopup("FlockRushJoinPopup");
    Join();
    EXPECT_TRUE(HasFreeLives());
    EXPECT_NEAR(MinutesLeft(), 1440, 2) << "The competition is shorter than the event.";
    EXPECT_EQ(OnServer()["leaderboard"]["players"].Size(), 20u);
    WinAndGoHome();
    Sync();
    EXPECT_GT(OnServer()["score"].AsInt(), 0);
    EXPECT_EQ(OnServer()["score"].AsInt(), Rush()->score);
    EXPECT_EQ(OnServer()["position"].AsInt(), 1);
    Audit();
}

TEST_F(FlockRush, NobodyJoinsAfterTheEnd) {
    BeginRush();
    Tap("FlockRushJoinPopup/Later");
    LetHoursPass(47.99);
    GoHome();
    Tap("FlockRush_EventBadge/Badge");
    WaitForPopup("FlockRushJoinPopup");
    Wait(40);
    Tap("FlockRushJoinPopup/Join");
    WaitForNoPopup();
    EXPECT_FALSE(HasFreeLives());
}

TEST_F(FlockRush, AJoinThatReachesTheServerLaterCountsOnce) {
    BeginRush();
    SetOnline(false);
    Tap("FlockRushJoinPopup/Join");
    WaitForText("We couldn't reach the other players");
    WaitForNoPopup();
    EXPECT_FALSE(HasFreeLives());
    SetOnline(true);
    Restart();
    Meet("DirectRewardsPopup");
    GoHome();
    EXPECT_TRUE(HasFreeLives());
    EXPECT_TRUE(Service<FlockRushEventManager>()->HasJoined(Rush()));
    Restart();
    GoHome();
    Audit();
}

TEST_F(FlockRush, TheChestIsPaidOnceAlthoughTheGameDiesWhileItIsOpen) {
    BeginRush(R"({"record":{"competitionDurationMinutes":60}})");
    Join();
    WinAndGoHome();
    LetHoursPass((MinutesLeft() - 0.5) / 60);
    GoHome();
    int coins = ItemCount("HardCoin");
    Tap("FlockRush_EventBadge/Badge");
    WaitForPopup("FlockRushPopup");
    WaitUntil("the end under the open popup", [&] { return CanTap("FlockRushPopup/Claim"); }, 60);
    WaitForText("1st place");
    Tap("FlockRushPopup/Claim");
    WaitForPopup("ChestReceivedPopup");
    Kill();
    Meet("FlockRushPopup");
    Tap("FlockRushPopup/Claim");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 80);
    EXPECT_FALSE(CanTap("FlockRush_EventBadge/Badge"));
    Restart();
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 80);
    Audit();
}

TEST_F(FlockRush, ADeveloperStartsFillsAndEndsOneAndSeesThePrize) {
    Settings().cheats = true;
    Settings().events = "none";
    Begin({.level = 10, .atHome = true});
    GoHome();
    Tap("Cheats");
    WaitForPopup("CheatPopup");
    Tap("Event debugger/Control");
    Tap("FlockRush/Control");
    WaitForNoPopup();
    Tap("FlockRush_EventBadge/Badge");
    WaitForPopup("FlockRushJoinPopup");
    Join();
    EXPECT_TRUE(HasFreeLives());
    int coins = ItemCount("HardCoin");
    Tap("EventDebugTool/Events");
    Tap("Panel/Fill");
    Tap("Cheats");
    WaitForPopup("CheatPopup");
    for (auto button : {"Add25", "Times", "Submit"}) Tap(std::string(button) + "/Control");
    Tap("CheatPopup/Close");
    WaitForNoPopup();
    Tap("Panel/End");
    Tap("EventDebugTool/Events");
    WaitForText("1st place");
    Tap("FlockRushPopup/Claim");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 1000);
    Audit();
}

}  // namespace
}  // namespace game

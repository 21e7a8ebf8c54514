// The river rush: stones that are jumped one by one, a fall with a rescue, and a gift at the top.
#include "engine/scene/Entity.h"
#include "engine/scene/Scene.h"
#include "events/kinds/riverrush/ReverOzuzEvent.h"
#include "events/kinds/riverrush/ReverOzuzStones.h"
#include "journeys/Journey.h"

namespace game {
namespace {

using namespace events::riverrush;

class RiverRushJourney : public Journey {
protected:
    void BeginRiver(int stones) {
        Settings().events = "riverrush";
        Settings().mixesSound = false;
        Begin({.level = 40, .items = {{"HardCoin", 500}}, .atHome = true});
        auto round = [](int levels) {
            return R"({"levels":)" + std::to_string(levels) +
                   R"(,"rewards":[[{"type":"Currency","id":"HardCoin","amount":20}],)"
                   R"([{"type":"PowerUp","id":"Hammer","amount":2}]]})";
        };
        Command({"schedule", "riverrush",
                 R"({"opponents":{"minutesForLevel":[9000,9000,9000,9000]},"record":{"rounds":[)" + round(stones) +
                     "," + round(5) + "]}}"});
        Command({"event", "riverrush", "48"});
        Restart();
        Meet("JoinPopup");
        Tap("JoinPopup/Confirm");
        WaitUntil("the river", [&] { return CanTap("RiverPopup/Close"); });
    }

    Ref<ReverOzuzEvent> River() { return Service<ReverOzuzEventManager>()->Events().at(0).As<ReverOzuzEvent>(); }

    void Win() {
        EnterLevel();
        WinLevel();
        WaitForPopup("RiverPopup");
    }

    void OpenRiver() {
        GoHome();
        Tap("ReverOzuz_EventBadge/Badge");
        WaitUntil("the river", [&] { return CanTap("RiverPopup/Close"); });
    }

    static std::vector<float> PlacesOfStones() {
        std::vector<float> places;
        for (auto& stone : Scenes::FindAll<RiverStone>()) places.push_back(stone->Place()->Parent()->LocalPosition().x);
        return places;
    }
};

TEST_F(RiverRushJourney, TheStonesStayAndAFallIsShownOnce) {
    BeginRiver(/*stones=*/4);
    auto places = PlacesOfStones();
    Tap("RiverPopup/Close");
    Win();
    Win();
    Restart();
    OpenRiver();
    EXPECT_EQ(PlacesOfStones(), places);
    EXPECT_EQ(River()->score, 2);
    EXPECT_EQ(River()->GetReverOzuzEventState()->LastShownPlayerStone, 2);
    Tap("RiverPopup/Close");

    EnterLevel();
    LoseLevel();
    for (int screen = 0; screen < 5 && IsOpen("OutOfMovesPopup"); ++screen) {
        Tap("OutOfMovesPopup/Close");
        Wait(0.7);
    }
    if (IsOpen("BoosterAdvicePopup")) Tap("BoosterAdvicePopup/Decline");
    WaitForPopup("RiverPopup");
    Tap("RiverPopup/Skip");
    WaitForPopup("OptInPopup");
    Tap("OptInPopup/Confirm");
    Sync();
    EXPECT_TRUE(River()->IsOptedIn());
    EXPECT_EQ(River()->score, 0);
    OpenRiver();
    EXPECT_FALSE(CanTap("RiverPopup/Skip")) << "The fall must not be shown again.";
    Audit();
}

TEST_F(RiverRushJourney, AnUnansweredClaimPaysOneGiftAndTheNextRiverBegins) {
    BeginRiver(/*stones=*/1);
    Tap("RiverPopup/Close");
    EnterLevel();
    WinLevel();
    WaitUntil("the celebration", [&] { return CanTap("RiverPopup/Claim"); });
    Tap("RiverPopup/Claim");
    WaitForPopup("GiftPopup");
    Tap("GiftPopup/Gift[2]");
    Sync();
    int hammers = ItemCount("Hammer");
    Network().SetFault(driver::Fault::Unanswered, driver::FaultScope::Batches);
    Tap("GiftPopup/Claim");
    Wait(3);
    Network().SetFault(driver::Fault::None, driver::FaultScope::All);
    Kill();
    GoHome();
    if (!River()->IsOptedIn()) {  // Other popups may have kept the river from opening by itself.
        Tap("ReverOzuz_EventBadge/Badge");
        WaitForPopup("OptInPopup");
        Tap("OptInPopup/Confirm");
        GoHome();
    }
    Audit();
    EXPECT_EQ(River()->round, 1);
    EXPECT_TRUE(River()->IsOptedIn());
    EXPECT_EQ(ItemCount("Hammer"), hammers + 2);
}

TEST_F(RiverRushJourney, ALostLevelDoesNotCostTheGiftAtTheTop) {
    BeginRiver(/*stones=*/1);
    Tap("RiverPopup/Close");
    EnterLevel();
    WinLevel();
    WaitUntil("the celebration", [&] { return CanTap("RiverPopup/Claim"); });
    Sync();
    SetOnline(false);  // The gift cannot be chosen now.
    Kill();
    EnterLevel();
    LoseLevel();
    GoHome();
    SetOnline(true);
    Sync();
    EXPECT_TRUE(River()->IsAtTop());
    Audit();
}

TEST_F(RiverRushJourney, AGiftThatIsChosenTooLateComesWithTheEnd) {
    BeginRiver(/*stones=*/1);
    Tap("RiverPopup/Close");
    EnterLevel();
    WinLevel();
    WaitUntil("the celebration", [&] { return CanTap("RiverPopup/Claim"); });
    Tap("RiverPopup/Claim");
    WaitForPopup("GiftPopup");
    LetHoursPass(49);
    Tap("GiftPopup/Gift[2]");
    Tap("GiftPopup/Claim");
    Meet("EndPopup");
    WaitForText("The gift you won");
    GoHome();
    EXPECT_FALSE(CanTap("ReverOzuz_EventBadge/Badge"));
    Audit();
}

}  // namespace
}  // namespace game

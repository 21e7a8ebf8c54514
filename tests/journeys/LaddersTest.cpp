// The plain ladders, on which each won level is a step: the map path and the journey.
#include "Kinds.h"
#include "journeys/Journey.h"

namespace game {
namespace {

struct Ladder {
    std::string kind, configuration, popup;
    int level;
};

class Ladders : public Journey, public testing::WithParamInterface<Ladder> {};

TEST_P(Ladders, EachStopAndTheChestArePaidOnceAlsoIfTheGameIsKilledOnTheWay) {
    auto& [kind, configuration, popup, level] = GetParam();
    NeedKinds(kind);
    Settings().events = kind;
    Settings().mixesSound = false;
    Begin({.level = level, .atHome = true});
    Command({"schedule", kind, R"({"record":{"rewards":[
        {"price":1,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]},
        {"price":2,"items":[{"type":"PowerUp","id":"Shuffle","amount":1}]}],
        "completionReward":[{"type":"PowerUp","id":"CherryBomb","amount":3}]}})"});
    Command({"event", kind, "100"});
    Restart();
    Meet(popup);
    Tap(popup + "/Close");
    WinAndGoHome(2);
    // A chapter's chest may have come on the way.
    int hammers = ItemCount("Hammer"), shuffles = ItemCount("Shuffle"), bombs = ItemCount("CherryBomb");
    Tap(configuration + "_EventBadge/Badge");
    WaitForPopup(popup);
    Wait(1);
    Kill();
    GoHome();
    Tap(configuration + "_EventBadge/Badge");
    WaitForPopup("ChestReceivedPopup");
    GoHome();
    Sync();
    Restart();
    GoHome();
    EXPECT_FALSE(CanTap(configuration + "_EventBadge/Badge"));
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    EXPECT_EQ(ItemCount("Shuffle"), shuffles + 1);
    EXPECT_EQ(ItemCount("CherryBomb"), bombs + 3);
    Audit();
}

TEST_P(Ladders, AnOpenPopupSaysThatItsEventHasEnded) {
    auto& [kind, configuration, popup, level] = GetParam();
    NeedKinds(kind);
    Settings().events = kind;
    Settings().mixesSound = false;
    Begin({.level = level, .atHome = true});
    Command({"event", kind, "0.02"});
    Restart();
    Meet(popup);
    Wait(75);
    WaitForText("This event has ended.");
}

TEST_F(Journey, AStepCountsThoughTheClockIsSetBackBeforeTheStartOfThePathUntilTheServerHearsOfIt) {
    NeedKinds("path");
    Settings().events = "path";
    Settings().mixesSound = false;
    Begin({.level = 60, .atHome = true});
    Command({"event", "path", "100"});
    Restart();
    GoHome();
    SetOnline(false);
    EnterLevel();
    WinLevel();
    GoHome();
    JumpClock(-1);
    SetOnline(true);
    Sync();
    EXPECT_EQ(StateOnServer()["singlePlayerEvents"][0]["score"].AsInt(), 1);
}

INSTANTIATE_TEST_SUITE_P(Kinds, Ladders,
                         testing::Values(Ladder{"path", "SagaPath", "PathPopup", 19},
                                         Ladder{"journey", "January", "JourneyPopup", 27}),
                         [](auto& info) { return info.param.configuration; });

}  // namespace
}  // namespace game

// The puzzle: tokens from levels bring pieces of a picture, each with a prize, and a chest with the last one.
#include "journeys/Journey.h"

namespace game {
namespace {

class Puzzle : public Journey {
protected:
    void Begin() {
        Settings().events = "puzzle";
        Settings().mixesSound = false;
        Journey::Begin({.level = 25, .atHome = true});
        Command({"schedule", "puzzle", R"({"record":{"rewards":[
            {"price":1,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]},
            {"price":2,"items":[{"type":"PowerUp","id":"Shuffle","amount":1}]}],
            "completionReward":[{"type":"PowerUp","id":"CherryBomb","amount":3}]}})"});
        Command({"event", "puzzle", "100"});
        Restart();
        Meet("PuzzlePopup");
        Tap("Infogram/Continue");
        Tap("PuzzlePopup/Close");
    }

    int Tokens() { return static_cast<int>(StateOnServer()["singlePlayerEvents"][0]["score"].AsInt()); }

    void CollectTokens(int count) {
        for (int levels = 0; levels < 12 && Tokens() < count; ++levels) {
            EnterLevel();
            WinLevel();
            GoHome();
        }
        ASSERT_GE(Tokens(), count) << "Levels hold tokens.";
    }
};

TEST_F(Puzzle, EachPieceAndTheChestArePaidOnceAlsoIfTheGameIsKilledWhileAPieceFlies) {
    Begin();
    int hammers = ItemCount("Hammer"), shuffles = ItemCount("Shuffle"), bombs = ItemCount("CherryBomb");
    CollectTokens(2);
    Tap("Jigsaw_EventBadge/Badge");
    WaitForPopup("PuzzlePopup");
    Wait(1);
    Kill();
    GoHome();
    Tap("Jigsaw_EventBadge/Badge");
    WaitForPopup("ChestReceivedPopup");
    GoHome();
    Sync();
    Restart();
    GoHome();
    EXPECT_FALSE(CanTap("Jigsaw_EventBadge/Badge"));
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    EXPECT_EQ(ItemCount("Shuffle"), shuffles + 1);
    EXPECT_EQ(ItemCount("CherryBomb"), bombs + 3);
    Audit();
}

}  // namespace
}  // namespace game

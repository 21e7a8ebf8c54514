// The music boxes: notes from levels open boxes of the player's choice, and the last sticker brings a chest and a
// dance.
#include "journeys/Journey.h"

namespace game {
namespace {

using driver::Fault;

class MusicBoxes : public Journey {
protected:
    void BeginWithThreeBoxes() {
        Settings().events = "musicboxes";
        Settings().mixesSound = false;
        Begin({.level = 37, .atHome = true});
        Command(
            {"schedule", "musicboxes", R"({"record":{"iconRevealBoxes":[{"from":2,"to":2},{"from":3,"to":3}],"rewards":[
            {"price":1,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]},
            {"price":2,"items":[{"type":"PowerUp","id":"Shuffle","amount":1}]},
            {"price":3,"items":[{"type":"PowerUp","id":"Hammer","amount":4}]}],
            "completionReward":[{"type":"PowerUp","id":"CherryBomb","amount":3}]}})"});
        Command({"event", "musicboxes", "100"});
        Restart();
        Meet("BoxesPopup");
        Tap("Infogram/Continue");
        Tap("BoxesPopup/Close");
        for (int levels = 0; levels < 12 && Notes() < 3; ++levels) {
            EnterLevel();
            WinLevel();
            GoHome();
        }
        ASSERT_GE(Notes(), 3) << "Levels hold notes.";
        m_hammers = ItemCount("Hammer");
        m_shuffles = ItemCount("Shuffle");
        m_bombs = ItemCount("CherryBomb");
    }

    int Notes() { return static_cast<int>(StateOnServer()["guskBallets"][0]["score"].AsInt()); }

    void OpenPopup() {
        Tap("MusicBoxes_EventBadge/Badge");
        WaitForPopup("BoxesPopup");
        Wait(2);
    }

    void OpenBoxWithSticker(const std::string& box) {
        Tap("Cabinet/" + box);
        WaitForPopup("BoxPrizes");
        Wait(1);
        Tap("BoxPrizes/Claim");
        Wait(4);
    }

    int m_hammers = 0, m_shuffles = 0, m_bombs = 0;
};

TEST_F(MusicBoxes, BoxesThatWereNotOpenedAreOfferedAgainAndPaidAtTheEnd) {
    BeginWithThreeBoxes();
    OpenPopup();
    Tap("Cabinet/Box5");
    Wait(3);
    Tap("BoxesPopup/Close");
    Wait(1);
    EXPECT_EQ(ItemCount("Hammer"), m_hammers + 1);

    Restart();
    GoHome();
    OpenPopup();
    EXPECT_TRUE(Shows("You may open 2 boxes. Pick one!"));
    EXPECT_FALSE(CanTap("Cabinet/Box5"));
    Tap("BoxesPopup/Close");

    LetHoursPass(110);
    Restart();
    Meet("BoxesPopup");
    Wait(1);
    Tap("BoxesPopup/Close");
    GoHome();
    EXPECT_EQ(ItemCount("Hammer"), m_hammers + 5);
    EXPECT_EQ(ItemCount("Shuffle"), m_shuffles + 1);
    EXPECT_EQ(ItemCount("CherryBomb"), m_bombs + 3);
    Audit();
    EXPECT_FALSE(CanTap("MusicBoxes_EventBadge/Badge"));
}

TEST_F(MusicBoxes, ATierThatWasPaidJustBeforeTheGameWasKilledIsNotOfferedAgain) {
    BeginWithThreeBoxes();
    OpenPopup();
    Tap("Cabinet/Box1");
    Wait(5);
    Tap("Cabinet/Box8");
    WaitForPopup("BoxPrizes");
    Wait(1);
    Tap("BoxPrizes/Claim");
    Wait(0.2);
    Sync();
    Kill();
    GoHome();
    OpenPopup();
    OpenBoxWithSticker("Box15");
    Tap("BoxView/TapArea");
    WaitForPopup("ChestReceivedPopup");
    EXPECT_EQ(ItemCount("Hammer"), m_hammers + 5);
    EXPECT_EQ(ItemCount("Shuffle"), m_shuffles + 1);
}

TEST_F(MusicBoxes, TheLastStickerBringsTheChestOnceAlsoWithoutTheNetwork) {
    BeginWithThreeBoxes();
    Network().SetFault(Fault::Gone);
    OpenPopup();
    Tap("Cabinet/Box1");
    Wait(3);
    OpenBoxWithSticker("Box8");
    Tap("BoxView/TapArea");
    Wait(2);
    OpenBoxWithSticker("Box15");
    Tap("BoxView/TapArea");
    WaitForPopup("ChestReceivedPopup");
    Wait(4);
    Tap("ChestReceivedPopup/Claim");
    Wait(22);
    EXPECT_FALSE(CanTap("BoxesPopup/Close")) << "The popup closes with the curtains.";

    Restart();
    GoHome();
    OpenPopup();
    Wait(3);
    Tap("BoxesPopup/Close");
    Network().SetFault(Fault::None);
    Sync();
    Restart();
    GoHome();
    EXPECT_FALSE(CanTap("MusicBoxes_EventBadge/Badge"));
    EXPECT_EQ(ItemCount("Hammer"), m_hammers + 5);
    EXPECT_EQ(ItemCount("Shuffle"), m_shuffles + 1);
    EXPECT_EQ(ItemCount("CherryBomb"), m_bombs + 3);
    Audit();
}

}  // namespace
}  // namespace game

// The photo studio, where cameras from levels buy props for a picture.
#include "Kinds.h"
#include "engine/app/Machine.h"
#include "engine/files/Files.h"
#include "engine/render/ImageFile.h"
#include "journeys/Journey.h"
#include "shared/sound/SoundTest.h"

namespace game {
namespace {

class Photoshoot : public Journey {
protected:
    void Begin() {
        NeedKinds("album");
        Settings().events = "photoshoot,album";
        Settings().mixesSound = false;
        Journey::Begin({.level = 35, .atHome = true});
        Command({"schedule", "photoshoot", R"({"record":{"streakMultipliers":[20,40],"itemPrices":[
            1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1],
            "rewards":[{"price":2,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]},
                       {"price":30,"items":[{"type":"PowerUp","id":"Shuffle","amount":1}]}],
            "endlessRewards":[[{"price":1,"items":[{"type":"PowerUp","id":"CherryBomb","amount":1}]}],
                              [{"price":1,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]}],
                              [{"price":1,"items":[{"type":"Envelope","id":"EnvelopeCommon","amount":1}]}]]}})"});
        Command({"event", "photoshoot", "100"});
        Restart();
        GoHome();  // The album and the studio introduce themselves.
    }

    int Tokens() { return ScoreOnServer("photoshoots"); }

    int64_t Streak() {
        Sync();
        auto state = Json::Parse(StateOnServer()["photoshoots"][0]["state"]["PhotoshootState"].AsText());
        return state["ConsecutiveLevelsComplete"].AsInt();
    }

    void OpenStudio(int tokens) {
        CollectTokens("photoshoots", tokens);
        Tap("Photoshoot_EventBadge/Badge");
        WaitForPopup("PhotoshootPopup");
        Wait(1);
    }

    void BuySet() {
        for (auto* card : {"Card1", "Card2", "Card3"}) {
            Tap(std::string(card) + "/Buy");
            Wait(3);
            if (IsOpen("ChestReceivedPopup")) Tap("ChestReceivedPopup/Claim");
        }
    }
};

TEST_F(Photoshoot, APropIsPaidOnceAlsoIfTheGameIsKilledAndItsChestWaitsUntilItIsSeen) {
    Begin();
    bool isHeard = false;
    onFrame = [&](double) { isHeard |= sound::Playing("event/photoshoot/camera_gain") > 0; };
    WinAndGoHome();
    onFrame = {};
    EXPECT_TRUE(isHeard) << "Cameras have a sound of their own.";
    EXPECT_EQ(Streak(), 1);
    EnterLevel();
    LoseLevel();
    GoHome();
    EXPECT_EQ(Streak(), 0);
    OpenStudio(10);

    SetOnline(false);
    Tap("Card1/Buy");
    WaitForText("We can't reach the server");
    SetOnline(true);
    Wait(2);
    int before = Tokens(), hammers = ItemCount("Hammer");
    Tap("Card1/Buy");
    Wait(3);
    Tap("Card2/Buy");
    Kill();
    GoHome();
    EXPECT_EQ(Tokens(), before - 2);
    Tap("Photoshoot_EventBadge/Badge");
    WaitForPopup("ChestReceivedPopup");
    Wait(2);
    Tap("ChestReceivedPopup/Claim");
    Wait(3);
    Tap("PhotoshootPopup/Previous");
    Wait(1);
    EXPECT_FALSE(CanTap("Card1/Buy"));
    EXPECT_TRUE(CanTap("Card3/Buy"));
    Restart();
    GoHome();
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    EXPECT_EQ(Tokens(), before - 2);

    // The last cameras can still be spent after the end.
    LetHoursPass(110);
    Restart();
    Meet("PhotoshootPopup");
    WaitForText("Time is up!");
    Tap("PopupHost/ToolTips");
    Tap("Card1/Buy");
    Wait(3);
    Tap("PhotoshootPopup/Close");
    GoHome();
    Restart();
    GoHome();
    EXPECT_FALSE(CanTap("Photoshoot_EventBadge/Badge"));
    Audit();
}

TEST_F(Photoshoot, TheLastPropOpensPhotoModeWhichSharesAPictureAndAPageWithoutEnd) {
    Begin();
    Command({"event", "album", "200"});
    Restart();
    GoHome();
    OpenStudio(35);
    for (int set = 0; set < 10; ++set) {
        BuySet();
        if (set < 9) Tap("PhotoshootPopup/Next");
    }
    WaitForPopup("CompletedPopup");
    Tap("CompletedPopup/Continue");
    Tap("PhotoshootPopup/Camera");
    Wait(1);
    auto opened = Machine::OpenedUrls().size();
    Tap("Sharing/Share");
    // The game's time runs fast here, and the file is written in the background.
    WaitUntil("the share sheet", [&] { return Machine::OpenedUrls().size() > opened; }, /*seconds=*/1000);
    auto address = Machine::OpenedUrls().back();
    ASSERT_TRUE(address.ends_with("PlimvalePhotoshoot.jpeg")) << address;
    int width = 0, height = 0;
    auto file = Files::Read(address.substr(std::string("file://").size()));
    ASSERT_TRUE(ReadImageSize(file.text, width, height));
    EXPECT_EQ(width, 4096);
    EXPECT_EQ(height, 4096);

    PressBack();
    Wait(1);
    int bombs = ItemCount("CherryBomb"), tokens = Tokens();
    Tap("Card1/Buy");
    Wait(3);
    Tap("Card3/Buy");
    WaitForPopup("EnvelopeRevealPopup");
    GoHome();
    Restart();
    GoHome();
    EXPECT_EQ(ItemCount("CherryBomb"), bombs + 1);
    EXPECT_EQ(Tokens(), tokens - 2);
    Audit();
}

}  // namespace
}  // namespace game

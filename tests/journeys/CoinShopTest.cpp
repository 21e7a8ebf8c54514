// The coin shop: each good can be bought a few times, and is paid once.
#include "journeys/Journey.h"

namespace game {
namespace {

TEST_F(Journey, TheCoinShopSellsEachGoodAFewTimesAlsoAcrossARestart) {
    Settings().events = "coinshop";
    Settings().mixesSound = false;
    Begin({.level = 20, .items = {{"HardCoin", 100}, {"CherryBomb", 0}}, .atHome = true});
    Command({"event", "coinshop", "48"});
    Restart();
    auto buy = [&] {
        Tap("Product/Buy[1]");
        Wait(3);
        WaitUntil("the highlight has closed", [&] { return !IsOpen("PurchaseHighlightPopup"); });
    };
    Meet("CoinShopEventPopup");
    Tap("Product/Buy[1]");
    WaitForText("It costs 18 coins.");
    Tap("ConfirmationPopup/Yes");
    Wait(3);
    buy();
    EXPECT_EQ(ItemCount("CherryBomb"), 6);
    EXPECT_EQ(ItemCount("HardCoin"), 64);
    Sync();
    Kill();
    GoHome();
    Tap("CoinShop_EventBadge/Badge");
    WaitForPopup("CoinShopEventPopup");
    buy();
    EXPECT_FALSE(CanTap("Product/Buy[6]")) << "A button that cannot be tapped counts last.";
    EXPECT_EQ(ItemCount("CherryBomb"), 9);
    Tap("Product/Buy[1]");
    Wait(3);
    EXPECT_EQ(ItemCount("HardCoin"), 6);
    Audit();
}

TEST_F(Journey, TheCoinShopSellsOnAfterItsEndUntilThePlayerLeavesIt) {
    Settings().events = "coinshop";
    Settings().mixesSound = false;
    Begin({.level = 20, .items = {{"HardCoin", 100}}, .atHome = true});
    Command({"event", "coinshop", "0.03"});
    Restart();
    Meet("CoinShopEventPopup");
    Wait(115);
    WaitForText("Last chance!");
    Tap("Product/Buy[1]");
    WaitForPopup("ConfirmationPopup");
    Tap("ConfirmationPopup/Yes");
    Wait(3);
    EXPECT_EQ(ItemCount("HardCoin"), 82);
    Tap("CoinShopEventPopup/Close");
    WaitUntil("the badge has gone", [&] { return !CanTap("CoinShop_EventBadge/Badge"); });
    Audit();
}

TEST_F(Journey, AnAvatarInTheCoinShopIsSoldOnceForGood) {
    Settings().events = "coinshop";
    Settings().mixesSound = false;
    Begin({.level = 20, .items = {{"HardCoin", 4100}}, .atHome = true});
    Command({"event", "coinshop", "1"});
    Restart();
    Meet("CoinShopEventPopup");
    Tap("Product/Buy[5]");
    WaitForText("It costs 1500 coins.");
    Tap("ConfirmationPopup/Yes");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), 2600);

    LetHoursPass(2);
    Restart();
    GoHome();
    Command({"event", "coinshop", "1"});
    Restart();
    GoHome();
    Tap("CoinShop_EventBadge/Badge");
    WaitForPopup("CoinShopEventPopup");
    EXPECT_FALSE(CanTap("Product/Buy[6]")) << "A button that cannot be tapped counts last.";
    Tap("Product/Buy[5]");
    WaitForText("It costs 2500 coins.");
    Tap("ConfirmationPopup/Yes");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), 100);
    Audit();
}

}  // namespace
}  // namespace game

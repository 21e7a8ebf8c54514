// Three cards: one is free, others are bought, and each choice brings the next three.
#include "journeys/Journey.h"

namespace game {
namespace {

TEST_F(Journey, AFreeCardComesOnceAlsoAfterAKillAndAPaidOneBringsTheNextSet) {
    Settings().events = "choose";
    Settings().mixesSound = false;
    Begin({.level = 27, .items = {{"HardCoin", 0}, {"Hammer", 0}}, .atHome = true});
    Command({"event", "choose", "48"});
    Restart();
    Meet("ChooseYourOfferPopup");
    Tap("Card1/Take");
    Kill();
    GoHome();
    Tap("ChooseYourOffer_EventBadge/Badge");
    WaitForText("$3.99");
    EXPECT_EQ(ItemCount("Hammer"), 1);

    Tap("Card2/Take");
    Tap("ShopIAPBoughtPopup/Continue");
    Wait(3);
    Tap("ShopIAPBoughtPopup/Claim");
    WaitForText("$9.99");
    EXPECT_EQ(ItemCount("HardCoin"), 520);
    Tap("BuyAll");
    Tap("ShopIAPBoughtPopup/Continue");
    Wait(3);
    Tap("ShopIAPBoughtPopup/Claim");
    WaitUntil("the last set is gone", [&] { return !IsOpen("ChooseYourOfferPopup"); });
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), 520 + 2720);
    EXPECT_FALSE(CanTap("ChooseYourOffer_EventBadge/Badge"));
    Audit();
}

}  // namespace
}  // namespace game

// Three cards: one is free, others are bought, and each choice brings the next three.
#include "engine/scene/Scene.h"
#include "journeys/Journey.h"
#include "server/queue/ClientOperationManager.h"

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

TEST_F(Journey, AFreeCardStaysWhenAnOperatorReplacesTheOffersBeforeTheServerHearsOfIt) {
    Settings().events = "choose";
    Settings().mixesSound = false;
    Begin({.level = 27, .items = {{"Hammer", 0}}, .atHome = true});
    Command({"event", "choose", "48"});
    Restart();
    Meet("ChooseYourOfferPopup");
    Network().SetFault(driver::Fault::Slow);
    auto queue = Scenes::Services()->Resolve<server::ClientOperationManager>();
    WaitUntil("no batch is on its way", [&] { return !queue->IsFlushing(); });
    Command({"event", "choose", "48"});
    queue->Flush({});
    Tap("Card1/Take");
    for (int second = 0; second < 30; ++second) {
        Wait(1);
        ASSERT_EQ(ItemCount("Hammer"), 1) << second;
    }
    Audit();
}

}  // namespace
}  // namespace game

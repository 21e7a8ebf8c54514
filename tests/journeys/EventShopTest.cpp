// Pimsy's shop, where tokens from levels buy gifts.
#include "journeys/Journey.h"

namespace game {
namespace {

class EventShop : public Journey {
protected:
    void Begin() {
        Settings().events = "eventshop";
        Settings().mixesSound = false;
        Journey::Begin({.level = 24, .atHome = true});
        Command({"schedule", "eventshop", R"({"record":{"rewards":[
            {"price":1,"items":[{"type":"PowerUp","id":"Hammer","amount":1}]},
            {"price":2,"items":[{"type":"PowerUp","id":"Shuffle","amount":1}]}]}})"});
        Command({"event", "eventshop", "100"});
        Restart();
        GoHome();
    }
};

TEST_F(EventShop, AGiftIsPaidOnceAlsoIfTheGameIsKilledAndTheLastOneOpensTheChestAfterTheEnd) {
    Begin();
    CollectTokens("shopEvents", 3);
    Tap("PimsyShop_EventBadge/Badge");
    WaitForPopup("ShopPopup");
    Wait(1);
    int hammers = ItemCount("Hammer"), shuffles = ItemCount("Shuffle");
    Tap("Gift1/Buy");
    Kill();
    GoHome();
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    LetHoursPass(110);
    Restart();
    Meet("ShopPopup");
    Wait(1);
    EXPECT_FALSE(CanTap("Gift1/Buy"));
    Tap("Gift2/Buy");
    WaitForPopup("ChestReceivedPopup");
    GoHome();
    EXPECT_EQ(ItemCount("Shuffle"), shuffles + 2) << "One is in the chest.";
    Restart();
    GoHome();
    EXPECT_FALSE(CanTap("PimsyShop_EventBadge/Badge"));
    Audit();
}

}  // namespace
}  // namespace game

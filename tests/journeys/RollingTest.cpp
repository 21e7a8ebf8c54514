// Chains of offers: each gift that is taken opens the next one, as a list or as a voyage.
#include "journeys/Journey.h"

namespace game {
namespace {

class OfferChain : public Journey {
protected:
    void BeginChain(const std::string& kind) {
        Settings().events = kind;
        Settings().mixesSound = false;
        Begin({.level = 31, .atHome = true});
        Command({"event", kind, "48"});
        Restart();
    }

    void TakeGift(const std::string& popup) {
        WaitUntil("the gift can be taken", [&] { return CanTap(popup + "/Rewards/Claim"); });
        Wait(1.5f);
        Tap(popup + "/Rewards/Claim");
        WaitUntil("the gift is gone", [&] { return !IsOpen(popup); });
    }

    std::size_t ClaimsOnServer(const char* list) { return StateOnServer()[list][0]["purchases"].Size(); }
};

TEST_F(OfferChain, APaidOfferCanBeBoughtRightAfterTheFreeGiftThatOpensIt) {
    BeginChain("rolling");
    Meet("RollingOfferPopup");
    int coins = ItemCount("HardCoin"), hammers = ItemCount("Hammer");
    EXPECT_FALSE(CanTap("Offer2/Take"));
    Tap("Offer1/Take");
    TakeGift("ShopIAPBoughtPopup");
    WaitUntil("the next lock has opened", [&] { return CanTap("Offer2/Take"); });
    Tap("Offer2/Take");
    WaitForPopup("ShopIAPBoughtPopup");
    Tap("ShopIAPBoughtPopup/Continue");
    TakeGift("ShopIAPBoughtPopup");
    WaitUntil("the lock after that has opened", [&] { return CanTap("Offer3/Take"); });
    EXPECT_EQ(ItemCount("HardCoin"), coins + 120);
    EXPECT_EQ(ItemCount("Hammer"), hammers + 2);
    Restart();
    GoHome();
    EXPECT_EQ(ClaimsOnServer("rollingOfferEvents"), 2u);
    Tap("RollingOffer_EventBadge/Badge");
    WaitForPopup("RollingOfferPopup");
    Wait(1);
    EXPECT_FALSE(CanTap("Offer1/Take"));
    EXPECT_FALSE(CanTap("Offer2/Take"));
    EXPECT_TRUE(CanTap("Offer3/Take"));
    Audit();
}

TEST_F(OfferChain, WhoBuysInTheLastMomentStillTakesTheFreeGiftsBehindIt) {
    BeginChain("rolling");
    Command({"event", "rolling", "0.05"});
    Restart();
    Meet("RollingOfferPopup");
    Tap("Offer1/Take");
    TakeGift("ShopIAPBoughtPopup");
    WaitUntil("the next lock has opened", [&] { return CanTap("Offer2/Take"); });
    Wait(158);
    WaitForText("0m 1s");
    Tap("Offer2/Take");
    WaitForPopup("ShopIAPBoughtPopup");
    Tap("ShopIAPBoughtPopup/Continue");
    TakeGift("ShopIAPBoughtPopup");
    WaitUntil("the first gift can be taken", [&] { return CanTap("Offer3/Take"); });
    Restart();
    Meet("RollingOfferPopup");
    for (auto offer : {"Offer3/Take", "Offer4/Take"}) {
        WaitUntil("the gift is open", [&] { return CanTap(offer); });
        Tap(offer);
        TakeGift("ShopIAPBoughtPopup");
    }
    WaitForText("This offer is over.");
    EXPECT_FALSE(CanTap("Offer5/Take"));
    Tap("RollingOfferPopup/Close");
    GoHome();
    EXPECT_FALSE(CanTap("RollingOffer_EventBadge/Badge"));
    Audit();
}

TEST_F(OfferChain, ABoughtGiftWaitsIfTheGameIsKilledWhileTheShipSails) {
    BeginChain("quest");
    Meet("QuestOfferPopup");
    Tap("Offer1/Take");
    TakeGift("Feast");
    WaitUntil("the next island has opened", [&] { return CanTap("Offer2/Take"); });
    int coins = ItemCount("HardCoin");
    Tap("Offer2/Take");
    WaitUntil("the store has sold it", [&] { return ClaimsOnServer("questOfferEvents") == 2; });
    Wait(0.5f);
    Kill();
    Meet("ShopIAPBoughtPopup");
    Tap("ShopIAPBoughtPopup/Continue");
    TakeGift("ShopIAPBoughtPopup");
    GoHome();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 260);
    EXPECT_EQ(ClaimsOnServer("questOfferEvents"), 2u);
    Audit();
}

}  // namespace
}  // namespace game

#include "meta/offers/OfferManager.h"

#include "backend/local/LocalBackend.h"
#include "engine/core/GivenClock.h"
#include "journeys/Journey.h"
#include "meta/offers/OfferBadges.h"
#include "meta/offers/OfferPopup.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::offers {
namespace {

using parameters::Trigger;

class OfferManagerTest : public Journey {
protected:
    void SetUp() override {
        Begin({.level = 3, .items = {{"HardCoin", 100}}, .atHome = true});
        manager = Service<OfferManager>();
        WaitUntil("the store is ready", [&] { return manager->ConnectedToServer(); });
    }

    // The members replace those of an offer that lasts an hour and cools down for ten minutes.
    static Offer Make(const std::string& id, const std::string& members = "") {
        auto offer = FromJson<Offer>("{" + members + "}");
        offer->OfferID = id;
        if (offer->IapID.empty() && !offer->UseRecommendationId) offer->IapID = "offer_rescue";
        offer->DurationSeconds = 3600;
        offer->CooldownSeconds = 600;
        return offer;
    }

    void Configure(std::vector<Offer> offers, int maxActive = 9) {
        manager->ClearCache();
        auto& data = Service<parameters::OfferConfig>()->Data();
        data.Offers = std::move(offers);
        data.MaxActiveOffers = maxActive;
    }

    bool TriggerAndShow(const Offer& offer) {
        if (!manager->TryToTriggerOffer(offer)) return false;
        manager->GetTriggeredOffer(offer->OfferID)->Shown = true;
        manager->InitializeOfferTiming(offer);
        return true;
    }

    Ref<OfferManager> manager;
};

TEST_F(OfferManagerTest, EachTriggerNeedsItsValue) {
    struct Case {
        Trigger trigger;
        int value, checks;
        bool triggered;
    };

    for (auto& c : {Case{Trigger::LevelFailsInSession, 3, 2, false},
                    {Trigger::LevelFailsInSession, 3, 1, true},
                    {Trigger::LevelComplete, 4, 1, false},
                    {Trigger::LevelComplete, 3, 1, true},
                    {Trigger::LevelComplete, 0, 1, true},
                    {Trigger::CoinBalanceUnder, 100, 1, false},
                    {Trigger::CoinBalanceUnder, 101, 1, true},
                    {Trigger::FailAfterLevelHard, 0, 1, false},
                    {Trigger::OutOfLives, 7, 1, true}}) {
        auto offer = Make("a");
        offer->TriggerType = c.trigger;
        offer->TriggerValue = c.value;
        Configure({offer});
        for (int i = 0; i < c.checks; ++i) manager->CheckForOfferTrigger(c.trigger);
        EXPECT_EQ(manager->HasTriggeredOffer(), c.triggered) << ToString(c.trigger) << " " << c.value;
    }
}

TEST_F(OfferManagerTest, AGroupHoldsOneOfferAndOnlyAHigherPriorityReplacesIt) {
    Configure({});
    ASSERT_TRUE(TriggerAndShow(Make("first", R"("OfferGroup": "g", "Priority": 2)")));
    EXPECT_FALSE(TriggerAndShow(Make("polite", R"("OfferGroup": "g", "Priority": 3)")));
    EXPECT_FALSE(TriggerAndShow(Make("equal", R"("OfferGroup": "g", "Priority": 2, "CanReplaceOffer": true)")));
    EXPECT_TRUE(TriggerAndShow(Make("higher", R"("OfferGroup": "g", "Priority": 3, "CanReplaceOffer": true)")));
    EXPECT_FALSE(manager->IsOfferTriggered("first"));

    Configure({}, /*maxActive=*/0);
    EXPECT_FALSE(manager->TryToTriggerOffer(Make("unknown", R"("IapID": "no such product")")));
    EXPECT_TRUE(manager->TryToTriggerOffer(Make("one")));
    EXPECT_FALSE(manager->TryToTriggerOffer(Make("two")));
}

TEST_F(OfferManagerTest, AnOfferReturnsOnlyAfterItsCoolDown) {
    struct Case {
        const char* members;
        bool sold;
        double seconds;
    };

    for (auto& c : {Case{"", false, 4200}, {R"("CooldownSecondsIfExpired": 60)", false, 3660}, {"", true, 600}}) {
        Configure({});
        auto offer = Make("a", c.members);
        ASSERT_TRUE(TriggerAndShow(offer));
        if (c.sold) manager->OfferPurchased(offer, 0);
        GivenClock::Jump(c.seconds - 2);
        EXPECT_FALSE(manager->TryToTriggerOffer(offer)) << c.seconds;
        EXPECT_TRUE(manager->ActiveOffers().empty());
        GivenClock::Jump(4);
        EXPECT_TRUE(manager->TryToTriggerOffer(offer)) << c.seconds;
    }
}

TEST_F(OfferManagerTest, AnOfferThatEndedUnseenBeginsAnewAtTheNextStart) {
    for (bool wasSeen : {false, true}) {
        Configure({});
        auto offer = Make("a");
        ASSERT_TRUE(TriggerAndShow(offer));
        manager->GetTriggeredOffer("a")->Shown = wasSeen;
        ASSERT_TRUE(manager->TryToTriggerOffer(Make("b")));  // This saves both.
        GivenClock::Jump(3700);
        manager->Reset();
        manager->Init();
        EXPECT_EQ(manager->ActiveOffers().size(), wasSeen ? 1u : 2u);
    }
}

TEST_F(OfferManagerTest, ARecommendedOfferShowsOnlyOnceTheStoreHasAProductForIt) {
    Configure({});
    ASSERT_TRUE(manager->TryToTriggerOffer(Make("unlisted", R"("UseRecommendationId": true)")));
    Wait(2);
    ExpectFinding("Recommended product is null for offer unlisted");
    EXPECT_FALSE(manager->WouldShowTriggeredOffer());

    ASSERT_TRUE(manager->TryToTriggerOffer(Make("coins", R"("UseRecommendationId": true)")));
    auto offer = manager->GetTriggeredOffer("coins");
    EXPECT_EQ(offer->IapID + " " + offer->ReferenceIapID, "offer_coins coins_550");
    EXPECT_TRUE(manager->WouldShowTriggeredOffer());
}

TEST_F(OfferManagerTest, DamagedStorageIsDeleted) {
    auto prefs = Service<contracts::IUserPrefs>();
    prefs->SetString("TriggeredOffersTimes", "{ broken");
    prefs->SetString("TriggeredOffers", "[ null ]");
    manager->Reset();
    manager->Init();
    ExpectFinding("Corrupt offer timings json TriggeredOffersTimes");
    EXPECT_FALSE(prefs->HasString("TriggeredOffersTimes"));
    EXPECT_FALSE(manager->HasTriggeredOffer());
}

TEST_F(OfferManagerTest, TheShopProductNeedsOneOfItsThresholds) {
    struct Case {
        int coins, powerUps;
        bool met;
    };

    auto& product = Service<records::ShopProductInFailScreenConfig>()->Data();
    for (auto& c : {Case{0, 0, true}, {100, 0, false}, {101, 0, true}, {100, 99, true}}) {
        product.ShowOnlyIfCoinsBelow = c.coins;
        product.ShowOnlyIfAnyPowerupBelow = c.powerUps;
        EXPECT_EQ(manager->IsShopProductShowConditionMet(), c.met) << c.coins << " " << c.powerUps;
    }
}

TEST_F(OfferManagerTest, ABadgeWigglesAfterTheSequenceUntilAnOfferWasOpened) {
    backend::LocalBackend::Current()->Command({"configure", "GameParameters", R"({"OfferWiggleChance": 1})"});
    Restart();
    manager = Service<OfferManager>();
    WaitUntil("the store is ready", [&] { return manager->ConnectedToServer(); });
    Wait(3);
    Configure({});
    ASSERT_TRUE(TriggerAndShow(Make("a")));
    auto badge = Scenes::Find<OfferWiggle>()->Owner();
    auto widestSwing = [&] {
        Signals::Send<contracts::LandingSequenceExit>();
        float widest = 0;
        for (int step = 0; step < 350; ++step) {
            Wait(FRAME);
            widest = std::max(widest, std::abs(std::remainder(badge->LocalAngle(), 360.0f)));
        }
        return widest;
    };
    EXPECT_GT(widestSwing(), 5);
    EXPECT_EQ(badge->LocalAngle(), 0);

    Tap("a_EventBadge/Badge");
    Tap("OfferPopup/Close");
    EXPECT_EQ(widestSwing(), 0);
}

TEST_F(OfferManagerTest, EveryShippedProductFitsThePopup) {
    Wait(2);
    for (auto& product : Service<records::ShopConfig>()->Products()) {
        auto offer = Make(product.productId, R"("DiscountPercentage": 40, "ReferenceIapID": "coins_7000")");
        offer->IapID = product.productId;
        int closings = 0;
        manager->ShowOfferPopup(offer, [&](bool shown) { closings += shown; });
        WaitForPopup("OfferPopup");
        EXPECT_TRUE(Shows(std::to_string(product.bundleItems.front().amount))) << product.productId;
        Tap("OfferPopup/Close");
        Scenes::Find<OfferPopup>()->Close();
        WaitForNoPopup();
        EXPECT_EQ(closings, 1);
    }
}

}  // namespace
}  // namespace game::offers

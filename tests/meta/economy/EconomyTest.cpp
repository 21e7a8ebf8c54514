#include "meta/economy/Inventory.h"
#include "meta/economy/LifeManager.h"
#include "server/ServerTest.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IPowerUps.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game::economy {
namespace {

using records::ClientOperationResult;
using records::ItemType;
using InventoryServiceTest = server::ServerTest;

TEST_F(InventoryServiceTest, OnlyAPlayerWithoutAStoredInventoryGetsTheStartStock) {
    EXPECT_EQ(inventory->GetCoins(), 200);
    EXPECT_EQ(inventory->GetPowerUpCount(Inventory::PowerUpItemID::Hammer), 1);
    EXPECT_EQ(std::tuple(inventory->GetSagaLevel(), inventory->GetPlayerLevel()), std::tuple(1, 1));
    AddCoins(-50);
    RunFrames(1);
    EXPECT_NE(prefs->GetString("Inventory").find(R"("count":150)"), std::string::npos);
    for (auto* stored : {"{}", "{broken"}) {
        LogInAgain([&] { prefs->SetString("Inventory", stored); });
        EXPECT_EQ(inventory->GetCoins(), 0) << stored;
    }
}

TEST_F(InventoryServiceTest, ALoginKeepsTheChangesOfItsFrameAndAMandatorySyncIsRepeated) {
    AddCoins(5);
    prefs->SetInt("MandatorySync", 1);
    Service<Inventory>()->Load(/*flushWithServer=*/true);
    EXPECT_EQ(inventory->GetCoins(), 205);
    AnswerWithError();
    EXPECT_EQ(prefs->GetInt("MandatorySync"), 1);
    Answer(State(1, 205));
    EXPECT_EQ(prefs->GetInt("MandatorySync"), 0);
}

TEST_F(InventoryServiceTest, PurchasesAndClaimsAreQueuedOnlyIfTheyCanBeMade) {
    AddCoins(-160);
    EXPECT_EQ(inventory->ApplyInventoryPurchaseOperation("PowerUpHammer"), ClientOperationResult::Succeed);
    EXPECT_EQ(inventory->ApplyInventoryPurchaseOperation("PowerUpHammer"), ClientOperationResult::Fail);
    EXPECT_EQ(inventory->ApplyInventoryPurchaseOperation("Nothing"), ClientOperationResult::Fail);
    EXPECT_EQ(inventory->GetPowerUpCount(Inventory::PowerUpItemID::Hammer), 4);

    inventory->AddRewardBundle({"gift", "LevelUp", {}, {{"Currency", "HardCoin", 20}}});
    EXPECT_EQ(inventory->ApplyRemoveBundleOperation("gift"), ClientOperationResult::Fail);
    EXPECT_EQ(inventory->ApplyClaimBundleOperation("gift", false), ClientOperationResult::Succeed);
    EXPECT_EQ(inventory->ApplyClaimBundleOperation("gift", false), ClientOperationResult::Fail);
    EXPECT_EQ(inventory->GetCoins(), 30);
    EXPECT_EQ(queue->QueueSize(), 3);

    inventory->SendCurrencyUseAnalytics(50, 1, "HardCoin", "buy", "", "moves", "");
    EXPECT_EQ(analytics->events.back(),
              "currency_use currency=HardCoin amount_cur_total=50 amount_cur_free=30 "
              "amount_cur_paid=20 action=buy action_sub2=moves amount_item=1");
}

TEST_F(InventoryServiceTest, OnlyACompleteOrderOfPowerUpsIsTaken) {
    for (std::string order : {"[2,1,3,4]", "[3,1,2]", "[3,1,2,7]"}) {
        Configure(R"("PowerUpsOrder":)" + order);
        sdk->onAppConfigFetched();
        EXPECT_EQ(Inventory::PowerUpIndexMapping()[0], Inventory::PowerUpItemID::Hammer);
    }
    ExpectError("PowerUpsOrder.Length (3) != PowerUpIndexMapping.Count (4)");
    ExpectError("Unknown value (7) in PowerUpsOrder");
}

TEST_F(InventoryServiceTest, TheIntroductionOfAPowerUpFromOneLevelAgoStaysPending) {
    Configure(R"("PowerUpsUnlockLevels":[8,9,12,20])");
    inventory->SetItemCount(ItemType::Progress, "SagaLevel", 10);
    inventory->UnlockPowerUpsFromPastLevels();
    auto tutorials = Service<contracts::IPowerUpsTutorialDataContainer>();
    EXPECT_TRUE(inventory->IsAnyPowerUpUnlocked());
    EXPECT_TRUE(tutorials->IsPowerUpIntroductionShown(0));
    EXPECT_FALSE(tutorials->IsPowerUpIntroductionShown(1));
}

class LifeManagerTest : public server::ServerTest {
protected:
    static Ref<LifeManager> Lives() { return Service<LifeManager>(); }

    static int64_t Now() { return server::ClientOperationManager::ServerUtcTimeSeconds(); }
};

TEST_F(LifeManagerTest, LivesComeBackByTheClockAndKeepThePartAlreadyWaited) {
    struct Case {
        int refillTime, lives;  // The time is in seconds from now.
        float secondsToNext;
    };

    for (auto c :
         {Case{-3000, 4, 600}, Case{-1199, 2, 1}, Case{-900'000, 5, -1}, Case{1000, 2, 2200}, Case{2000, 2, 1200}}) {
        prefs->SetInt("Lives", 2);
        prefs->SetLong("LastRefillTime", Now() + c.refillTime);
        EXPECT_EQ(Lives()->GetLives(/*updateLives=*/true), c.lives) << c.refillTime;
        EXPECT_EQ(Lives()->GetSecondsToNextLife(), c.secondsToNext) << c.refillTime;
    }
    Configure(R"("secondsToLifeRefill":0)");
    RunFrames(1, /*seconds=*/2);
    EXPECT_EQ(Lives()->GetLives(/*updateLives=*/true), 4);
    Configure(R"("maxLives":0)");
    Signals::Send("OnOsprinLoginSuccess");
    EXPECT_EQ(Lives()->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true), 1) << "Nobody could play without any.";
}

TEST_F(LifeManagerTest, TheFirstLostLifeStartsTheTimerAndARefillEndsIt) {
    double fullAt = 0;
    Signals::Connect<contracts::NotificationRequestEvent>(
        [&](contracts::NotificationRequestEvent& e) { fullAt = e.DeliveryTime; });
    Signals::Connect<contracts::NotificationCancelEvent>([&] { fullAt = 0; });
    RunFrames(1, /*seconds=*/500);
    for (int i = 0; i < 6; ++i) Lives()->ConsumeLife();
    EXPECT_FALSE(Lives()->HasAnyKindOfLives());
    EXPECT_EQ(fullAt, Time::Utc() + 5 * 1200);

    auto refill = *Service<parameters::GameParametersBase>()->GetIngameProduct("LifeRefill");
    Lives()->ConsumeLifeRefillProduct(refill, "HardCoin", "home");
    EXPECT_EQ(Lives()->GetVisibleLives(), 0) << "The refill was not bought.";
    inventory->ApplyInventoryPurchaseOperation("LifeRefill");
    Lives()->ConsumeLifeRefillProduct(refill, "HardCoin", "home");
    EXPECT_EQ(Lives()->GetVisibleLives(), 5);
    EXPECT_EQ(inventory->GetCoins(), 188);
    EXPECT_EQ(inventory->GetItemCount(ItemType::Progress, "LifeRefill"), 0);
    EXPECT_EQ(fullAt, 0);
}

TEST_F(LifeManagerTest, ARaisedMaximumLastsUntilItExpiresAndItsLivesStay) {
    Flush();
    Answer(
        State(0, 200, R"("maxLivesOverride":{"maxLives":8,"expiryTime":)" + std::to_string((Now() + 60) * 1000) + "}"));
    LogInAgain();
    Lives()->SeasonPassActivated();
    EXPECT_TRUE(Lives()->IsOverrideMaxLivesActive());
    RunFrames(1, /*seconds=*/61);
    EXPECT_EQ(Lives()->GetLives(/*updateLives=*/true), 8);
    EXPECT_EQ(Lives()->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true), 5);
    EXPECT_FALSE(prefs->HasString("OverrideMaxLives"));
}

TEST_F(LifeManagerTest, UnlimitedTimeFromTheUserDataIsAddedToThatOfTheItem) {
    auto userData = Service<bases::UserDataBase>();
    userData->Set("UnlimitedLivesEnd", (Now() + 1800) * 1000);
    EXPECT_EQ(Lives()->GetUnlimitedLivesTimeLeft(), 1800);
    inventory->AddItem(ItemType::Timed, "UnlimitedLivesTimed", 10, Now() * 1000);
    EXPECT_EQ(Lives()->GetUnlimitedLivesTimeLeft(), 2400);
    RunFrames(1, /*seconds=*/2400);
    EXPECT_FALSE(Lives()->IsUnlimitedLivesEnabled());
    EXPECT_FALSE(userData->HasKey("UnlimitedLivesEnd"));
}

}  // namespace
}  // namespace game::economy

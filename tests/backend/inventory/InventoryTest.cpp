#include "backend/BackendTest.h"
#include "backend/core/Player.h"

namespace game::backend {
namespace {

using Source = records::InventoryItemBundleSourceType;

class BackendInventory : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"configure", "GameParameters", R"({"playerXpThresholds":[{"fromLevel":1,"gainPerLevel":200}],
            "startingInventoryItems":[{"type":"Currency","id":"HardCoin","amount":30}],
            "ingameProducts":[{"productID":"Hammers","itemType":"PowerUp","itemID":"Hammer","amount":3,
                               "costItemID":"HardCoin","costAmount":20}]})"});
        Command({"configure", "RewardConfig", R"({
            "LevelUpRewardThresholds":[{"fromLevel":2,"rewards":[{"items":[{"type":"Currency","id":"HardCoin","amount":5}]}]}],
            "FacebookRewards":[{"items":[{"type":"Currency","id":"HardCoin","amount":100}]}]})"});
        m_me = Register();
    }

    Client m_me;
};

TEST_F(BackendInventory, AWinPaysOnceAndNeverLowersTheLevel) {
    Win(m_me, 7);
    Win(m_me, 7);
    auto state = Win(m_me, 3);
    EXPECT_EQ(Count(state, "SagaLevel"), 8);
    EXPECT_EQ(Count(state, "PlayerXP"), 100);

    state = Apply(m_me, {R"({"type":"SagaLevel","level":8,"stats":{"rewardCoins":12}})"});
    EXPECT_EQ(Count(state, "PlayerLevel"), 2);
    EXPECT_EQ(Count(state, "PlayerXP"), 0);
    EXPECT_EQ(Count(state, "HardCoin"), 42);
    std::string claim = R"({"type":"ClaimBundle","bundleId":"LevelUpChestRewards2"})";
    EXPECT_EQ(Count(Apply(m_me, {claim, claim}), "HardCoin"), 47);
}

TEST_F(BackendInventory, NothingIsSpentThatThePlayerLacks) {
    std::string buy = R"({"type":"InventoryPurchase","productId":"Hammers"})";
    auto state =
        Apply(m_me, {buy, buy, R"({"type":"InventoryWithdraw","itemType":"PowerUp","itemId":"Hammer","amount":4})"});
    EXPECT_EQ(Count(state, "HardCoin"), 10);
    EXPECT_EQ(Count(state, "Hammer"), 3);
}

TEST_F(BackendInventory, AOneTimeRewardIsGrantedOnce) {
    std::string like = R"({"type":"OneTimeReward","rewardType":"FacebookLike"})";
    std::string claim = R"({"type":"ClaimBundle","bundleId":"onetimereward-FacebookLike"})";
    EXPECT_EQ(Count(Apply(m_me, {like, claim, like, claim}), "HardCoin"), 130);
}

TEST(BackendPlayer, BoughtCoinsAreSpentLast) {
    Player player;
    player.Give({"Currency", "HardCoin", 50}, 0);
    player.stock.AddBundle({.Id = "a", .Source = Source::IAP, .Items = {{"Currency", "HardCoin", 100}}});
    player.Claim("a", 0);
    for (auto [spent, paidLeft] : {std::pair{50, 100}, {30, 70}}) {
        ASSERT_TRUE(player.stock.Take("Currency", "HardCoin", spent));
        EXPECT_EQ(player.stock.Count("Currency", "HardCoinPaid"), paidLeft);
    }
}

TEST(BackendPlayer, UnlimitedLivesAddUpUntilTheyRunOut) {
    Player player;
    for (auto [claimedAt, end] : {std::pair{1000, 1600}, {1300, 2200}, {5000, 5600}}) {
        player.stock.AddBundle({.Id = "a", .Items = {{"Progress", "UnlimitedLives", 10}, {"Avatar", "12", 1}}});
        player.Claim("a", claimedAt * 1000);
        EXPECT_EQ(player.stock.Count("Timed", "UnlimitedLivesTimed"), end);
    }
    EXPECT_TRUE(player.stock.items.empty());
    EXPECT_EQ(player.unlockedAvatars, std::vector{12});
}

}  // namespace
}  // namespace game::backend

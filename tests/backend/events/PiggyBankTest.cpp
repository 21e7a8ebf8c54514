#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class PiggyBankKind : public BackendTest {
protected:
    void Begin(const std::string& members) {
        Command({"events", "piggybank"});
        Command(
            {"schedule", "piggybank",
             R"({"record":{"requiredSagaLevel":1,"allowPurchaseThreshold":60,"piggyCapacity":200)" + members + "}}"});
        Command({"event", "piggybank", "48"});
        m_me = Register();
        m_level = 0;
        m_id = TextIn(Bank(Apply(m_me)), "id");
    }

    static Json Bank(const Json& state) { return state["piggyBankEvents"][0]; }

    static int Balance(const Json& state) { return CountIn(Bank(state)["progress"], "balance"); }

    Json Drop(int coins) {
        return Apply(
            m_me, {R"({"type":"SagaLevel","level":)" + std::to_string(++m_level) + R"(,"eventScores":[{"eventId":")" +
                   m_id + R"(","score":)" + std::to_string(coins) + "}]}"});
    }

    // Returns the coins that the purchase pays.
    int Buy(const std::string& purchaseId) {
        Post(m_me, "store/purchase",
             R"({"purchaseId":")" + purchaseId + R"(","product":"piggy_bank","properties":{"event_id":")" + m_id +
                 "\"}}");
        return CountIn(BundleIn(Apply(m_me), "iap-" + purchaseId)["items"][0], "amount");
    }

    void PassTheEnd() {
        m_now += 3 * DAY;
        Renew(m_me);
    }

    Client m_me;
    int m_level = 0;
    std::string m_id;
};

TEST_F(PiggyBankKind, PaysItsBalanceOnceAndFillsAgain) {
    Begin("");
    EXPECT_EQ(Balance(Drop(90)), 90);
    for (int repeat = 0; repeat < 2; ++repeat) EXPECT_EQ(Buy("a"), 90);
    EXPECT_EQ(Balance(Apply(m_me)), 0);
    EXPECT_EQ(CountIn(Bank(Apply(m_me))["progress"], "purchaseCount"), 1);
    EXPECT_EQ(Balance(Drop(500)), 200) << "It is full.";
}

TEST_F(PiggyBankKind, ThatIsTooLightPaysTheProductAndKeepsItsCoins) {
    Begin("");
    Drop(59);
    EXPECT_EQ(Buy("a"), 200);
    EXPECT_EQ(Balance(Apply(m_me)), 59);
}

TEST_F(PiggyBankKind, EndsWithTheLastPurchaseThatItsLimitAllows) {
    Begin(R"(,"purchaseLimit":1)");
    Drop(70);
    EXPECT_EQ(Buy("a"), 70);
    EXPECT_EQ(Balance(Drop(80)), 0);
    ClaimBundle(m_me, m_id + "_final");
    EXPECT_FALSE(Bank(Apply(m_me)));
}

TEST_F(PiggyBankKind, StaysAfterItsEndOnlyIfItCanBeBought) {
    for (int coins : {59, 60}) {
        Begin("");
        Drop(coins);
        PassTheEnd();
        bool isListed = TextIn(Bank(Apply(m_me)), "id") == m_id;
        EXPECT_EQ(isListed, coins == 60);
    }
    ClaimBundle(m_me, m_id + "_final");
    EXPECT_EQ(Buy("late"), 60) << "The store has credited it after the event has gone.";
}

TEST_F(PiggyBankKind, ThatIsTooLightKeepsItsCoinsWhenTheClockWasAhead) {
    Begin("");
    Drop(40);
    for (int days : {5, 40}) {
        m_now += days * DAY;
        Renew(m_me);
        Apply(m_me);
        m_now -= days * DAY;
        EXPECT_EQ(Balance(Apply(m_me)), 40) << days;
    }
}

}  // namespace
}  // namespace game::backend

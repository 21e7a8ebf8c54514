#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class OfferChains : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "rolling"});
        Command({"schedule", "rolling", R"({"record":{"requiredSagaLevel":1}})"});
        Command({"event", "rolling", "48"});
        m_me = Register();
        m_id = TextIn(Chain(Apply(m_me)), "id");
    }

    static Json Chain(const Json& state) { return state["rollingOfferEvents"][0]; }

    // Returns how many offers of the chain were taken.
    std::size_t Claim(int index) {
        auto operation =
            R"({"type":"ClaimFreeOffer","eventId":")" + m_id + R"(","offerIndex":)" + std::to_string(index);
        return Chain(Apply(m_me, {operation + "}"}))["purchases"].Size();
    }

    std::size_t Buy(const std::string& purchaseId, const std::string& product, int index) {
        Post(m_me, "store/purchase",
             R"({"purchaseId":")" + purchaseId + R"(","product":")" + product + R"(","properties":{"event_id":")" +
                 m_id + R"(","offer_index":")" + std::to_string(index) + "\"}}");
        auto state = Apply(m_me);
        EXPECT_GT(CountIn(BundleIn(state, "iap-" + purchaseId)["items"][0], "amount"), 0) << "Each purchase pays.";
        return Chain(state)["purchases"].Size();
    }

    Client m_me;
    std::string m_id;
};

TEST_F(OfferChains, OnlyTheNextOfferIsOpenAndEachCountsOnce) {
    for (int closed : {-1, 2, 99}) EXPECT_EQ(Claim(closed), 0u);
    EXPECT_EQ(Buy("early", "chain_1", 1), 0u);
    for (int repeat = 0; repeat < 2; ++repeat) EXPECT_EQ(Claim(0), 1u);
    EXPECT_EQ(Claim(1), 1u) << "It is not free.";
    EXPECT_EQ(Buy("wrong", "chain_2", 1), 1u);
    EXPECT_EQ(Buy("a", "chain_1", 1), 2u);
    EXPECT_EQ(Buy("b", "chain_1", 1), 2u) << "It is sold out.";
    EXPECT_EQ(Claim(2), 3u);
}

TEST_F(OfferChains, AFreeGiftHoldsWhatTheGameShowsAlsoIfAnOperatorChangesIt) {
    Post(m_me, "configuration", "{}");
    Command({"configure", "ShopConfig", R"({"FreeProducts":[{"productId":"chain_gift_1","bundleItems":[
        {"type":"Currency","itemID":"HardCoin","amount":1}]}]})"});
    int hammers = Count(Apply(m_me), "Hammer");
    Claim(0);
    EXPECT_EQ(Count(Apply(m_me), "Hammer"), hammers + 1);
}

TEST_F(OfferChains, FreeGiftsThatWereBoughtOutlastTheChain) {
    Claim(0);
    m_now += 49 * HOUR;
    Renew(m_me);
    auto isListed = [&](const Json& state) { return TextIn(Chain(state), "id") == m_id; };
    EXPECT_FALSE(isListed(Apply(m_me))) << "Nothing was bought.";
    EXPECT_EQ(Buy("from-the-open-store", "chain_1", 1), 2u);
    for (int gift : {2, 3}) EXPECT_EQ(Claim(gift), gift + 1u);
    EXPECT_FALSE(isListed(ClaimBundle(m_me, m_id + "_final")));
}

}  // namespace
}  // namespace game::backend

#include "backend/store/Store.h"

#include "backend/BackendTest.h"

namespace game::backend {
namespace {

class Store : public BackendTest {
protected:
    // Returns the bundle that waits for the player then.
    Json Buy(Client& from, const std::string& id, const std::string& configuration = "") {
        Post(from, "store/purchase",
             R"({"purchaseId":")" + id + R"(","product":"coins_550","properties":{"configuration":")" + configuration +
                 "\"}}");
        return BundleIn(Apply(from), "iap-" + id);
    }

    void Fill(const std::string& items) {
        Command(
            {"configure", "ShopConfig", R"({"Products":[{"productId":"coins_550","bundleItems":[)" + items + "]}]}"});
    }
};

// A phone leaves the order to its next player, but the former one goes on at a tablet.
TEST_F(Store, AnOrderThatTwoPlayersAskForIsPaidOnce) {
    for (std::string id : {"claimed", "waiting"}) {
        auto former = Register(), next = Register();
        Post(former, "store/order", R"({"purchaseId":")" + id + R"(","product":"coins_550"})");
        EXPECT_TRUE(Buy(former, id));
        if (id == "claimed") ClaimBundle(former, "iap-claimed");
        for (int repeat = 0; repeat < 2; ++repeat) EXPECT_EQ(static_cast<bool>(Buy(next, id)), id == "waiting");
        EXPECT_FALSE(BundleIn(Apply(former), "iap-" + id));
        EXPECT_EQ(Post(former, "store/catalog")["orders"].Size(), 0u);
    }
}

TEST_F(Store, EachDevicePaysWhatItShows) {
    auto me = Register();
    auto coins = [&](const std::string& id, const std::string& configuration) {
        return Buy(me, id, configuration)["items"][0]["amount"].AsInt();
    };
    auto phone = TextIn(Post(me, "configuration"), "signature");
    Fill(R"({"type":"Currency","itemID":"HardCoin","amount":400})");
    auto tablet = TextIn(Post(me, "configuration"), "signature");
    EXPECT_EQ(coins("a", phone), 550);
    EXPECT_EQ(coins("b", tablet), 400);
    Fill("");
    Post(me, "configuration");
    EXPECT_EQ(coins("c", phone), 550);
    EXPECT_EQ(coins("d", ""), 1450) << "The pack is empty now, but the best one of its price tells the rate.";
}

}  // namespace
}  // namespace game::backend

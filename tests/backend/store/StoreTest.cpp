#include "backend/store/Store.h"

#include "backend/BackendTest.h"

namespace game::backend {
namespace {

class Store : public BackendTest {
protected:
    Json Buy(Client& from, const std::string& members = "") {
        Post(from, "store/purchase", R"({"purchaseId":"a","product":"coins_550")" + members + "}");
        return BundleIn(Apply(from), "iap-a");
    }
};

// A phone leaves the order to its next player, but the former one goes on at a tablet.
TEST_F(Store, AnOrderThatTwoPlayersAskForIsPaidOnce) {
    for (bool isClaimedFirst : {true, false}) {
        m_backend = std::make_unique<Backend>("");
        auto former = Register(), next = Register();
        Post(former, "store/order", R"({"purchaseId":"a","product":"coins_550"})");
        EXPECT_TRUE(Buy(former));
        if (isClaimedFirst) ClaimBundle(former, "iap-a");
        for (int repeat = 0; repeat < 2; ++repeat) EXPECT_EQ(bool(Buy(next)), !isClaimedFirst);
        EXPECT_FALSE(BundleIn(Apply(former), "iap-a"));
        EXPECT_EQ(Post(former, "store/catalog")["orders"].Size(), 0u);
    }
}

}  // namespace
}  // namespace game::backend

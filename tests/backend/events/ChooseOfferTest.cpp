#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class ChooseOfferKind : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "choose"});
        Command({"schedule", "choose", R"({"record":{"requiredSagaLevel":1}})"});
        Command({"event", "choose", "48"});
        m_me = Register();
        m_id = TextIn(Offers(Apply(m_me)), "id");
    }

    static Json Offers(const Json& state) { return state["chooseBundleEvents"][0]; }

    // How many sets were taken.
    static std::size_t TakenIn(const Json& state) {
        std::string text(Offers(state)["state"]["ChooseBundle"].AsText());
        if (text.empty()) return 0;
        Json kept = Json::Parse(text);
        return Json::Parse(kept["PurchasedOffersHistory"].AsText()).Size();
    }

    Json Buy(const std::string& product) {
        Post(m_me, "store/purchase",
             R"({"purchaseId":")" + product + R"(","product":")" + product + R"(","properties":{"event_id":")" + m_id +
                 "\"}}");
        auto state = Apply(m_me);
        EXPECT_GT(CountIn(BundleIn(state, "iap-" + product)["items"][0], "amount"), 0) << "Each purchase pays.";
        return state;
    }

    Client m_me;
    std::string m_id;
};

TEST_F(ChooseOfferKind, APurchaseThatIsCreditedLateDoesNotTakeTheNextSet) {
    auto gift = R"({"type":"ChooseBundleFree","productId":"pick_gift","eventId":")" + m_id + "\"}";
    EXPECT_EQ(TakenIn(Apply(m_me, {gift})), 1u);
    EXPECT_EQ(TakenIn(Buy("pick_7")), 1u) << "This card was beside the gift.";
    EXPECT_EQ(TakenIn(Buy("pick_1")), 2u);
}

// The operator has replaced the offers several times, but this device has not heard of it: either the network lost the
// answers, or only another device was used.
TEST_F(ChooseOfferKind, AFreeCardOfOffersThatTheServerHasLongReplacedIsPaid) {
    Client phone = m_me;
    for (bool isPhoneUsed : {false, true}) {
        SCOPED_TRACE(isPhoneUsed);
        auto before = Apply(m_me);
        auto gift = R"({"type":"ChooseBundleFree","productId":"pick_gift","eventId":")" + TextIn(Offers(before), "id");
        int64_t lastAnswer = m_me.stateTime;
        for (int replaced = 0; replaced < 6; ++replaced) {
            m_now += MINUTE;
            Command({"event", "choose", "48"});
            Apply(isPhoneUsed ? phone : m_me);
            m_me.stateTime = lastAnswer;
        }
        EXPECT_EQ(Count(Apply(m_me, {gift + "\"}"}), "Hammer"), Count(before, "Hammer") + 1);
    }
}

}  // namespace
}  // namespace game::backend

#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class HideawayKind : public BackendTest {
protected:
    void SetUp() override {
        Command({"events", "hideaway"});
        Command({"schedule", "hideaway", R"({"record":{"requiredSagaLevel":1}})"});
        Command({"event", "hideaway", "48"});
        m_me = Register();
        m_id = TextIn(Apply(m_me)["hideawayEvents"][0], "id");
    }

    Json Reach(int gate) {
        return Apply(m_me, {R"({"type":"EventState","eventId":")" + m_id +
                            R"(","state":{"HatchlingHideaway":"{\"TotalScore\":9,\"CurrentRound\":)" +
                            std::to_string(gate) + R"(}"}})"});
    }

    Json Open(int chest) {
        return Apply(m_me, {R"({"type":"HatchlingHideaway","claim":true,"eventId":")" + m_id + R"(","rewardIndex":)" +
                            std::to_string(chest) + "}"});
    }

    std::string Chest(int gate) const { return "hideaway_" + m_id + "_" + std::to_string(gate); }

    Client m_me;
    std::string m_id;
};

TEST_F(HideawayKind, PaysEachChestOnceAndOnlyBehindAnOpenGate) {
    EXPECT_FALSE(BundleIn(Open(0), Chest(0)));
    Reach(1);
    EXPECT_FALSE(BundleIn(Open(1), Chest(1)));
    EXPECT_TRUE(BundleIn(Open(0), Chest(0)));
    ClaimBundle(m_me, Chest(0));
    EXPECT_FALSE(BundleIn(Open(0), Chest(0)));
}

TEST_F(HideawayKind, EndsBeforeItsTimeAfterTheLastChest) {
    Reach(5);
    for (int gate = 0; gate < 5; ++gate) {
        EXPECT_FALSE(BundleIn(Open(gate), m_id + "_final") && gate < 4);
        ClaimBundle(m_me, Chest(gate));
    }
    EXPECT_TRUE(ClaimBundle(m_me, m_id + "_final")["hideawayEvents"].Items().empty());
}

TEST_F(HideawayKind, StaysAfterItsEndUntilThePlayerHasLeftIt) {
    Reach(1);
    m_now += 3 * DAY;
    Renew(m_me);
    EXPECT_TRUE(BundleIn(Apply(m_me), m_id + "_final"));
    EXPECT_TRUE(BundleIn(Open(0), Chest(0)));
    ClaimBundle(m_me, Chest(0));
    EXPECT_EQ(TextIn(Apply(m_me)["hideawayEvents"][0], "id"), m_id);
    EXPECT_NE(TextIn(ClaimBundle(m_me, m_id + "_final")["hideawayEvents"][0], "id"), m_id);
}

TEST_F(HideawayKind, ComesBackForAGateThatAnotherDeviceHadOpenedWithoutANetwork) {
    Reach(0);
    m_now += 3 * DAY;
    Renew(m_me);
    Apply(m_me);
    ASSERT_NE(TextIn(ClaimBundle(m_me, m_id + "_final")["hideawayEvents"][0], "id"), m_id);
    EXPECT_EQ(TextIn(Reach(1)["hideawayEvents"][0], "id"), m_id);
    EXPECT_TRUE(BundleIn(Open(0), Chest(0)));
    ClaimBundle(m_me, Chest(0));
    EXPECT_NE(TextIn(ClaimBundle(m_me, m_id + "_final")["hideawayEvents"][0], "id"), m_id);
    EXPECT_NE(TextIn(Reach(1)["hideawayEvents"][0], "id"), m_id);
}

}  // namespace
}  // namespace game::backend

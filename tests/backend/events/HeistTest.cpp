#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class HeistKind : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        auto node = [](const char* level, const char* type, const char* coins) {
            return std::string(R"({"level":)") + level + R"(,"nodeType":")" + type +
                   R"(","rewards":[{"type":"Currency","id":"HardCoin","amount":)" + coins + "}]}";
        };
        Command({"events", "heist"});
        Command({"schedule", "heist",
                 R"({"record":{"requiredSagaLevel":1,"rounds":[{"roundEndType":"Recycle","paths":[{"nodes":[)" +
                     node("1", "RewardChoice", "10") + "," + node("3", "RewardChoice", "20") +
                     R"(,{"level":4,"nodeType":"CrossRoad"}]},{"nodes":[)" + node("6", "Final", "30") +
                     R"(]},{"nodes":[)" + node("5", "RewardChoice", "40") + "," + node("7", "Final", "50") +
                     "]}]}]}}"});
        Command({"event", "heist", "24"});
        m_me = Register();
        m_id = TextIn(Apply(m_me)["heistEvents"][0], "id");
    }

    Json Stand(int score, const std::string& more = "") {
        return Apply(m_me, {R"({"type":"EventState","eventId":")" + m_id +
                            R"(","state":{"NimbraHeist":"{\"TotalScore\":9,\"CurrentScore\":)" + std::to_string(score) +
                            more + "}\"}}"});
    }

    int Claim(int path, int node) {
        auto bundle = "_0-" + std::to_string(path) + "-" + std::to_string(node);
        auto state = Apply(m_me, {R"({"type":"HeistClaim","eventId":")" + m_id + R"(","roundIndex":0,"pathIndex":)" +
                                  std::to_string(path) + R"(,"nodeIndex":)" + std::to_string(node) + "}"});
        int coins = CountIn(BundleIn(state, m_id + bundle)["items"][0], "amount");
        ClaimBundle(m_me, m_id + bundle);
        return coins;
    }

    Client m_me;
    std::string m_id;
};

TEST_F(HeistKind, PaysEachNodeOnceInAPassAndOnlyWhereThePlayerHasBeen) {
    Stand(2);
    EXPECT_EQ(Claim(0, 0), 10);
    EXPECT_EQ(Claim(0, 0), 0);
    EXPECT_EQ(Claim(0, 1), 20) << "The claim may come before the state.";
    EXPECT_EQ(Claim(0, 2), 0) << "A crossroad has no reward.";
    EXPECT_EQ(Claim(1, 0), 0) << "That is too far ahead.";
    Stand(1, R"(,\"RecycleCount\":1)");
    EXPECT_EQ(Claim(0, 0), 10) << "The round has begun again.";
}

TEST_F(HeistKind, WhatIsStillCarriedAtTheEndWaitsInTheFinalBundle) {
    Stand(5, R"(,\"CrossroadPathChoice\":[{\"NodeLevel\":4,\"PathIndex\":2}])");
    EXPECT_EQ(Claim(0, 0), 10);
    auto state = Apply(m_me, {R"({"type":"HeistConclude","eventId":")" + m_id + "\"}"});
    auto bundle = BundleIn(state, m_id + "_final");
    int coins = 0;
    for (auto& item : bundle["items"].Items()) coins += CountIn(item, "amount");
    EXPECT_EQ(coins, 20 + 40);
    ClaimBundle(m_me, m_id + "_final");
    EXPECT_EQ(Apply(m_me)["heistEvents"].Size(), 0u);
}

}  // namespace
}  // namespace game::backend

#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class Kite : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "kite"});
        Command({"event", "kite", "72"});
        m_me = Register();
        Command({"set", m_me.tag, "Progress", "SagaLevel", "41"});
        m_id = TextIn(EventIn(Apply(m_me)), "id");
    }

    static Json EventIn(const Json& state) { return state["kiteEvents"][0]; }

    void WinLevels(int count) {
        for (int i = 0; i < count; ++i) Win(m_me, static_cast<int>(Count(Apply(m_me), "SagaLevel")));
    }

    Json Launch(int score) {
        return Apply(
            m_me, {R"({"type":"KiteScoreSubmit","eventId":")" + m_id + R"(","score":)" + std::to_string(score) + "}"});
    }

    Client m_me;
    std::string m_id;
};

TEST_F(Kite, ALaunchPaysTheChestsThatItReachesAndOpensTheLeaderboard) {
    WinLevels(2);
    auto state = Launch(25);
    EXPECT_EQ(EventIn(state)["score"].AsInt(), 25);
    EXPECT_TRUE(BundleIn(state, m_id + "_0"));
    EXPECT_FALSE(EventIn(state)["leaderboard"]);
    WinLevels(7);
    state = Launch(170);
    EXPECT_EQ(EventIn(state)["score"].AsInt(), 195);
    EXPECT_TRUE(BundleIn(state, m_id + "_2"));
    EXPECT_EQ(EventIn(state)["leaderboard"]["players"].Size(), 20u);

    m_now += 4 * DAY;
    Renew(m_me);
    EXPECT_GT(BundleIn(Apply(m_me), m_id + "_final")["items"].Size(), 0u);
}

TEST_F(Kite, AFlightIsWorthNoMoreThanTheWinsSinceTheLastLaunch) {
    EXPECT_EQ(EventIn(Launch(1000))["score"].AsInt(), 0);
    WinLevels(3);
    EXPECT_EQ(EventIn(Launch(1000))["score"].AsInt(), 45);
    EXPECT_EQ(EventIn(Launch(10))["score"].AsInt(), 45);
}

TEST_F(Kite, ALaunchDuringTheEventCountsWhenItArrivesLater) {
    auto during = std::to_string(m_now + MINUTE);
    m_now += 4 * DAY;
    Renew(m_me);
    Apply(m_me);
    Json body = Json::Parse(R"({"operations":[
        {"type":"SagaLevel","level":41,"id":1,"timestamp":)" +
                            during + R"(},
        {"type":"KiteScoreSubmit","score":10,"id":2,"timestamp":)" +
                            during + R"(,"eventId":")" + m_id + "\"}]}");
    auto state = Post(m_me, "operation/apply", body.Write());
    EXPECT_EQ(TextIn(EventIn(state), "id"), m_id);
    EXPECT_EQ(EventIn(state)["score"].AsInt(), 10);
}

}  // namespace
}  // namespace game::backend

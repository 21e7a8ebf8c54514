#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class RiverRush : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "riverrush"});
        Command({"schedule", "riverrush", R"({"opponents":{"minutesForLevel":[10000,10000,10000,10000]}})"});
        Command({"event", "riverrush", "72"});
        m_me = Register();
        Command({"set", m_me.tag, "Progress", "SagaLevel", "61"});
        m_id = TextIn(EventIn(Apply(m_me)), "id");
    }

    static Json EventIn(const Json& state) { return state["reverOzuzEvents"][0]; }

    Json Send(const std::string& type, const std::string& members = "") {
        return Apply(m_me, {R"({"type":")" + type + R"(","eventId":")" + m_id + "\"" + members + "}"});
    }

    Json Claim(int gift) { return Send("ReverOzuzReward", R"(,"rewardIndex":)" + std::to_string(gift)); }

    Json WinLevels(int count) {
        Json state;
        for (int i = 0; i < count; ++i) {
            auto level = std::to_string(Count(Apply(m_me), "SagaLevel"));
            state = Apply(m_me, {R"({"type":"SagaLevel","level":)" + level + R"(,"eventScores":[{"eventId":")" + m_id +
                                 R"(","score":1}]})"});
        }
        return state;
    }

    Client m_me;
    std::string m_id;
};

TEST_F(RiverRush, WinsCountOnlyForWhoeverCrossesAndALossCostsAllStones) {
    EXPECT_EQ(EventIn(WinLevels(1))["score"].AsInt(), 0);
    EXPECT_TRUE(EventIn(Send("ReverOzuzOptIn"))["optedIn"].AsBool());
    auto evt = EventIn(WinLevels(2));
    EXPECT_EQ(evt["score"].AsInt(), 2);
    EXPECT_EQ(evt["position"].AsInt(), 1);
    EXPECT_EQ(evt["leaderboard"]["players"].Size(), 5u);
    evt = EventIn(Send("NotifyLevelFail", R"(,"sagaLevel":0)"));
    EXPECT_EQ(evt["score"].AsInt(), 0);
    EXPECT_FALSE(evt["optedIn"].AsBool());
    EXPECT_EQ(EventIn(WinLevels(1))["score"].AsInt(), 0);
}

TEST_F(RiverRush, OneGiftIsPaidForEachRiverAndTheLastOnesRepeat) {
    for (int round = 0; round < 5; ++round) {
        Send("ReverOzuzOptIn");
        int stones = std::min(3 + 2 * round, 7);
        EXPECT_FALSE(BundleIn((WinLevels(stones - 1), Claim(1)), m_id + "_round" + std::to_string(round)));
        EXPECT_EQ(EventIn(WinLevels(3))["score"].AsInt(), stones) << "Nobody climbs beyond the top.";
        auto state = (Claim(7), Claim(1), Claim(1));
        EXPECT_TRUE(BundleIn(state, m_id + "_round" + std::to_string(round)));
        EXPECT_EQ(EventIn(state)["round"].AsInt(), round + 1);
        EXPECT_EQ(EventIn(state)["effectiveRound"].AsInt(), std::min(round + 1, 2));
        EXPECT_EQ(EventIn(state)["score"].AsInt(), 0);
    }
}

TEST_F(RiverRush, OpponentsClimbFallAndTakeGiftsUntilThePlayerArrives) {
    Command({"schedule", "riverrush", R"({"opponents":{"minutesForLevel":[4,10000,10000,10000]},"record":{"rounds":[
        {"levels":7,"rewards":[[],[],[]]},{"levels":3,"rewards":[[]]}]}})"});
    Send("ReverOzuzOptIn");
    int stones = 0;
    bool hasClimbed = false, hasFallen = false;
    Json evt;
    for (int i = 0; i < 2000 && !(evt = EventIn(Apply(m_me)))["claimedAlready"].Size(); ++i) {
        int now = 0;
        for (auto& player : evt["leaderboard"]["players"].Items()) now = std::max(now, CountIn(player, "score"));
        hasClimbed |= now > stones;
        hasFallen |= now < stones;
        stones = now;
        m_now += MINUTE;
        if (i % 30 == 0) Renew(m_me);
    }
    EXPECT_TRUE(hasClimbed && hasFallen);
    ASSERT_EQ(evt["claimedAlready"].Size(), 1u);
    EXPECT_EQ(evt["leaderboard"]["players"][0]["score"].AsInt(), 7);
    WinLevels(7);
    auto taken = static_cast<int>(evt["claimedAlready"][0].AsInt());
    EXPECT_EQ(EventIn(Claim(taken))["round"].AsInt(), 0);
    EXPECT_EQ(EventIn(Claim((taken + 1) % 3))["round"].AsInt(), 1);
}

TEST_F(RiverRush, TheEndPaysAGiftThatWasWonButNotChosen) {
    Send("ReverOzuzOptIn");
    WinLevels(3);
    m_now += 4 * DAY;
    Renew(m_me);
    EXPECT_GT(BundleIn(Apply(m_me), m_id + "_final")["items"].Size(), 0u);
}

TEST_F(RiverRush, AGiftIsPaidOnceAlsoIfAnotherDeviceHasSeenTheEndBeforeTheWinsArrive) {
    Send("ReverOzuzOptIn");
    auto time = std::to_string(m_now + MINUTE);
    m_now += 4 * DAY;
    Renew(m_me);
    Apply(m_me);
    ClaimBundle(m_me, m_id + "_final");
    auto win = [&](int level) {
        return R"({"type":"SagaLevel","timestamp":)" + time + R"(,"level":)" + std::to_string(level) +
               R"(,"eventScores":[{"eventId":")" + m_id + R"(","score":1}]})";
    };
    auto choose = R"({"type":"ReverOzuzReward","timestamp":)" + time + R"(,"rewardIndex":2,"eventId":")" + m_id + "\"}";
    auto state = Apply(m_me, {win(61), win(62), win(63), choose});
    EXPECT_GT(BundleIn(state, m_id + "_final")["items"].Size(), 0u);
    EXPECT_FALSE(BundleIn(state, m_id + "_round0"));
    EXPECT_FALSE(BundleIn(ClaimBundle(m_me, m_id + "_final"), m_id + "_final"));
}

}  // namespace
}  // namespace game::backend

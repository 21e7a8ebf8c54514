#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

class ExpertKind : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_now = MONDAY + 9 * HOUR;
        Command({"events", "expert,expertnext"});
        Command({"schedule", "expert", R"({"periodHours":48,"lengthHours":24,"offsetHours":8,
            "record":{"requiredSagaLevel":1,"manualClaiming":true,
                      "rewards":[{"price":5,"items":[{"type":"Currency","id":"HardCoin","amount":70}]}]}})"});
        m_me = Register();
    }

    // The server lists the kinds by name, so the running challenge may be the second one.
    Json Today() {
        auto state = Apply(m_me);
        for (auto& ev : state["expertModeEvents"].Items())
            if (ev["start"].AsInt() <= m_now && m_now < ev["end"].AsInt()) return ev;
        return {};
    }

    Json End(int index, bool isWon) {
        Apply(m_me, {R"({"type":"ExpertModeLevel","eventId":")" + TextIn(Today(), "id") + R"(","result":)" +
                     (isWon ? "\"Success\"" : "1") + R"(,"levelIndex":)" + std::to_string(index) + "}"});
        return Today();
    }

    void WinAll() {
        for (int level = 0; level < 5; ++level) End(level, true);
    }

    void WinChest() {
        auto id = TextIn(Today(), "id");
        WinAll();
        ClaimBundle(m_me, id + "_0");
    }

    void Sleep(int64_t time) {
        m_now += time;
        Renew(m_me);
    }

    int Streak() { return CountIn(Apply(m_me)["profile"]["expertModeData"], "currentStreak"); }

    Client m_me;
};

TEST_F(ExpertKind, ALostLevelBeginsTheRunAgainAndTheFifthWinBringsTheChestOnce) {
    EXPECT_EQ(End(0, true)["score"].AsInt(), 1);
    EXPECT_EQ(End(3, true)["score"].AsInt(), 1) << "It has not come so far.";
    EXPECT_EQ(End(1, false)["score"].AsInt(), 0);
    for (int repeat = 0; repeat < 2; ++repeat) WinAll();
    auto chest = TextIn(Today(), "id") + "_0";
    EXPECT_EQ(BundleIn(Apply(m_me), chest)["items"][0]["amount"].AsInt(), 70);
    ClaimBundle(m_me, chest);
    EXPECT_FALSE(Today());
    EXPECT_FALSE(BundleIn(Apply(m_me), chest));
    EXPECT_EQ(Apply(m_me)["expertModeEvents"].Size(), 1u) << "The next challenge is known.";
}

TEST_F(ExpertKind, EachDayHasTheNextLevelsAndADayWithoutAChestEndsTheStreak) {
    auto first = Today()["levelsToPlay"];
    ASSERT_EQ(first.Size(), 5u);
    WinChest();
    EXPECT_EQ(Streak(), 1);
    Sleep(DAY);
    EXPECT_NE(Today()["levelsToPlay"], first);
    EXPECT_EQ(Streak(), 1);
    WinChest();
    EXPECT_EQ(Streak(), 2);
    Sleep(2 * DAY);
    EXPECT_EQ(Streak(), 0);
    WinChest();
    EXPECT_EQ(Streak(), 1);
    EXPECT_EQ(CountIn(Apply(m_me)["profile"]["expertModeData"], "bestStreak"), 2);
}

TEST_F(ExpertKind, ALevelThatWasBegunInTimeCountsAfterTheEnd) {
    auto id = TextIn(Today(), "id");
    for (int level = 0; level < 4; ++level) End(level, true);
    auto win = R"({"type":"ExpertModeLevel","result":"Success","levelIndex":4,"eventId":")" + id + "\"}";
    auto state = [&](const char* inProgress) {
        return R"({"type":"EventState","eventId":")" + id +
               R"(","state":{"ExpertMode":"{\"PlayerJoinedTime\":1,\"LevelInProgress\":)" + inProgress + "}\"}}";
    };
    Apply(m_me, {state("1")});
    Sleep(DAY);
    Apply(m_me);  // It ends the challenge.
    EXPECT_TRUE(BundleIn(Apply(m_me, {win, state("0")}), id + "_0"));
    EXPECT_EQ(Streak(), 1);
}

TEST_F(ExpertKind, ALostRunThatThePlayerGivesUpEndsTheChallenge) {
    End(0, false);
    Apply(m_me, {R"({"type":"EventState","eventId":")" + TextIn(Today(), "id") +
                 R"(","state":{"ExpertMode":"{\"PlayerJoinedTime\":1,\"LostRunDismissed\":1}"}})"});
    EXPECT_FALSE(Today());
}

}  // namespace
}  // namespace game::backend

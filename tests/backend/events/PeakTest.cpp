#include "backend/BackendTest.h"
#include "backend/core/Feature.h"
#include "engine/scene/Content.h"

namespace game::backend {
namespace {

class PeakKind : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "peak"});
        Command({"schedule", "peak", R"({"mostPointsOfLevel":0})"});
        m_me = Register();
    }

    static Json Peak(const Json& state) { return state["nimbraPeakEvents"][0]; }

    Json Win(int points = 1) {
        auto id = TextIn(Peak(Apply(m_me)), "id");
        return Apply(m_me,
                     {R"({"type":"NimbraPeakLevel","levelNumber":1,"seasonId":")" + id +
                      R"(","eventScores":[{"eventId":")" + id + R"(","score":)" + std::to_string(points) + "}]}"});
    }

    const int m_lastLevel =
        static_cast<int>(Json::Parse(Content::Read("LevelPack/LevelList.json").value())["levelList"].Size());
    Client m_me;
};

TEST_F(PeakKind, IsKnownBeforeThePlayerHasWonTheLastLevel) {
    EXPECT_FALSE(Peak(BackendTest::Win(m_me, m_lastLevel - 160)));
    auto peak = Peak(BackendTest::Win(m_me, m_lastLevel - 60));
    EXPECT_EQ(peak["maxSagaLevel"].AsInt(), m_lastLevel);
}

TEST_F(PeakKind, ItsLevelsGiveExperienceAndNoChestsOfTheSaga) {
    auto before = BackendTest::Win(m_me, m_lastLevel);
    auto after = Win();
    EXPECT_EQ(Count(after, "SagaLevel"), m_lastLevel + 1);
    EXPECT_NE(Count(after, "PlayerXP"), Count(before, "PlayerXP"));
    EXPECT_EQ(Peak(after)["score"].AsInt(), 1);
    EXPECT_EQ(after["profile"]["nimbraPeakScore"].AsInt(), 1);
}

TEST_F(PeakKind, TheFirstPlaceWearsTheCrownUntilTheNextPeakEnds) {
    BackendTest::Win(m_me, m_lastLevel);
    auto end = Peak(Win(/*points=*/1000))["end"].AsInt();
    m_now = end + MINUTE;
    Renew(m_me);
    auto state = Apply(m_me);
    EXPECT_GT(state["profile"]["nimbraPeakData"]["crownExpiryTimes"][0].AsInt(), end + 6 * DAY);
    auto id = TextIn(Peak(state), "id");
    EXPECT_GT(BundleIn(state, id + "_final")["items"].Size(), 0u);
    auto next = Peak(ClaimBundle(m_me, id + "_final"));
    EXPECT_EQ(next["start"].AsInt(), end);
    EXPECT_EQ(next["end"].AsInt(), state["profile"]["nimbraPeakData"]["crownExpiryTimes"][0].AsInt());
}

TEST_F(PeakKind, GoesOnRightAfterAnOperatorsPeak) {
    auto regular = Peak(BackendTest::Win(m_me, m_lastLevel));
    Command({"event", "peak", "1"});
    Apply(m_me);
    m_now += 2 * 60 * MINUTE;
    Renew(m_me);
    auto next = Peak(Apply(m_me));
    EXPECT_EQ(next["start"].AsInt(), m_now - 60 * MINUTE);
    EXPECT_EQ(next["end"], regular["end"]);
}

}  // namespace
}  // namespace game::backend

#include "backend/BackendTest.h"
#include "backend/core/Feature.h"

namespace game::backend {
namespace {

struct Case {
    const char *kind, *list;
    int mostOfLevel;
    const char* first = nullptr;    // An operation that the player sends before.
    const char* handsIn = nullptr;  // The operation that brings the points, if it is no won level.
};

class FalseScores : public BackendTest, public testing::WithParamInterface<Case> {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", GetParam().kind});
        Command({"configure", "GameParameters", R"({"TeamCreateCost":0})"});
        Command({"schedule", GetParam().kind, R"({"record":{"requiredSagaLevel":1}})"});
        Command({"event", GetParam().kind, "72"});
        Post(m_me, "teams", R"({"name":"Archers","type":"open"})");
        m_id = TextIn(EventIn(Apply(m_me)), "id");
        if (GetParam().first) Apply(m_me, {Named(GetParam().first)});
    }

    static Json EventIn(const Json& state) { return state[GetParam().list][0]; }

    std::string Named(const char* type) const {
        return std::string(R"({"type":")") + type + R"(","eventId":")" + m_id + "\"}";
    }

    std::string WinText(int64_t points) {
        return R"({"type":"SagaLevel","level":)" + std::to_string(++m_level) + R"(,"eventScores":[{"eventId":")" +
               m_id + R"(","score":)" + std::to_string(points) + "}]}";
    }

    // Returns the score after these wins, which report so many points each.
    int64_t ScoreAfter(int wins, int64_t points) {
        std::vector<std::string> operations;
        for (int i = 0; i < wins; ++i) operations.push_back(WinText(points));
        if (GetParam().handsIn) {
            auto pile = Json::Parse(Named(GetParam().handsIn));
            pile.Set("score", std::min<int64_t>(points * wins, INT32_MAX));
            operations.push_back(pile.Write());
        }
        auto event = EventIn(Apply(m_me, operations));
        return event["totalScore"] ? event["totalScore"].AsInt() : event["score"].AsInt();
    }

    Client m_me = Register();
    std::string m_id;
    int m_level = 0;
};

TEST_P(FalseScores, ALevelBringsNoMoreThanItCan) {
    int most = GetParam().mostOfLevel;
    EXPECT_EQ(ScoreAfter(1, most), most);
    m_now += 10 * MINUTE;
    int64_t isHigher = GetParam().handsIn ? 0 : most;  // Only the highest pile counts.
    EXPECT_EQ(ScoreAfter(1, 2'000'000'000), isHigher + most);
}

TEST_P(FalseScores, NobodyWinsHundredsOfLevelsInAMinute) {
    m_now += 20 * 60 * MINUTE;
    Renew(m_me);
    Apply(m_me);
    m_now += MINUTE;
    int64_t score = ScoreAfter(500, GetParam().mostOfLevel);
    EXPECT_GT(score, 0);
    EXPECT_LE(score, 22 * GetParam().mostOfLevel);
}

TEST_P(FalseScores, WhoWasOfflineForHoursKeepsAllWins) {
    m_now += 20 * 60 * MINUTE;
    Renew(m_me);
    EXPECT_EQ(ScoreAfter(300, GetParam().mostOfLevel), 300 * GetParam().mostOfLevel);
}

INSTANTIATE_TEST_SUITE_P(Kinds, FalseScores,
                         testing::Values(Case{"rusk", "collectionEvents", 60}, Case{"levelrace", "collectionEvents", 2},
                                         Case{"arena", "zodidozUvovoEvents", 9},
                                         Case{"flockrush", "flockRushEvents", 1500, "FlockJoin"},
                                         Case{"wager", "collectionEvents", 150, nullptr, "WagerScoreSubmit"},
                                         Case{"castle", "collectionEvents", 150, nullptr, "WagerScoreSubmit"},
                                         Case{"teamrace", "teamVersusLevelEvents", 3}),
                         [](auto& each) { return std::string(each.param.kind); });

// Ways around these limits, with a bird race and a wager that have just begun.
class ForgedOperations : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        Command({"events", "rusk,wager,kite"});
        for (auto kind : {"rusk", "wager", "kite"}) {
            Command({"schedule", kind, R"({"record":{"requiredSagaLevel":1}})"});
            Command({"event", kind, "72"});
        }
        auto state = Apply(m_me);
        for (auto& event : state["collectionEvents"].Items())
            (event["id"].AsText().starts_with("rusk") ? m_race : m_wager) = event;
    }

    static int64_t ScoreIn(const Json& state, const Json& event) {
        for (auto& each : state["collectionEvents"].Items())
            if (each["id"] == event["id"]) return each["score"].AsInt();
        return -1;
    }

    std::vector<std::string> Wins(int count, int parts) const {
        Json win = Json::Parse(R"({"type":"SagaLevel"})"), scores, part;
        part.Set("eventId", m_race["id"]);
        part.Set("score", 60);
        for (int i = 0; i < parts; ++i) scores.Add(part);
        if (scores) win.Set("eventScores", scores);
        std::vector<std::string> wins;
        for (int level = 1; level <= count; ++level) {
            win.Set("level", level);
            wins.push_back(win.Write());
        }
        return wins;
    }

    std::string Pile() const {
        return R"({"type":"WagerScoreSubmit","score":2000000000,"eventId":)" + m_wager["id"].Write() + "}";
    }

    static constexpr int MOST_LEVELS = 22;  // At once.
    Client m_me = Register();
    Json m_race, m_wager;
};

TEST_F(ForgedOperations, ALevelBringsNoMoreInManyParts) { EXPECT_EQ(ScoreIn(Apply(m_me, Wins(1, 500)), m_race), 60); }

TEST_F(ForgedOperations, WinsWithoutPointsRaiseNoWager) {
    auto operations = Wins(500, 0);
    operations.push_back(Pile());
    EXPECT_LE(ScoreIn(Apply(m_me, operations), m_wager), MOST_LEVELS * 150);
}

TEST_F(ForgedOperations, ADeviceThatWasOnlyNamedHadNoTimeToPlay) {
    Client other = m_me;
    Apply(m_me, {R"({"type":"Nothing","deviceId":")" + other.device.id + "\"}"});
    other.lastOperationId = m_me.lastOperationId;
    EXPECT_LE(ScoreIn(Apply(other, Wins(500, 1)), m_race), MOST_LEVELS * 60);
}

TEST_F(ForgedOperations, ACopyOfAnEventHoldsNoMoreThanWasPossible) {
    Json save = Json::Parse(R"({"type":"AdoptSave"})"), wager = m_wager, race = m_race;
    Json kite = Apply(m_me)["kiteEvents"][0];
    kite.Set("score", 2'000'000'000);
    wager.Set("notes", {}).Set("wins", 2'000'000'000);
    race.Set("start", m_now - 90 * DAY);
    race.Set("score", 2'000'000'000);
    auto& backup = save.Set("backup", {});
    backup.Set("time", m_now);
    auto& events = backup.Set("events", {});
    events.Set("wager", wager);
    events.Set("rusk", race);
    events.Set("kite", kite);
    auto state = Apply(m_me, {save.Write(), Pile()});
    EXPECT_LE(ScoreIn(state, m_wager), MOST_LEVELS * 150);
    EXPECT_LE(ScoreIn(state, m_race), MOST_LEVELS * 60);
    EXPECT_LE(state["kiteEvents"][0]["score"].AsInt(), MOST_LEVELS * 35);
}

}  // namespace
}  // namespace game::backend

#include "backend/events/Calendar.h"

#include "backend/BackendTest.h"
#include "backend/core/Database.h"

namespace game::backend {
namespace {

// It has no schedule in the content, so it runs only where a test gives it one.
class Contest : public EventKind {
    void OnScore(PlayerEvent& event, int points) const override {
        if (event.score >= 10 && event.score - points < 10) event.AddBundle("_0", event.record["tier"]);
        if (event.record["bonus"]) event.AddBundle("_1", event.record["bonus"]);
    }
};

BACKEND_EVENT(Contest, .name = "contest", .schedule = "backend/Contest", .list = "contests",
              .source = BundleSource::CollectionEvent);

class Calendar : public BackendTest {
protected:
    void SetUp() override {
        BackendTest::SetUp();
        SetUpContest();
    }

    void SetUpContest() {
        m_now = MONDAY + HOUR;
        Command({"events", "contest"});
        Command({"schedule", "contest", R"({"periodHours":168, "lengthHours":48,
            "rivals":{"groupSize":6, "firstScore":3, "lowestScore":20, "highestScore":90},
            "record":{"eventType":"ZodidozUvovo", "requiredSagaLevel":2,
                      "tier":[{"type":"PowerUp","id":"Hammer","amount":1}],
                      "rewards":[[{"type":"Currency","id":"HardCoin","amount":70}]]}})"});
        m_me = Register();
    }

    Json Score(Client& who, int level, int points, const std::string& id = "contest-20270104") {
        return Apply(who, {WinText(level, points, id)});
    }

    static std::string WinText(int level, int points, const std::string& id) {
        return R"({"type":"SagaLevel","level":)" + std::to_string(level) + R"(,"eventScores":[{"eventId":")" + id +
               R"(","score":)" + std::to_string(points) + "}]}";
    }

    Json Claim(const std::string& id) { return ClaimBundle(m_me, id); }

    Json After(int64_t time) {
        m_now += time;
        Renew(m_me);
        return Apply(m_me);
    }

    static std::string IdIn(const Json& state) {
        EXPECT_LE(state["contests"].Size(), 1u);
        return TextIn(state["contests"][0], "id");
    }

    Client m_me;
};

TEST_F(Calendar, AnEventComesWithItsLevelAndGoesSilentlyIfItWasNeverPlayed) {
    EXPECT_EQ(IdIn(Apply(m_me)), "");
    auto state = Win(m_me, 1);
    EXPECT_EQ(IdIn(state), "contest-20270104");
    EXPECT_EQ(state["contests"][0]["end"].AsInt(), MONDAY + 48 * HOUR);
    EXPECT_FALSE(state["contests"][0]["leaderboard"]);

    state = After(3 * DAY);
    EXPECT_EQ(IdIn(state), "contest-20270111");
    EXPECT_EQ(state["inventory"]["itemBundles"].Size(), Apply(m_me)["inventory"]["itemBundles"].Size());
    EXPECT_FALSE(BundleIn(state, "contest-20270104_final"));
    EXPECT_EQ(Score(m_me, 2, 5, "contest-20270111")["contests"][0]["score"].AsInt(), 0) << "It has not started.";
}

TEST_F(Calendar, AnEndedEventWaitsUntilEachOfItsBundlesIsClaimedOnce) {
    Win(m_me, 1);
    Claim("contest-20270104_final");  // It does not exist yet, so claiming it ends nothing.
    int64_t coins = Count(Score(m_me, 2, 500), "HardCoin");
    auto state = After(30 * DAY);
    ASSERT_EQ(IdIn(state), "contest-20270104");
    EXPECT_EQ(state["contests"][0]["position"].AsInt(), 1);

    state = Claim("contest-20270104_final");
    EXPECT_TRUE(state["contests"][0]["rewardsClaimed"].AsBool());
    EXPECT_EQ(Count(Claim("contest-20270104_final"), "HardCoin"), coins + 70);
    state = Claim("contest-20270104_0");
    EXPECT_EQ(IdIn(state), "contest-20270208");
    EXPECT_EQ(state["contests"][0]["score"].AsInt(), 0);
}

TEST_F(Calendar, AWinFromBeforeTheEndCountsWhenItArrivesAfterIt) {
    Win(m_me, 1);
    Json batch;
    for (auto [level, time] : {std::pair{2, m_now}, {3, MONDAY + 48 * HOUR}}) {
        auto win = Json::Parse(WinText(level, 4, "contest-20270104"));
        win.Set("id", ++m_me.lastOperationId);
        win.Set("timestamp", time);
        batch.Set("operations", batch["operations"]).Add(win);
    }
    m_now += 3 * DAY;
    Renew(m_me);
    auto state = Post(m_me, "operation/apply", batch.Write());
    EXPECT_EQ(state["contests"][0]["score"].AsInt(), 4);
    EXPECT_EQ(BundleIn(state, "contest-20270104_final")["Id"].AsText(), "contest-20270104_final");
}

TEST_F(Calendar, RivalsRiseUntilTheEndAndRealPlayersAreRankedAmongThem) {
    auto other = Register();
    for (auto* player : {&m_me, &other}) Win(*player, 1);
    Score(other, 2, 200);
    auto event = Score(m_me, 2, 1)["contests"][0];
    std::map<std::string, int64_t> scores;
    int64_t firstTotal = 0, total = 0;
    for (int step = 0; step < 14; ++step, event = After(4 * HOUR)["contests"][0]) {
        auto& rows = event["leaderboard"]["players"];
        ASSERT_EQ(rows.Size(), 6u);
        EXPECT_EQ(rows[0]["score"].AsInt(), 200);
        EXPECT_EQ(rows[CountIn(event, "position") - 1]["tag"], Apply(m_me)["profile"]["tag"]);
        total = 0;
        for (auto& row : rows.Items()) {
            EXPECT_GE(row["score"].AsInt(), std::exchange(scores[TextIn(row, "tag")], row["score"].AsInt()));
            total += row["score"].AsInt();
        }
        if (step == 0) firstTotal = total;
    }
    EXPECT_EQ(scores.size(), 6u);
    EXPECT_GE(total, firstTotal + 4 * 15);
    EXPECT_EQ(After(DAY)["contests"][0]["leaderboard"], event["leaderboard"]);

    auto& rival = event["leaderboard"]["players"][1];
    EXPECT_EQ(Get(m_me, "player/profile/public?idType=GS_PLAYER_TAG&id=" + TextIn(rival, "tag"))["name"],
              rival["name"]);
}

TEST_F(Calendar, AStateIsReturnedUnchangedAndOperationsOfUnknownEventsAreAcknowledged) {
    Win(m_me, 1);
    auto state = Apply(m_me, {R"({"type":"EventState","eventId":"contest-20270104","state":{"Key":"{\"a\": 1"}})",
                              R"({"type":"EventState","eventId":"gone","state":{}})",
                              R"({"type":"JoinEventLeaderboard","eventId":"contest-20270104"})"});
    EXPECT_EQ(state["lastOperationId"].AsInt(), m_me.lastOperationId);
    EXPECT_EQ(state["contests"][0]["state"]["Key"].AsText(), "{\"a\": 1");
    EXPECT_EQ(state["contests"][0]["position"].AsInt(), 6);
}

TEST_F(Calendar, AnOperatorEndsAnEventAndStartsAnother) {
    Win(m_me, 1);
    Score(m_me, 2, 1);
    m_now += MINUTE;
    Command({"event", "contest", "2"});
    EXPECT_EQ(Apply(m_me)["contests"][0]["end"].AsInt(), m_now);
    auto extra = Claim("contest-20270104_final")["contests"][0];
    EXPECT_EQ(extra["end"].AsInt(), m_now + 2 * HOUR);
    EXPECT_EQ(TextIn(extra, "id").size(), std::string("contest-20270104").size());
    EXPECT_EQ(IdIn(After(3 * HOUR)), "contest-20270111");
}

TEST_F(Calendar, AClockThatIsSetBackKeepsTheScore) {
    Win(m_me, 1);
    Score(m_me, 2, 7);
    After(-6 * DAY);
    EXPECT_EQ(After(6 * DAY)["contests"][0]["score"].AsInt(), 7);
}

// The game has met the event, and goes on to show it.
TEST_F(Calendar, PointsCountAlsoIfTheClockIsSetBackToBeforeTheStartWhileTheGameRuns) {
    Win(m_me, 1);
    Score(m_me, 2, 7);
    m_now -= 9 * HOUR;
    EXPECT_TRUE(BundleIn(Score(m_me, 3, 5), "contest-20270104_0"));
}

TEST_F(Calendar, AClockThatIsSetBackPaysNoPrizeAgain) {
    Win(m_me, 1);
    Score(m_me, 2, 500);
    After(2 * DAY);
    for (auto suffix : {"_final", "_0"}) Claim(std::string("contest-20270104") + suffix);
    EXPECT_EQ(IdIn(After(DAY)), "contest-20270111");
    EXPECT_EQ(IdIn(After(-2 * DAY)), "");
    Score(m_me, 3, 500);
    auto state = After(2 * DAY);
    EXPECT_EQ(IdIn(state), "contest-20270111");
    EXPECT_FALSE(BundleIn(state, "contest-20270104_final"));
}

TEST_F(Calendar, AClockThatWasAheadEndsNoEventBeforeItsTime) {
    Win(m_me, 1);
    Score(m_me, 2, 7);
    for (int days : {3, 10, 24}) {
        auto state = After(days * DAY);
        EXPECT_TRUE(BundleIn(state, "contest-20270104_final")) << days;
        state = After(-days * DAY);
        ASSERT_EQ(IdIn(state), "contest-20270104") << days;
        EXPECT_FALSE(BundleIn(state, "contest-20270104_final"));
        EXPECT_EQ(state["contests"][0]["score"].AsInt(), 7);
    }
    EXPECT_EQ(Score(m_me, 3, 4)["contests"][0]["score"].AsInt(), 11);
    // The first request since the clock is right may already bring a win.
    int level = 3, score = 11;
    for (int days : {3, 10}) {
        After(days * DAY);
        m_now -= days * DAY;
        EXPECT_EQ(Score(m_me, ++level, 1)["contests"][0]["score"].AsInt(), ++score) << days;
    }
    EXPECT_TRUE(BundleIn(After(2 * DAY), "contest-20270104_final"));
}

TEST_F(Calendar, AFutureEventGivesWayWhenTheClockIsRightAgain) {
    Win(m_me, 1);
    After(7 * DAY);
    Score(m_me, 2, 30, "contest-20270111");
    auto state = After(-7 * DAY);
    EXPECT_EQ(IdIn(state), "contest-20270104");
    EXPECT_EQ(Score(m_me, 3, 4)["contests"][0]["score"].AsInt(), 4);
    After(3 * DAY);
    Claim("contest-20270104_final");
    EXPECT_EQ(After(4 * DAY)["contests"][0]["score"].AsInt(), 30);
}

TEST_F(Calendar, NobodyCanFillTheRecordOfARival) {
    auto attacker = Register();
    Win(m_me, 1);
    Json medals, save;
    medals.Set("gold", 3);
    for (int i = 0; i < 20'000; ++i) medals.Set("medal" + std::to_string(i), 1);
    save.Set("type", "AdoptSave");
    save.Set("medals", std::move(medals));
    Apply(attacker, {save.Write()});
    Win(attacker, 1);
    Score(attacker, 2, 50);
    Json rows = Score(m_me, 2, 60)["contests"][0]["leaderboard"]["players"];
    EXPECT_EQ(rows[1]["medals"].Write(), R"({"gold":3})");
}

TEST_F(Calendar, ARecordThatOthersHaveFilledStillWorks) {
    std::string folder = Files::UserFolder() + "/server";
    m_backend = std::make_unique<Backend>(folder);
    SetUpContest();
    Win(m_me, 1);
    Score(m_me, 2, 60);
    After(3 * DAY);
    Json board;
    board.Add({}).Set("name", std::string(600'000, 'x'));
    Database(folder + "/backend.db")
        .Run("UPDATE players SET record = json_set(record, '$.features.events.contest.finalBoard', json(?))",
             {board.Write()});
    EXPECT_EQ(Count(Win(m_me, 3), "SagaLevel"), 4);
    auto own = R"({"deviceId":"own","operations":[{"id":99,"timestamp":)" + std::to_string(m_now) +
               R"(,"type":"SetUserValue","data":{"x":")" + std::string(600'000, 'x') + "\"}}]}";
    EXPECT_EQ(Send(m_me, HttpMethod::Post, "operation/apply", own).status, 413);
}

// A tablet has won a level before the end, and a phone has seen the end since.
TEST_F(Calendar, ATierThatWasReachedBeforeTheEndIsPaidAfterwards) {
    Win(m_me, 1);
    Score(m_me, 2, 7);
    auto win = Json::Parse(WinText(3, 5, "contest-20270104"));
    win.Set("timestamp", m_now);
    win.Set("id", 1);
    auto final = BundleIn(After(3 * DAY), "contest-20270104_final");
    auto state = Post(m_me, "operation/apply", R"({"deviceId":"tablet","operations":[)" + win.Write() + "]}");
    EXPECT_TRUE(BundleIn(state, "contest-20270104_0"));
    EXPECT_EQ(BundleIn(state, "contest-20270104_final"), final);
}

TEST_F(Calendar, ABetterPlaceThatWasReachedOnAnotherDevicePaysWhatItBringsBeyondTheFormerOne) {
    Command({"schedule", "contest", R"({"record":{"rewards":[[{"type":"Currency","id":"HardCoin","amount":60}],[],[],[],
        [],[{"type":"Currency","id":"HardCoin","amount":10}]]}})"});
    for (bool isClaimed : {true, false}) {
        SCOPED_TRACE(isClaimed);
        auto me = Register();
        Win(me, 1);
        Score(me, 2, 1);
        auto win = Json::Parse(WinText(3, 500, "contest-20270104"));
        win.Set("timestamp", m_now);
        m_now += 2 * DAY;
        Renew(me);
        auto coins = [](const Json& state, const char* suffix) {
            return BundleIn(state, std::string("contest-20270104") + suffix)["items"][0]["amount"].AsInt();
        };
        EXPECT_EQ(coins(Apply(me), "_final"), 10);
        if (isClaimed) ClaimBundle(me, "contest-20270104_final");
        auto state = Apply(me, {win.Write()});
        EXPECT_EQ(coins(state, isClaimed ? "_place1" : "_final"), isClaimed ? 50 : 60);
        EXPECT_EQ(coins(state, isClaimed ? "_final" : "_place1"), 0);
        m_now -= 2 * DAY;
    }
}

TEST_F(Calendar, AnEventThatTheGameHasPlayedOnAfterItWentComesBackAndPays) {
    Win(m_me, 1);
    auto win = Json::Parse(WinText(2, 500, "contest-20270104"));
    win.Set("timestamp", m_now);
    EXPECT_EQ(IdIn(After(3 * DAY)), "contest-20270111");
    win.Set("id", ++m_me.lastOperationId);
    auto state = Post(m_me, "operation/apply", R"({"operations":[)" + win.Write() + "]}");
    EXPECT_EQ(IdIn(state), "contest-20270104");
    EXPECT_TRUE(BundleIn(state, "contest-20270104_final"));
    for (auto suffix : {"_final", "_0"}) Claim(std::string("contest-20270104") + suffix);
    EXPECT_EQ(IdIn(Apply(m_me)), "contest-20270111");
}

TEST_F(Calendar, AScoreThatFailsHalfwayPaysNothing) {
    Command({"schedule", "contest", R"({"record":{"bonus":7}})"});
    Win(m_me, 1);
    auto state = Score(m_me, 2, 500);
    EXPECT_EQ(state["contests"][0]["score"].AsInt(), 0);
    EXPECT_FALSE(BundleIn(state, "contest-20270104_0"));
}

TEST_F(Calendar, ABrokenScheduleDoesNotBlockThePlayer) {
    Command({"schedule", "contest", R"({"record":{"tier":7,"rewards":[5]}})"});
    Win(m_me, 1);
    EXPECT_EQ(Score(m_me, 2, 500)["lastOperationId"].AsInt(), m_me.lastOperationId);
}

}  // namespace
}  // namespace game::backend

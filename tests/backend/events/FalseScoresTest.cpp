#include "Kinds.h"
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
        NeedKinds(GetParam().kind);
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
        NeedKinds("rusk,wager,kite");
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

TEST_F(ForgedOperations, ADevelopersToolBringsNoMoreThanALevel) {
    Json cheat = Json::Parse(R"({"type":"Cheat"})"), part;
    part.Set("eventId", m_race["id"]);
    part.Set("score", 60);
    auto& parts = cheat.Set("eventScores", {});
    for (int i = 0; i < 500; ++i) parts.Add(part);
    EXPECT_EQ(ScoreIn(Apply(m_me, {cheat.Write()}), m_race), 60);
}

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

// What others see of the cheater while an event runs, and what it leaves of their places.
class Honest : public ForgedOperations {
protected:
    void SetUp() override {
        ForgedOperations::SetUp();
        for (auto* player : {&m_ada, &m_bob}) {
            *player = Register();
            Apply(*player);
            Apply(*player, Wins(2, 1));
        }
    }

    Json EventOf(Client& who, const Json& event) {
        auto state = Apply(who);
        for (auto& each : state["collectionEvents"].Items())
            if (each["id"] == event["id"]) return each;
        return {};
    }

    // Returns -1 if the viewer does not meet the player.
    int64_t ScoreSeenBy(Client& viewer, const Client& player, const Json& event) {
        auto seen = EventOf(viewer, event);
        for (auto& row : seen["leaderboard"]["players"].Items())
            if (row["tag"].AsText() == player.tag) return row["score"].AsInt();
        return -1;
    }

    void GiveBack(Client& who, const std::string& kind, const std::function<void(Json&)>& change,
                  const std::vector<std::string>& then = {}) {
        Json save = Json::Parse(R"({"type":"AdoptSave"})"), backup = Apply(who)["backup"];
        Json events = backup["events"], event = events[kind];
        change(event);
        events.Set(kind, event);
        backup.Set("events", events);
        save.Set("backup", backup);
        std::vector<std::string> operations{save.Write()};
        operations.insert(operations.end(), then.begin(), then.end());
        Apply(who, operations);
    }

    Client m_ada, m_bob;
};

TEST_F(Honest, PlayersLoseNoPlaceToAMadeUpCopy) {
    ASSERT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), 120);
    m_now += 5 * 60 * MINUTE;
    for (auto* player : {&m_ada, &m_bob}) Renew(*player);
    GiveBack(m_bob, "rusk", [](Json& event) { event.Set("score", 9000); });
    m_now += MINUTE;
    GiveBack(m_bob, "wager", [](Json& event) { event.Set("notes", {}).Set("wins", 9000); }, {Pile()});
    EXPECT_GT(ScoreIn(Apply(m_bob), m_race), 1000);
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), 120);
    EXPECT_LE(ScoreSeenBy(m_ada, m_bob, m_wager), 0);
}

TEST_F(Honest, PlayersMeetWhoWinsManyLevelsADayButNobodyWhoWinsMoreThanAnybodyCan) {
    m_now += 20 * HOUR;
    for (auto* player : {&m_ada, &m_bob}) Renew(*player);
    Apply(m_bob, Wins(150, 1));
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), 150 * 60);
    m_now += 20 * HOUR;
    Apply(m_bob, Wins(700, 1));
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), -1);
}

TEST_F(Honest, PlayersWhoseCopySaysNothingNewStayTogether) {
    GiveBack(m_bob, "rusk", [](Json&) {});
    EXPECT_EQ(ScoreSeenBy(m_bob, m_ada, m_race), 120);
    Apply(m_bob,
          {R"({"type":"SagaLevel","level":9,"eventScores":[{"score":7,"eventId":)" + m_race["id"].Write() + "}]}"});
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), 127);
}

TEST_F(Honest, NobodyPlaysOnAfterTheEndByAMadeUpCopy) {
    GiveBack(m_bob, "rusk", [&](Json& event) { event.Set("end", m_now + 30 * DAY); });
    m_now += 4 * DAY;
    for (auto* player : {&m_ada, &m_bob}) Renew(*player);
    Apply(m_bob, Wins(20, 1));
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), 120);
}

// Days of play would win against those who have just begun.
TEST_F(ForgedOperations, NobodyBringsTheWinsOfDaysToThoseWhoHaveJustBegun) {
    m_now += MINUTE;
    Command({"event", "wager", "72"});  // Nobody is there yet.
    m_now += 50 * HOUR;
    Client newcomer = Register(), punctual = Register(), late = Register();
    for (auto* player : {&newcomer, &punctual, &late}) Apply(*player);
    Apply(newcomer, Wins(1, 1));
    auto bringWin = [&](Client& who, int64_t time) {
        Json win = Json::Parse(Wins(1, 1)[0]), body;
        win.Set("id", ++who.lastOperationId);
        win.Set("timestamp", time);
        body.Set("operations", {}).Add(win);
        body.Set("deviceId", who.device.id);
        EXPECT_EQ(ScoreIn(Post(who, "operation/apply", body.Write()), m_race), 60);
    };
    bringWin(punctual, m_now - HOUR);
    bringWin(late, m_now - 40 * HOUR);
    auto boards = Apply(newcomer)["collectionEvents"].Write();
    EXPECT_NE(boards.find(punctual.tag), boards.npos);
    EXPECT_EQ(boards.find(late.tag), boards.npos);
}

// A flock's competition ends long before its event.
TEST_F(Honest, NobodyFliesOnAfterTheFlockHasLanded) {
    NeedKinds("flockrush");
    Command({"events", "flockrush"});
    Command({"schedule", "flockrush", R"({"record":{"requiredSagaLevel":1}})"});
    Command({"event", "flockrush", "48"});
    auto flock = [&](Client& who) { return Apply(who)["flockRushEvents"][0]; };
    for (auto* player : {&m_ada, &m_bob}) {
        m_race = flock(*player);
        Apply(*player, {R"({"type":"FlockJoin","eventId":)" + m_race["id"].Write() + "}"});
        Apply(*player, Wins(4, 1));
    }
    GiveBack(m_bob, "flockrush", [&](Json& event) { event.Set("end", m_race["end"]); });
    m_now = flock(m_ada)["competitionEndTime"].AsInt() + MINUTE;
    Apply(m_bob, Wins(20, 1));
    auto board = flock(m_ada)["leaderboard"]["players"];
    auto bob = std::ranges::find(board.Items(), Json(m_bob.tag), [](auto& row) { return row["tag"]; });
    ASSERT_NE(bob, board.Items().end());
    EXPECT_EQ((*bob)["score"].AsInt(), 120);
}

TEST_F(Honest, PlayersLoseNoPlaceToWhoeverIsBannedAndNeverComesBack) {
    auto names = [&] { return Get(m_ada, "players/top").Write(); };
    Command({"set", m_bob.tag, "Progress", "SagaLevel", "299"});
    ASSERT_NE(names().find(m_bob.tag), std::string::npos);
    Command({"ban", m_bob.tag, "Cheating"});
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), -1);
    EXPECT_EQ(names().find(m_bob.tag), std::string::npos);
    Command({"pardon", m_bob.tag});
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), 120);
    Command({"suspend", m_bob.tag, "30", "Insults"});
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), -1);
    m_now += 31 * MINUTE;
    EXPECT_EQ(ScoreSeenBy(m_ada, m_bob, m_race), 120);
}

TEST_F(Honest, GiftsOfTokensHoldNoMoreThanTwoLevelsADay) {
    NeedKinds("nimbrapass");
    Command({"events", "nimbrapass"});
    Command({"schedule", "nimbrapass", R"({"record":{"requiredSagaLevel":1}})"});
    Command({"event", "nimbrapass", "240"});
    auto gift = R"({"type":"InventoryDeposit","itemType":"Progress","itemId":"NimbraPassToken","amount":90})";
    auto score = [&] { return Apply(m_bob, std::vector<std::string>(60, gift))["nimbraPassEvents"][0]["score"]; };
    Apply(m_bob);
    EXPECT_EQ(score().AsInt(), 200);
    EXPECT_EQ(score().AsInt(), 200);
    m_now += DAY;
    EXPECT_EQ(score().AsInt(), 400);
}

// The challenge meets real players, and only the copy of the pass is made up.
TEST_F(Honest, GiftsCountOnceAlsoWithAMadeUpCopyOfThePass) {
    NeedKinds("seasonpass");
    Command({"events", "seasonpass,finale"});
    Command({"schedule", "seasonpass", R"({"record":{"requiredSagaLevel":1}})"});
    Command({"event", "seasonpass", "240"});
    auto pass = Apply(m_bob)["seasonPassEvents"][0];
    auto win = R"({"type":"NimbraPeakLevel","eventScores":[{"score":100,"eventId":)" + pass["id"].Write() + "}]}";
    auto gift = R"({"type":"InventoryDeposit","itemType":"Progress","itemId":"SeasonPassToken","amount":500})";
    std::vector<std::string> operations(9, win);
    operations.push_back(gift);
    auto score = ScoreIn(Apply(m_bob, operations), Apply(m_bob)["collectionEvents"][0]);
    ASSERT_GT(score, 0);
    m_now += MINUTE;
    GiveBack(m_bob, "seasonpass", [](Json& event) { event.Set("notes", {}); }, {gift});
    EXPECT_EQ(ScoreIn(Apply(m_bob), Apply(m_bob)["collectionEvents"][0]), score);
}

}  // namespace
}  // namespace game::backend

#include "Compare.h"
#include "backend/core/Backend.h"
#include "backend/core/Database.h"
#include "engine/files/Files.h"
#include "engine/files/ScratchFolder.h"

using namespace game;
using namespace game::backend;

// The other players are copies of a real one, each with its tokens.
static void AddPlayers(const std::string& folder, int count) {
    Database db(folder + "/backend.db");
    db.Run(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?)
              INSERT INTO players (id, tag, sagaLevel, record)
              SELECT lower(hex(randomblob(16))), hex(randomblob(8)), i % 120, (SELECT record FROM players LIMIT 1) FROM n)",
           {count - 1});
    db.Run("INSERT INTO tokens SELECT lower(hex(randomblob(32))), 'access', id, 1 FROM players");
}

template <int PLAYERS> static void WinAmong(benchmark::State& state) {
    ScratchFolder scratch;
    Backend backend(Files::UserFolder());
    auto session = Json::Parse(backend.Handle({HttpMethod::Post, "identity/register"}).body);
    AddPlayers(Files::UserFolder(), PLAYERS);
    Request request{HttpMethod::Post, "operation/apply"};
    request.headers = {{"Corvane-Access-Token", std::string(session["accessToken"].AsText())}};
    int level = 0;
    for (auto _ : state) {
        auto number = std::to_string(++level);
        request.body = R"({"operations":[{"type":"SagaLevel","id":)" + number + R"(,"level":)" + number + "}]}";
        if (backend.Handle(request).status != 200) state.SkipWithError("The backend refused the win.");
    }
}

static const Compare s_players("a request among 100,000 players", &WinAmong<100'000>, "one among 100", &WinAmong<100>,
                               /*rounds=*/100);

namespace {

// A server on whose calendar one kind runs, from a Monday on. Its player comes a day later.
class EventServer {
public:
    static constexpr int64_t MONDAY = 1'799'020'800'000;

    explicit EventServer(const std::string& kind) {
        Command({"events", kind});
        Command({"schedule", kind,
                 R"({"periodHours":168,"lengthHours":160,"offsetHours":0,"record":{"requiredSagaLevel":0}})"});
    }

    void Command(const std::vector<std::string>& words) { m_backend.Command(words, MONDAY); }

    static void Fill(Sql sql, Database::Values values = {}) {
        Database(Files::UserFolder() + "/backend.db").Run(sql, values);
    }

    std::string Ask(const char* target, const std::string& body) {
        m_request.target = target;
        m_request.body = body;
        return m_backend.Handle(m_request).body;
    }

    void Register() {
        m_request.headers.clear();
        auto session = Json::Parse(Ask("identity/register", ""));
        m_request.headers = {{"Corvane-Access-Token", std::string(session["accessToken"].AsText())}};
        Ask("operation/apply", "{}");
    }

    std::string Apply(const std::string& type, const std::string& members) {
        return Ask("operation/apply", R"({"operations":[{"type":")" + type + R"(","id":1,"timestamp":)" +
                                          std::to_string(m_request.now) + "," + members + "}]}");
    }

    std::string Join(const std::string& eventId) {
        return Apply("JoinEventLeaderboard", R"("eventId":")" + eventId + "\"");
    }

private:
    ScratchFolder m_scratch;
    Backend m_backend{Files::UserFolder()};
    Request m_request{.method = HttpMethod::Post, .now = MONDAY + DAY};
};

}  // namespace

// A player joins the newest group of the arena and reads its leaderboard, as the first win of an event does. Each join
// also cleans up: the first rows belong to an event that has long been over.
template <int ROWS> static void JoinAmong(benchmark::State& state) {
    constexpr int OLD_ROWS = 300;
    EventServer server("arena");
    server.Fill(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1)
                   INSERT INTO eventGroups
                   SELECT iif(i > ?3, 'arena-20270104', 'arena-20260101'), 'player' || i, 'group' || (i / 10), ?2 + i,
                          iif(i > ?3, ?2, 0), i, '{"playerTag":"X","name":"X"}' FROM n)",
                {ROWS + OLD_ROWS, EventServer::MONDAY, OLD_ROWS});
    std::vector<double> times;
    for (auto _ : state) {
        server.Register();
        auto start = std::chrono::steady_clock::now();
        auto answer = server.Join("arena-20270104");
        times.push_back(std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count());
        if (answer.find("leaderboard") == std::string::npos) state.SkipWithError("The player has no group.");
    }
    std::ranges::nth_element(times, times.begin() + std::ssize(times) / 2);  // A few of them wait for the disk.
    state.counters[Compare::FIGURE] = times[times.size() / 2];
}

static const Compare s_groups("joining a group among 100,000 rows", &JoinAmong<100'000>, "among 100", &JoinAmong<100>,
                              /*rounds=*/100);

// A member of a league looks in, while so many others are in groups of the same rank.
template <int ROWS> static void LookIntoLeagueAmong(benchmark::State& state) {
    EventServer server("league");
    server.Fill(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1)
                   INSERT INTO eventGroups SELECT 'league-20270104-1', 'player' || i, 'group' || (i / 15), ?2 + i,
                                                  ?2 + ?3, i, '{"playerTag":"X","name":"X"}' FROM n)",
                {ROWS, EventServer::MONDAY, 7 * DAY});
    server.Register();
    server.Join("league-20270104");
    for (auto _ : state)
        if (server.Ask("operation/apply", "{}").find("leaderboard") == std::string::npos)
            state.SkipWithError("The player has no group.");
}

static const Compare s_league("looking into a league of 100,000 players", &LookIntoLeagueAmong<100'000>, "one of 100",
                              &LookIntoLeagueAmong<100>, /*rounds=*/100);

// A member of a team looks into the team race, which so many players have entered, fifty for each team.
template <int PLAYERS> static void LookIntoTeamRaceAmong(benchmark::State& state) {
    EventServer server("teamrace");
    server.Command({"configure", "GameParameters", R"({"TeamCreateCost":0})"});
    server.Fill(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1)
                   INSERT INTO teamScores (event, team, tag, score, ends)
                   SELECT 'teamrace-20270104', 'other' || (i / 50), 'player' || i, 5, ?2 FROM n)",
                {PLAYERS, EventServer::MONDAY + 7 * DAY});
    server.Fill(R"(INSERT INTO raceTeams (event, team, number, ends)
                   SELECT event, team, row_number() OVER (ORDER BY min(rowid)) - 1, ends FROM teamScores GROUP BY team)");
    server.Register();
    server.Ask("teams", R"({"name":"Archers","type":"open"})");
    server.Ask("operation/apply", "{}");
    server.Apply("SagaLevel", R"("level":1,"eventScores":[{"eventId":"teamrace-20270104","score":1}])");
    for (auto _ : state)
        if (server.Ask("operation/apply", "{}").find(R"("name":"Archers","emblem":0,"score":1)") == std::string::npos)
            state.SkipWithError("The team has not entered the race.");
}

static const Compare s_teamRace("looking into a team race of 100,000 players", &LookIntoTeamRaceAmong<100'000>,
                                "one of 100", &LookIntoTeamRaceAmong<100>, /*rounds=*/100);

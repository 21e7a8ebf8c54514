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

// A player joins the newest group of the arena and reads its leaderboard, as the first win of an event does. Each join
// also cleans up: the first rows belong to an event that has long been over.
template <int ROWS> static void JoinAmong(benchmark::State& state) {
    constexpr int64_t MONDAY = 1'799'020'800'000;
    constexpr int OLD_ROWS = 300;
    ScratchFolder scratch;
    Backend backend(Files::UserFolder());
    auto command = [&](const std::vector<std::string>& words) { backend.Command(words, MONDAY); };
    command({"events", "arena"});
    command({"schedule", "arena",
             R"({"periodHours":168,"lengthHours":160,"offsetHours":0,"record":{"requiredSagaLevel":0}})"});
    Database(Files::UserFolder() + "/backend.db")
        .Run(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1)
                INSERT INTO eventGroups
                SELECT iif(i > ?3, 'arena-20270104', 'arena-20260101'), 'player' || i, 'group' || (i / 10), ?2 + i,
                       iif(i > ?3, ?2, 0), i, '{"playerTag":"X","name":"X"}' FROM n)",
             {ROWS + OLD_ROWS, MONDAY, OLD_ROWS});
    std::vector<double> times;
    for (auto _ : state) {
        Request request{HttpMethod::Post, "identity/register"};
        request.now = MONDAY + DAY;
        auto session = Json::Parse(backend.Handle(request).body);
        request.target = "operation/apply";
        request.headers = {{"Corvane-Access-Token", std::string(session["accessToken"].AsText())}};
        backend.Handle(request);
        request.body =
            R"({"operations":[{"type":"JoinEventLeaderboard","id":1,"eventId":"arena-20270104","timestamp":)" +
            std::to_string(request.now) + "}]}";
        auto start = std::chrono::steady_clock::now();
        auto answer = backend.Handle(request);
        times.push_back(std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count());
        if (answer.body.find("leaderboard") == std::string::npos) state.SkipWithError("The player has no group.");
    }
    std::ranges::nth_element(times, times.begin() + std::ssize(times) / 2);  // A few of them wait for the disk.
    state.counters[Compare::FIGURE] = times[times.size() / 2];
}

static const Compare s_groups("joining a group among 100,000 rows", &JoinAmong<100'000>, "among 100", &JoinAmong<100>,
                              /*rounds=*/100);

// A member of a league looks in, while so many others are in groups of the same rank.
template <int ROWS> static void LookIntoLeagueAmong(benchmark::State& state) {
    constexpr int64_t MONDAY = 1'799'020'800'000;
    ScratchFolder scratch;
    Backend backend(Files::UserFolder());
    auto command = [&](const std::vector<std::string>& words) { backend.Command(words, MONDAY); };
    command({"events", "league"});
    command({"schedule", "league", R"({"lengthHours":160,"offsetHours":0,"record":{"requiredSagaLevel":0}})"});
    Database(Files::UserFolder() + "/backend.db")
        .Run(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1)
                INSERT INTO eventGroups SELECT 'league-20270104-1', 'player' || i, 'group' || (i / 15), ?2 + i, ?2 + ?3,
                                               i, '{"playerTag":"X","name":"X"}' FROM n)",
             {ROWS, MONDAY, 7 * DAY});
    Request request{HttpMethod::Post, "identity/register"};
    request.now = MONDAY + DAY;
    auto session = Json::Parse(backend.Handle(request).body);
    request.target = "operation/apply";
    request.headers = {{"Corvane-Access-Token", std::string(session["accessToken"].AsText())}};
    backend.Handle(request);
    request.body = R"({"operations":[{"type":"JoinEventLeaderboard","id":1,"eventId":"league-20270104","timestamp":)" +
                   std::to_string(request.now) + "}]}";
    backend.Handle(request);
    request.body = "{}";
    for (auto _ : state)
        if (backend.Handle(request).body.find("leaderboard") == std::string::npos)
            state.SkipWithError("The player has no group.");
}

static const Compare s_league("looking into a league of 100,000 players", &LookIntoLeagueAmong<100'000>, "one of 100",
                              &LookIntoLeagueAmong<100>, /*rounds=*/100);

// A member of a team looks into the team race, which so many players have entered, fifty for each team.
template <int PLAYERS> static void LookIntoTeamRaceAmong(benchmark::State& state) {
    constexpr int64_t MONDAY = 1'799'020'800'000;
    ScratchFolder scratch;
    Backend backend(Files::UserFolder());
    auto command = [&](const std::vector<std::string>& words) { backend.Command(words, MONDAY); };
    command({"events", "teamrace"});
    command({"configure", "GameParameters", R"({"TeamCreateCost":0})"});
    command({"schedule", "teamrace",
             R"({"periodHours":168,"lengthHours":160,"offsetHours":0,"record":{"requiredSagaLevel":0}})"});
    Database db(Files::UserFolder() + "/backend.db");
    db.Run(R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1)
              INSERT INTO teamScores SELECT 'teamrace-20270104', 'other' || (i / 50), 'player' || i, 5, ?2 FROM n)",
           {PLAYERS, MONDAY + 7 * DAY});
    db.Run(R"(INSERT INTO raceTeams
              SELECT event, team, row_number() OVER (ORDER BY min(rowid)) - 1, ends FROM teamScores GROUP BY team)");
    Request request{HttpMethod::Post, "identity/register"};
    request.now = MONDAY + DAY;
    auto ask = [&](const char* target, const std::string& body) {
        request.target = target;
        request.body = body;
        return backend.Handle(request).body;
    };
    auto session = Json::Parse(backend.Handle(request).body);
    request.headers = {{"Corvane-Access-Token", std::string(session["accessToken"].AsText())}};
    ask("teams", R"({"name":"Archers","type":"open"})");
    ask("operation/apply", "{}");
    ask("operation/apply", R"({"operations":[{"type":"SagaLevel","id":1,"level":1,"timestamp":)" +
                               std::to_string(request.now) +
                               R"(,"eventScores":[{"eventId":"teamrace-20270104","score":1}]}]})");
    for (auto _ : state)
        if (ask("operation/apply", "{}").find(R"("name":"Archers","emblem":0,"score":1)") == std::string::npos)
            state.SkipWithError("The team has not entered the race.");
}

static const Compare s_teamRace("looking into a team race of 100,000 players", &LookIntoTeamRaceAmong<100'000>,
                                "one of 100", &LookIntoTeamRaceAmong<100>, /*rounds=*/100);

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

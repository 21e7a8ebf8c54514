// The top players and the top teams. A season lasts a week, and the last position is that of the season before.
#include "backend/profile/Profile.h"
#include "backend/teams/Teams.h"

namespace game::backend {
namespace {

constexpr int LISTED = 100;

struct Placing {  // Where a real player stood at the latest look at the list, and in the season before that.
    int64_t season = 0;
    int position = 0, lastPosition = 0;

    void Describe(Fields& f) { f("season", season)("position", position)("lastPosition", lastPosition); }

    static Placing Of(const Player& player) { return player.Read<Placing>("topList"); }

    int PositionBefore(int64_t currentSeason) const { return season == currentSeason ? lastPosition : position; }
};

struct Entry {
    std::string id;
    int score = 0, lastScore = 0;
    bool isMadeUp = false;
};

using Entries = std::vector<Entry>;

Entries EntriesOf(const std::vector<Json>& rows) {
    Entries entries;
    for (auto& row : rows)
        entries.push_back(
            {TextIn(row, "id"), CountIn(row, "score"), CountIn(row, "lastScore"), CountIn(row, "madeUp") != 0});
    return entries;
}

// Returns 0 if it is not listed.
int PositionIn(const Entries& entries, const std::string& id) {
    auto found = std::ranges::find(entries, id, &Entry::id);
    return found == entries.end() ? 0 : static_cast<int>(found - entries.begin()) + 1;
}

// Among equal scores the present order holds, so that nobody seems to have moved without a reason.
Entries InLastOrder(Entries entries) {
    std::ranges::stable_sort(entries, std::greater(), &Entry::lastScore);
    return entries;
}

Json SeasonAnswer(Call& call) {
    int64_t season = WeekOf(call.now), end = (call.now / DAY + 1) * DAY;
    while (WeekOf(end) == season) end += DAY;
    Json answer;
    answer.Set("startPosition", 1);
    answer.Set("currentSeason", std::to_string(season));
    answer.Set("seasonEnd", end);
    return answer;
}

// --- Players

// The rivals are the best members of the made-up teams, so their profiles and teams exist.
Entries Rivals(Call& call) {
    return EntriesOf(call.db.Rows(R"(
        SELECT tag AS id, sagaLevel AS score, sagaLevel - pace AS lastScore, madeUp FROM teamMembers
        WHERE madeUp AND team IN (SELECT id FROM teams WHERE madeUp) ORDER BY sagaLevel DESC, rowid LIMIT ?)",
                                  {LISTED}));
}

Json PlayerScore(Call& call, const Json& profile, int lastPosition) {
    Json score;
    for (auto [name, inProfile] : {std::pair{"tag", "playerTag"},
                                   {"nick", "name"},
                                   {"level", "playerLevel"},
                                   {"avatar", "avatar"},
                                   {"sagaScore", "sagaLevel"},
                                   {"avatarFrameType", "avatarFrameType"},
                                   {"badge", "badge"},
                                   {"medals", "medals"}})
        if (profile[inProfile]) score.Set(name, profile[inProfile]);
    score.Set("lastPosition", lastPosition);
    score.Set("teamInfo", call.db.Row(R"(
        SELECT t.id AS teamId, t.name, t.emblem FROM teamMembers m JOIN teams t ON t.id = m.team WHERE m.tag = ?)",
                                      {profile["playerTag"]}));
    return score;
}

Json RealPlayerScore(Call& call, const Player& player) {
    Json score = PlayerScore(call, PublicProfile(player), Placing::Of(player).PositionBefore(WeekOf(call.now)));
    AddDistinctions(player, score);
    return score;
}

// A row needs the player's whole record, which others may have filled up, and everybody waits while it is read. So the
// rows of others are kept for a minute. Only the level is always the present one, because it decides the order.
Json RecentPlayerScore(Call& call, const Entry& entry) {
    if (entry.id == call.Me().tag) return RealPlayerScore(call, call.Me());
    auto known = call.db.Row("SELECT score FROM topPlayers WHERE tag = ? AND made BETWEEN ? AND ?",
                             {entry.id, call.now - MINUTE, call.now});
    auto* player = known ? nullptr : call.FindPlayerByTag(entry.id);
    Json score = known ? Json::Parse(known["score"].AsText()) : player ? RealPlayerScore(call, *player) : Json();
    if (!score) return {};
    if (!known) call.db.Run("REPLACE INTO topPlayers VALUES (?, ?, ?)", {entry.id, call.now, score});
    score.Set("sagaScore", entry.score);
    return score;
}

Answer TopPlayers(Call& call) {
    SeedTeams(call);
    auto& me = call.Me();
    auto rivals = Rivals(call);
    auto ranking = EntriesOf(call.db.Rows(R"(
        SELECT tag AS id, sagaLevel AS score, sagaLevel AS lastScore FROM players
        WHERE sagaLevel BETWEEN 2 AND ? AND tag NOT IN (SELECT tag FROM keptOut WHERE until > ?)
        ORDER BY sagaLevel DESC LIMIT ?)",
                                          {HighestSagaLevel(call), call.now, LISTED}));
    ranking.insert(ranking.end(), rivals.begin(), rivals.end());
    std::ranges::stable_sort(ranking, std::greater(), &Entry::score);
    auto lastRanking = InLastOrder(ranking);
    ranking.resize(std::min<std::size_t>(ranking.size(), LISTED));

    int position = PositionIn(ranking, me.tag);
    if (position == 0) {
        // Only the index of levels is read, and not each player.
        auto ahead = call.db.Row(R"(
            SELECT (SELECT count(*) FROM players WHERE sagaLevel > ?1 AND sagaLevel <= ?2) -
                   (SELECT count(*) FROM keptOut CROSS JOIN players USING (tag)
                    WHERE until > ?3 AND sagaLevel > ?1 AND sagaLevel <= ?2) +
                   (SELECT count(*) FROM teamMembers
                    WHERE madeUp AND team IN (SELECT id FROM teams WHERE madeUp) AND sagaLevel > ?1) AS players)",
                                 {me.SagaLevel(), HighestSagaLevel(call), call.now});
        position = std::max(CountIn(ahead, "players"), static_cast<int>(ranking.size())) + 1;
    }
    int64_t season = WeekOf(call.now);
    me.Write("topList", Placing{season, position, Placing::Of(me).PositionBefore(season)});

    Json answer = SeasonAnswer(call);
    answer.Set("playerScore", RealPlayerScore(call, me));
    answer.Set("playerPosition", position);
    auto& players = answer.Set("players", {}).MakeArray();
    for (auto& entry : ranking) {
        if (entry.isMadeUp)
            players.Add(PlayerScore(call, MadeUpProfile(call, entry.id), PositionIn(lastRanking, entry.id)));
        else if (Json score = RecentPlayerScore(call, entry))
            players.Add(std::move(score));
    }
    return answer;
}

// --- Teams

Json TeamScore(Call& call, const std::string& id, int lastPosition) {
    return call.db.Row(
        "SELECT id AS teamId, name, emblem, memberCount, score AS totalScore, ? AS lastPosition FROM teams WHERE id = "
        "?",
        {lastPosition, id});
}

// The caller's own team is known from the token, so the query's "teamId" is not needed.
Answer TopTeams(Call& call) {
    SeedTeams(call);
    auto ranking = EntriesOf(call.db.Rows(R"(
        SELECT id, score, madeUp,
               score - (SELECT coalesce(sum(pace), 0) FROM teamMembers WHERE team = teams.id) AS lastScore
        FROM teams ORDER BY score DESC LIMIT ?)",
                                          {LISTED}));
    auto lastRanking = InLastOrder(ranking);
    std::erase_if(lastRanking, [](auto& team) { return !team.isMadeUp; });  // Real teams keep no history.

    Json answer = SeasonAnswer(call);
    auto& teams = answer.Set("teams", {}).MakeArray();
    for (auto& team : ranking) teams.Add(TeamScore(call, team.id, PositionIn(lastRanking, team.id)));

    std::string ownId = MembershipOf(call, call.Me().tag).team;
    Json own = TeamScore(call, ownId, PositionIn(lastRanking, ownId));
    if (!own) return answer;
    int position = PositionIn(ranking, ownId);
    if (position == 0) {
        auto ahead = call.db.Row("SELECT count(*) AS teams FROM teams WHERE score > ?", {own["totalScore"]});
        position = std::max(CountIn(ahead, "teams"), LISTED) + 1;
    }
    answer.Set("teamScore", own);
    answer.Set("teamPosition", position);
    return answer;
}

BACKEND_TEMPORARY_TABLES("topLists", "CREATE TEMP TABLE topPlayers (tag TEXT PRIMARY KEY, made INTEGER, score TEXT)");
BACKEND_PATH(Get, "players/top", TopPlayers);
BACKEND_PATH(Get, "teams/top", TopTeams);

}  // namespace
}  // namespace game::backend

// The team race ranks teams by their totals. It pays for the team's place, and for the player's rank in the team.
#include "backend/events/TeamScores.h"
#include "backend/teams/Teams.h"

namespace game::backend {
namespace {

constexpr int DEFAULT_MAX_JOINS = 2;

// Remembers each time that the player has joined a team since the start, and returns how often that was.
int CountJoins(PlayerEvent& event) {
    Json joined = event.call.db.Row("SELECT joined FROM teamMembers WHERE tag = ?", {event.call.Me().tag})["joined"];
    if (joined.AsInt() > event.start && joined.AsInt() != event.notes["lastJoin"].AsInt()) {
        event.notes.Set("lastJoin", joined);
        event.notes.Set("joins", CountIn(event.notes, "joins") + 1);
    }
    return CountIn(event.notes, "joins");
}

// A team enters with the first points of a real player. Such teams fill half of a race in the order in which they
// entered, and made-up teams fill the rest. The list is empty for a team that has not entered.
std::vector<std::string> CompetingTeams(PlayerEvent& event, const std::string& team) {
    auto& db = event.call.db;
    auto size = static_cast<std::size_t>(std::max(CountIn(event.schedule, "teams"), 2));
    auto entered = db.Rows("SELECT team FROM teamScores WHERE event = ? GROUP BY team ORDER BY min(rowid)", {event.id});
    auto own = std::ranges::find(entered, team, [](const Json& row) { return row["team"].AsText(); });
    if (own == entered.end()) return {};
    std::vector<std::string> teams;
    auto half = size / 2, first = static_cast<std::size_t>(own - entered.begin()) / half * half;
    for (auto i = first; i < std::min(first + half, entered.size()); ++i) teams.push_back(TextIn(entered[i], "team"));

    SeedTeams(event.call);
    auto madeUp = db.Rows("SELECT id FROM teams WHERE madeUp ORDER BY id");
    for (std::size_t i = 0; i < madeUp.size() && teams.size() < size; ++i) {
        auto id = TextIn(madeUp[(i + static_cast<std::size_t>(event.start / DAY)) % madeUp.size()], "id");
        if (std::ranges::count(teams, id) == 0) teams.push_back(id);
    }
    return teams;
}

class TeamRace : public TeamEventKind {
    bool TakesScore(PlayerEvent& event) const override {
        auto mostJoins = event.call.Config("GameParameters")["MaxTeamRaceJoins"].AsInt(DEFAULT_MAX_JOINS);
        return TeamEventKind::TakesScore(event) && CountJoins(event) <= mostJoins;
    }

    void Decorate(PlayerEvent& event, Json& record) const override {
        CountJoins(event);
        TeamEventKind::Decorate(event, record);
    }

    Json Standings(PlayerEvent& event) const override {
        std::vector<Json> rows;
        for (auto& id : CompetingTeams(event, TeamOf(event))) {
            Json row = event.call.db.Row("SELECT id AS teamId, name, emblem FROM teams WHERE id = ?", {id});
            if (!row) continue;  // Its last member has left.
            row.Set("score", ScoresOf(event, id)["totalScore"]);
            row.Set("spExpiry", 0);
            rows.push_back(std::move(row));
        }
        std::ranges::stable_sort(rows, std::greater(), [](const Json& row) { return row["score"].AsInt(); });
        Json standings = TeamEventKind::Standings(event);
        auto& teams = standings.Set("leaderboard", {}).Set("teams", Json().MakeArray());
        for (auto& row : rows) teams.Add(std::move(row));
        return standings;
    }

    void GrantRewards(PlayerEvent& event, const Json& standings) const override {
        Bundle contribution{.Source = BundleSource::TeamLevelVersusContribution};
        if (std::cmp_greater_equal(standings["playerScores"].Size(), CountIn(event.record, "minTeamSize"))) {
            auto& teams = standings["leaderboard"]["teams"];
            auto team = TeamOf(event);
            for (int place = 0; std::cmp_less(place, teams.Size()); ++place)
                if (teams[place]["teamId"].AsText() == team && event.record["rewards"][place])
                    event.AddBundle("_team", event.record["rewards"][place]);
            contribution.Items = ItemsIn(event.record["contributionRewards"][RankOfCaller(event, standings)]);
        }
        event.AddBundle(names.endSuffix, std::move(contribution));
    }
};

}  // namespace

BACKEND_EVENT(TeamRace, .name = "teamrace", .schedule = "events/teamrace/TeamRace.schedule",
              .list = "teamVersusLevelEvents", .source = BundleSource::TeamLevelVersusEvent, .endSuffix = "_contrib");

}  // namespace game::backend

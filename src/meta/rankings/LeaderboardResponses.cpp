#include "meta/rankings/LeaderboardResponses.h"

namespace game::rankings {

constexpr int MOCKUP_ENTRIES = 100;

void LeaderboardTeamInfo::Describe(Fields& f) { f("teamId", TeamId)("name", Name)("emblem", Emblem); }

void LeaderboardPlayerScore::Describe(Fields& f) {
    f("tag", Tag)("nick", Nick)("level", Level)("avatar", Avatar)("sagaScore", SagaScore);
    f("nimbraPeakScore", NimbraPeakScore)("country", Country)("time", Time)("teamInfo", TeamInfo);
    f("lastPosition", LastPosition)("spExpiry", SeasonPassExpiry)("avatarFrameType", avatarFrameType);
    f("rankId", rankId)("medals", medals)("nimbraPeakData", NimbraPeakPlayerData)("badge", Badge);
}

void LeaderboardTeamScore::Describe(Fields& f) {
    f("teamId", TeamId)("name", Name)("memberCount", MemberCount)("emblem", Emblem)("totalScore", totalScore);
    f("lastPosition", LastPosition);
}

void LeaderboardResponse::Describe(Fields& f) {
    f("startPosition", StartPosition)("lastPosition", LastPosition)("totalCount", TotalCount);
    f("currentSeason", CurrentSeason)("seasonEnd", SeasonEnd);
}

void PlayerLeaderboardResponse::Describe(Fields& f) {
    LeaderboardResponse::Describe(f);
    f("players", Players)("playerScore", PlayerScore)("playerPosition", PlayerPosition);
}

void TeamLeaderboardResponse::Describe(Fields& f) {
    LeaderboardResponse::Describe(f);
    f("teams", Teams)("teamScore", TeamScore)("teamPosition", TeamPosition);
}

PlayerLeaderboardResponse PlayerLeaderboardResponse::Mockup(const std::string& ownTag) {
    constexpr int OWN_INDEX = 50;
    constexpr const char* EMBLEMS[] = {"badge_album_regular_generic", "badge_album_grand_generic", ""};
    PlayerLeaderboardResponse answer;
    auto& players = answer.Players.emplace();
    for (int i = 0; i < MOCKUP_ENTRIES; ++i)
        players.push_back({.Tag = i == OWN_INDEX ? ownTag : "1234",
                           .Nick = "Nick-" + std::to_string(i),
                           .Level = i,
                           .Avatar = 7,
                           .SagaScore = 1000 - i,
                           .NimbraPeakScore = 100 - i,
                           .Country = "FI",
                           .LastPosition = i,
                           .medals = {{"gold", 7}, {"silver", 27}, {"bronze", 33}},
                           .Badge = i == OWN_INDEX ? "" : EMBLEMS[i % 3]});
    answer.PlayerScore = players[OWN_INDEX];
    answer.PlayerScore->Nick = "Local";
    answer.PlayerScore->Avatar = 5;
    answer.PlayerPosition = OWN_INDEX + 1;
    return answer;
}

TeamLeaderboardResponse TeamLeaderboardResponse::Mockup() {
    TeamLeaderboardResponse answer;
    auto& teams = answer.Teams.emplace();
    for (int k = 0; k < MOCKUP_ENTRIES; ++k)
        teams.push_back({.TeamId = "teamid-" + std::to_string(k),
                         .Name = "Team-" + std::to_string(k),
                         .MemberCount = 17,
                         .Emblem = 7,
                         .totalScore = 100 - k,
                         .LastPosition = k + (k & 3) - 2});
    answer.TeamScore = {.TeamId = "Local", .Name = "Local", .MemberCount = 17, .Emblem = 7, .LastPosition = 150};
    answer.TeamPosition = 135;
    return answer;
}

}  // namespace game::rankings

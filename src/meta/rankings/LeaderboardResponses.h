// The top lists as the game server sends them. Times are in milliseconds since 1970, UTC.
#pragma once
#include "foundation/records/Players.h"

namespace game::rankings {

struct LeaderboardTeamInfo {
    std::string TeamId, Name;
    int Emblem = 0;

    void Describe(Fields& f);
};

struct LeaderboardPlayerScore {
    std::string Tag;  // An empty tag marks a blank row.
    std::string Nick;
    int Level = 0, Avatar = 0, SagaScore = 0, NimbraPeakScore = 0;
    std::string Country;
    int64_t Time = 0;
    std::optional<LeaderboardTeamInfo> TeamInfo;
    int LastPosition = 0;  // The position in the previous ranking, or 0 if it is unknown.
    int64_t SeasonPassExpiry = 0;
    int avatarFrameType = 0, rankId = 0;
    std::map<std::string, int> medals;
    records::NimbraPeakPlayerData NimbraPeakPlayerData;
    std::string Badge;  // The id of the album emblem that the player wears.

    void Describe(Fields& f);
};

struct LeaderboardTeamScore {
    std::string TeamId;
    std::string Name;  // An empty name marks a blank row.
    int MemberCount = 0, Emblem = 0, totalScore = 0, LastPosition = 0;

    void Describe(Fields& f);
};

struct LeaderboardResponse {
    int StartPosition = 0, LastPosition = 0, TotalCount = 0;
    std::string CurrentSeason;
    int64_t SeasonEnd = 0;

    void Describe(Fields& f);
};

struct PlayerLeaderboardResponse : LeaderboardResponse {
    std::optional<std::vector<LeaderboardPlayerScore>> Players;  // The best player comes first.
    std::optional<LeaderboardPlayerScore> PlayerScore;           // This is the caller's own entry.
    int PlayerPosition = 0;

    void Describe(Fields& f);
    static PlayerLeaderboardResponse Mockup(const std::string& ownTag);
};

struct TeamLeaderboardResponse : LeaderboardResponse {
    std::optional<std::vector<LeaderboardTeamScore>> Teams;
    std::optional<LeaderboardTeamScore> TeamScore;
    int TeamPosition = 0;

    void Describe(Fields& f);
    static TeamLeaderboardResponse Mockup();
};

}  // namespace game::rankings

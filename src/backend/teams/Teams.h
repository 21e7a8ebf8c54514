// The teams and their members, real and made up. Other features may read these tables:
//   teams (id, tag, name, type, emblem, description, country, requiredPlayerLevel, memberCount, score)
//   teamMembers (tag, team, role, joined, sagaLevel, madeUp, name, avatar)    Only made-up members have the last two.
// A team's score is the sum of its members' saga levels, and has an index. Call SeedTeams before reading them.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

constexpr int MOST_TEAM_MEMBERS = 50;

// Makes the made-up teams at the first call, and lets their members' levels catch up with the clock.
void SeedTeams(Call& call);
Json MadeUpProfile(Call& call, const std::string& tag);  // It looks like a PublicProfile. An unknown tag gives null.
Json ProfileOf(Call& call, const std::string& tag);      // Returns the profile of a real or a made-up player.
// In a made-up team, somebody asks for lives every few hours. Call it while a real member is there to see it.
void LetMadeUpMateAskForLives(Call& call, const std::string& team);
Json AddLivesRequest(Call& call, const std::string& team, const std::string& tag);  // Returns the request's id.
// Keeps the caller's report for the operator. Returns false if the team has no such message.
bool ReportChatMessage(Call& call, const std::string& team, int64_t id);

struct Membership {
    std::string team;  // It is empty for a player without a team.
    bool leads = false;
};

Membership MembershipOf(Call& call, const std::string& tag);

struct Stay {
    std::string team;
    int64_t left = 0;  // It is INT64_MAX for a present member.
};

// Returns the player's last stay in a team that had begun by that time. It may have ended before.
Stay StayAt(Call& call, const std::string& tag, int64_t time);
Json FindTeam(Call& call, const std::string& id);  // Returns the team's row, or null.
Json PublicTeam(Call& call, Json row);             // Adds the members, and nothing that only they may see.
Json OwnTeam(Call& call);                          // Returns the caller's view of the caller's team, or null.
std::string ChatTokenKind(const std::string& team);

std::string AddTeam(Call& call, const Json& settings);  // Returns the new id.
void ChangeTeam(Call& call, const std::string& id, const Json& settings);
// The player leaves the old team first, and all of the player's other requests to join are withdrawn.
void AddMember(Call& call, const std::string& team, const Player& player, bool leads);
// Takes in a player who has asked to join. Somebody else chose the moment, so the player loses no prize of the former
// team, as if thrown out there. Returns false for a leader whom other members still need.
bool Admit(Call& call, const std::string& team, Player& player);
// A leader is followed by the member who joined first. The last member ends the team.
void RemoveMember(Call& call, const std::string& tag);
// Takes the player out of a team that they have not left by choice. It is open to them again from that time on, and
// other teams are open at once.
void ThrowOut(Call& call, Player& player, int64_t isOpenFrom);
void SetLeader(Call& call, const std::string& team, const std::string& tag);
void UpdateTotals(Call& call, const std::string& team);

constexpr int64_t JOIN_BAN = HOUR;            // From one joining to the next.
constexpr int64_t KICKS_ARE_KEPT = 30 * DAY;  // Events still pay for the help in a team that the player has lost.

struct TeamHistory {  // It stays with the player, so changing the team ends no waiting time.
    int64_t joinBanExpiry = 0, lastLivesRequest = 0;
    int64_t lastJoin = 0;                        // Into an open team.
    std::map<std::string, int64_t> kickedUntil;  // When each lost team is open again, by its id.

    void Describe(Fields& f) {
        f("joinBanExpiry", joinBanExpiry)("lastLivesRequest", lastLivesRequest);
        f("lastJoin", lastJoin)("kickedUntil", kickedUntil);
    }

    // Leaves out what is longer than any waiting time, because it comes from a clock that was ahead.
    static TeamHistory Of(Call& call, const Player& player);

    void Store(Player& player) const { player.Write("teams", *this); }
};

int64_t JoinCooldown(Call& call);          // In milliseconds.
int64_t LivesRequestInterval(Call& call);  // In milliseconds.
int64_t WeekOf(int64_t time);

}  // namespace game::backend

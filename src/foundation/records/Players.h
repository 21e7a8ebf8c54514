// What is shown of other players, and the records of special game modes that follow a player around.
#pragma once
#include "engine/core/Fields.h"
#include "foundation/records/enums/LiveEventEnums.h"

namespace game::records {

struct NimbraPeakPlayerData {
    std::vector<int64_t> crownExpiryTimes;  // In milliseconds since 1970, UTC. The first is the running crown's.
    int crownTotalWins = 0;

    void Describe(Fields& f) { f("crownExpiryTimes", crownExpiryTimes)("crownTotalWins", crownTotalWins); }

    bool HasActiveCrown(int64_t trustedTimeMs) const {
        return !crownExpiryTimes.empty() && trustedTimeMs < crownExpiryTimes.front();
    }
};

struct ExpertModePlayerData {
    int completedChallenges = 0, currentStreak = 0, bestStreak = 0;
    int64_t lastSuccess = 0;

    void Describe(Fields& f) {
        f("completedChallenges", completedChallenges)("currentStreak", currentStreak)("bestStreak", bestStreak);
        f("lastSuccess", lastSuccess);
    }
};

struct PlayerStat {
    std::string type;
    int count = 0;

    void Describe(Fields& f) { f("type", type)("count", count); }
};

struct PlayerMedalContainer {
    std::map<std::string, int> PlayerMedals;  // The names are those of MedalTypes, and others.

    void Describe(Fields& f) { f("PlayerMedals", PlayerMedals); }

    int GetMedalCount(const std::string& name) const {
        auto medal = PlayerMedals.find(name);
        return medal == PlayerMedals.end() ? 0 : medal->second;
    }

    int GetMedalCount(MedalTypes type) const { return GetMedalCount(ToString(type)); }

    int GoldMedals() const { return GetMedalCount(MedalTypes::gold); }

    int SilverMedals() const { return GetMedalCount(MedalTypes::silver); }

    int BronzeMedals() const { return GetMedalCount(MedalTypes::bronze); }

    void SetMedalCount(const std::string& name, int count) { PlayerMedals[name] = count; }

    void SetMedalCount(MedalTypes type, int count) { SetMedalCount(ToString(type), count); }

    void AddMedal(const std::string& name, int amount) { PlayerMedals[name] += amount; }

    void AddMedal(MedalTypes type, int amount) { AddMedal(ToString(type), amount); }

    int GetTotalMedalCount() const {
        int total = 0;
        for (auto& [name, count] : PlayerMedals) total += count;
        return total;
    }
};

struct Player {  // One entry of a leaderboard.
    std::string name;
    int score = 0, previousScore = 0;  // Races move from the previous one to the new one.
    int avatar = -1;                   // -1 means none.
    std::string tag, playerTag, teamId, teamName;
    int playerLevel = 0;
    int64_t spExpiry = 0;  // The end of the season pass in milliseconds since 1970, UTC.
    std::map<std::string, int> medals;
    std::optional<NimbraPeakPlayerData> nimbraPeakData;
    int sagaLevel = 0;
    bool bot = false;
    int avatarFrameType = 0, rankId = 0;
    std::string badge;

    void Describe(Fields& f) {
        f("name", name)("score", score)("previousScore", previousScore)("avatar", avatar)("tag", tag);
        f("playerTag", playerTag)("teamId", teamId)("teamName", teamName)("playerLevel", playerLevel);
        f("spExpiry", spExpiry)("medals", medals)("nimbraPeakData", nimbraPeakData)("sagaLevel", sagaLevel);
        f("bot", bot)("avatarFrameType", avatarFrameType)("rankId", rankId)("badge", badge);
    }
};

}  // namespace game::records

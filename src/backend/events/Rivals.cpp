#include "backend/events/Rivals.h"

#include <charconv>
#include <cmath>

#include "backend/core/Feature.h"
#include "backend/core/Shipped.h"
#include "backend/profile/Profile.h"

namespace game::backend {
namespace {

constexpr std::string_view TAG_PREFIX = "rival-";
constexpr int SHORTEST_PAUSE = 40, LONGEST_PAUSE = 420;  // The minutes between a rival's sessions.
constexpr int PAUSES_IN_HURRY = 20;  // In a race of a few hours, rivals come back so many times as soon.
constexpr int LEVELS_PER_PLAYER_LEVEL = 6;

double Fraction(data::GameRandom& random) { return random.NextInt(1001) / 1000.0; }

int CountOf(const Json& list) { return std::max(static_cast<int>(list.Size()), 1); }

}  // namespace

// The standard hash may differ between machines, so this is FNV-1a.
data::GameRandom Seeded(std::string_view seed) {
    uint64_t hash = 14695981039346656037u;
    for (unsigned char letter : seed) hash = (hash ^ letter) * 1099511628211u;
    data::GameRandom random(static_cast<int64_t>(hash | 1));
    for (int i = 0; i < 4; ++i) random.Advance();  // Similar seeds need a few steps to drift apart.
    return random;
}

int RivalScore(const std::string& seed, const Json& settings, int64_t from, int64_t to, int64_t now) {
    auto random = Seeded(seed);
    int first = 1 + random.NextInt(std::max(CountIn(settings, "firstScore"), 1));
    // Squaring makes most rivals casual and a few keen.
    double keenness = std::pow(Fraction(random), 2);
    double last = std::lerp<double>(CountIn(settings, "lowestScore"), CountIn(settings, "highestScore"), keenness);
    double curve = std::lerp(0.6, 1.4, Fraction(random));
    int64_t pause = (SHORTEST_PAUSE + random.NextInt(LONGEST_PAUSE - SHORTEST_PAUSE)) * MINUTE;
    if (settings["paceHours"]) pause /= PAUSES_IN_HURRY;
    int64_t played = std::max<int64_t>(now - from, 0) / pause * pause;
    double progress =
        now >= to ? 1 : static_cast<double>(played) / static_cast<double>(std::max<int64_t>(to - from, 1));
    int gained = static_cast<int>(std::max(last - first, 0.0) * std::pow(progress, curve));
    int score = CountIn(settings, "startScore") + first + gained;
    score -= score % std::max(CountIn(settings, "scoreStep"), 1);
    return settings["mostScore"] ? std::min(score, CountIn(settings, "mostScore")) : score;
}

Json AimLower(Json settings, int64_t eventStart, int64_t from, int64_t to) {
    double share = static_cast<double>(to - from) / std::max<double>(static_cast<double>(to - eventStart), 1);
    for (auto name : {"lowestScore", "highestScore"})
        settings.Set(name, static_cast<int>(settings[name].AsNumber() * std::clamp(share, 0.2, 1.0)));
    return settings;
}

const Json& People(Call& call) { return call.shipped.File("backend/Teams"); }

std::string RivalTag(const Json& people, const std::string& groupId, int index) {
    int names = CountOf(people["firstNames"]), endings = CountOf(people["nameEndings"]);
    int name = (Seeded(groupId).NextInt(names) + index) % names;
    int ending = (Seeded(groupId + std::to_string(name)).NextInt(endings) + index / names) % endings;
    return std::string(TAG_PREFIX) + std::to_string(ending * names + name);
}

Json RivalProfile(const Json& people, const std::string& tag) {
    int number = -1, names = CountOf(people["firstNames"]);
    if (tag.starts_with(TAG_PREFIX)) std::from_chars(tag.data() + TAG_PREFIX.size(), tag.data() + tag.size(), number);
    if (number < 0 || number / names >= CountOf(people["nameEndings"])) return {};
    auto random = Seeded(tag);
    int lowest = CountIn(people, "lowestLevel"), highest = std::max(CountIn(people, "highestLevel"), lowest);
    int level = static_cast<int>(std::lerp(lowest, highest, std::pow(Fraction(random), 2)));  // Most are beginners.
    Json profile;
    profile.MakeObject(/*room=*/10);
    profile.Append("playerTag", tag);
    profile.Append("name", std::string(people["firstNames"][number % names].AsText())
                               .append(people["nameEndings"][number / names].AsText()));
    profile.Append("avatar", 1 + random.NextInt(CountIn(people, "avatars")));
    profile.Append("playerLevel", 1 + level / LEVELS_PER_PLAYER_LEVEL);
    profile.Append("sagaLevel", level);
    AddMadeUpMedals(profile);
    return profile;
}

}  // namespace game::backend

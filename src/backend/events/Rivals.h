// Made-up rivals. They are computed from a seed when asked for, and nothing of them is stored. Their settings:
//   groupSize                  the rows of a leaderboard. At most half of them are real players
//   firstScore                 up to this many points are there when a group begins
//   lowestScore, highestScore  what they reach by the event's end. In a group that begins late they aim lower
//   startScore                 is added to all their scores, for a contest that begins at a certain score
//   paceHours                  they reach their end score so long after the group's start instead
//   mostScore                  no rival goes beyond it, as at the finish of a race
//   joinHours                  the group takes new players for so long
//   scoreStep                  all their scores are multiples of it
#pragma once
#include "backend/core/Call.h"
#include "framework/data/GameRandom.h"

namespace game::backend {

data::GameRandom Seeded(std::string_view seed);  // Its numbers are the same on every machine.

// Never falls as the time passes. The end score is reached at "to".
int RivalScore(const std::string& seed, const Json& settings, int64_t from, int64_t to, int64_t now);

// Returns the settings for rivals who begin later than their event, and so have less time.
Json AimLower(Json settings, int64_t eventStart, int64_t from, int64_t to);

const Json& People(Call& call);  // The names that rivals are made of.

// The rivals of a group have different names, and each keeps the tag in every group.
std::string RivalTag(const Json& people, const std::string& groupId, int index);
// Looks like a PublicProfile. A tag that belongs to no rival gives null.
Json RivalProfile(const Json& people, const std::string& tag);

}  // namespace game::backend

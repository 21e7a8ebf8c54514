// Made-up rivals. They are computed from a seed when asked for, and nothing of them is stored.
#pragma once
#include "backend/core/Call.h"

namespace game::backend {

// Never falls as the time passes. The settings are a schedule's "rivals", and the end score is reached at "to".
int RivalScore(const std::string& seed, const Json& settings, int64_t from, int64_t to, int64_t now);

const Json& People(Call& call);  // The names that rivals are made of.

// The rivals of a group have different names, and each keeps the tag in every group.
std::string RivalTag(const Json& people, const std::string& groupId, int index);
// Looks like a PublicProfile. A tag that belongs to no rival gives null.
Json RivalProfile(const Json& people, const std::string& tag);

}  // namespace game::backend

// What a level of each difficulty brings. The server names the difficulties, and the levels count them from 0.
#pragma once
#include <iterator>
#include <map>
#include <string>

namespace game::events {

// Returns 1 for a difficulty that the server does not mention.
inline int PointsForDifficulty(const std::map<std::string, int>& points, int difficulty) {
    constexpr const char* NAMES[] = {"normal", "hard", "extreme"};
    if (difficulty < 0 || difficulty >= std::ssize(NAMES)) return 1;
    auto found = points.find(NAMES[difficulty]);
    return found == points.end() ? 1 : found->second;
}

}  // namespace game::events

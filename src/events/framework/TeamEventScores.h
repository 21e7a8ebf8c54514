// What each member has added to a team's score in an event.
#pragma once
#include "engine/core/Fields.h"

namespace game::events {

struct TeamEventPlayerScore {
    std::string playerTag;
    int score = 0;

    void Describe(Fields& f) { f("playerTag", playerTag)("score", score); }
};

using TeamEventScores = std::vector<TeamEventPlayerScore>;  // The best member comes first.

// Counts from 0. It is -1 for a player who is not listed.
inline int IndexOfPlayer(const TeamEventScores& scores, const std::string& playerTag) {
    auto found = std::ranges::find(scores, playerTag, &TeamEventPlayerScore::playerTag);
    return found == scores.end() ? -1 : static_cast<int>(found - scores.begin());
}

inline int ScoreOfPlayer(const TeamEventScores& scores, const std::string& playerTag) {
    int index = IndexOfPlayer(scores, playerTag);
    return index < 0 ? 0 : scores[static_cast<std::size_t>(index)].score;
}

}  // namespace game::events

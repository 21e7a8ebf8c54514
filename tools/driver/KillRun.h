// Lets the bot play one saved game in process after process, and ends each by signal 9 at a random moment.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace game::driver {

struct KillReport {
    int kills = 0, wins = 0;
    // A problem is a process that failed in another way, an error in the log, or a win that was lost or counted twice.
    std::vector<std::string> problems;
};

KillReport RunKills(uint64_t seed, int kills);

}  // namespace game::driver

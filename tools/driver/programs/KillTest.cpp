// tools/kill-test ends the playing game by signal 9, again and again, and checks that its save survives.
#include <fmt/format.h>

#include "driver/KillRun.h"
#include "driver/Workers.h"
#include "engine/app/CommandLine.h"

using namespace game::driver;

int main(int argc, char** argv) {
    game::CommandLine line("tools/kill-test",
                           "Ends the playing game by signal 9 at random moments. It must start again each time, and no "
                           "win that was shown may be lost or counted twice.");
    // With jobs left at 0, RunJobs uses all cores.
    int saves = 10, kills = 20, firstSeed = 1, jobs = 0;
    const game::CommandLine::Details POSITIVE{.check = game::CommandLine::AtLeastOne()};
    line.Add("--saves", &saves, "The number of saved games, each of a new player.", POSITIVE);
    line.Add("--kills", &kills, "The number of kills for each saved game.", POSITIVE);
    line.Add("--seed", &firstSeed, "The seed of the first saved game.");
    line.Add("--jobs", &jobs, "The number of cores to use instead of all.", POSITIVE);
    if (auto end = line.Read(argc, argv)) return *end;

    bool passed = true;
    // Runs in a process of its own, so the report reaches the parent only as lines: first the
    // summary, then one for each problem.
    auto work = [&](int save) {
        auto report = RunKills(static_cast<uint64_t>(firstSeed + save), kills);
        SendLine(fmt::format("{} kills, {} wins, {} problems", report.kills, report.wins, report.problems.size()));
        for (auto& problem : report.problems) SendLine(problem);
    };
    RunJobs(saves, jobs, work, [&](int save, const JobResult& result) {
        // Giving this seed to --seed with --saves 1 runs the same job alone.
        fmt::print("Seed {}: {}{}\n", firstSeed + save, fmt::join(result.lines, "\n  "), result.failure);
        // A job without problems sends just the summary. Two problems make three lines and fail
        // the test, as does a job that crashed or hung, whatever it sent before.
        passed = passed && result.lines.size() == 1 && result.failure.empty();
    });
    return passed ? 0 : 1;
}

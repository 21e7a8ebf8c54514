// tools/kill-test ends the playing game by signal 9, again and again, and checks that its save survives.
#include <fmt/format.h>

#include <CLI/CLI.hpp>

#include "driver/KillRun.h"
#include "driver/Workers.h"

using namespace game::driver;

int main(int argc, char** argv) {
    CLI::App app(
        "Ends the playing game by signal 9 at random moments. It must start again each time, and no win that was "
        "shown may be lost or counted twice.",
        "tools/kill-test");
    int saves = 10, kills = 20, firstSeed = 1, jobs = 0;
    app.add_option("--saves", saves, "The number of saved games, each of a new player.")
        ->capture_default_str()
        ->check(CLI::PositiveNumber);
    app.add_option("--kills", kills, "The number of kills for each saved game.")
        ->capture_default_str()
        ->check(CLI::PositiveNumber);
    app.add_option("--seed", firstSeed, "The seed of the first saved game.")->capture_default_str();
    app.add_option("--jobs", jobs, "The number of cores to use instead of all.")->check(CLI::PositiveNumber);
    CLI11_PARSE(app, argc, argv);

    bool passed = true;
    auto work = [&](int save) {
        auto report = RunKills(static_cast<uint64_t>(firstSeed + save), kills);
        SendLine(fmt::format("{} kills, {} wins, {} problems", report.kills, report.wins, report.problems.size()));
        for (auto& problem : report.problems) SendLine(problem);
    };
    RunJobs(saves, jobs, work, [&](int save, const JobResult& result) {
        fmt::print("Seed {}: {}{}\n", firstSeed + save, fmt::join(result.lines, "\n  "), result.failure);
        passed = passed && result.lines.size() == 1 && result.failure.empty();
    });
    return passed ? 0 : 1;
}

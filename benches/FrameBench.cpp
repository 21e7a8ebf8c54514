// The slowest frame from the home screen through a won level and home again, with all live events. It may take 4 ms
// without drawing, because a phone is some four times slower. What a curtain hides is left out.
#include "Compare.h"
#include "driver/Driver.h"

using namespace game;

namespace {

constexpr int LEVEL = 60, RUNS = 3;

// A busy machine slows some frames of each run. Those that the game itself makes slow are slow in every run.
double SlowestThatComesBack() {
    std::map<double, std::vector<double>> milliseconds;  // By the second of the game.
    for (int run = 0; run < RUNS; ++run) {
        driver::Driver game({.mixesSound = false, .checkScreens = false, .events = "streak,milestone,arena"});
        game.Begin({.level = LEVEL, .atHome = true});
        game.EnterLevel();
        game.WinLevel();
        game.GoHome();
        for (auto& frame : game.SlowestFrames()) milliseconds[frame.second].push_back(frame.milliseconds);
    }
    double slowest = 0;
    for (auto& [second, times] : milliseconds)
        if (times.size() == RUNS) slowest = std::max(slowest, *std::ranges::min_element(times));
    return slowest;
}

void SlowestFrame(benchmark::State& state) {
    double total = 0;
    for (auto _ : state) total += SlowestThatComesBack();
    state.counters[Compare::FIGURE] = total / static_cast<double>(state.iterations()) * 1e6;
}

const Compare s_slowestFrame("the slowest frame of a level and the way home", &SlowestFrame, "", nullptr, /*rounds=*/1);

}  // namespace

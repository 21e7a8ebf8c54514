// Frames of the home screen, without drawing. An idle one may take 0.3 ms, with all live events 2 % of a frame, and one
// that opens a page 4 ms.
#include "AtHome.h"
#include "Compare.h"
#include "driver/Driver.h"
#include "meta/rankings/LeaderboardBlocks.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"

using namespace game;

namespace {

void IdleHomeFrame(benchmark::State& s) {
    AtHome([&] {
        for (auto _ : s) Frame::Run(STEP);
    });
}

void IdleHomeFrameWithEvents(benchmark::State& s) {
    driver::Driver game({.mixesSound = false, .checkScreens = false, .events = "all"});
    game.Begin({.level = 60, .atHome = true});
    game.GoHome();
    for (auto _ : s) Frame::Run(STEP);
}

// The figure is the slowest frame from the tap on the tab until the rows are there.
void OpenTopList(benchmark::State& s) {
    constexpr int FRAMES = 40;
    double sum = 0;
    for (auto _ : s) {
        AtHome([&] {
            Scenes::Find<shell::ScrollNavigationHandler>()->ScrollToLeaderboardScreen();
            sum += SlowestFrame(FRAMES);
            if (Scenes::FindAll<rankings::LeaderboardPlayerBlock>().size() < 2) s.SkipWithError("The list is empty.");
        });
    }
    s.counters[Compare::FIGURE] = sum / static_cast<double>(s.iterations());
}

const Compare s_idle("an idle home frame without drawing", &IdleHomeFrame, "", nullptr, /*rounds=*/600);
const Compare s_withEvents("an idle home frame with all live events", &IdleHomeFrameWithEvents, "2 % of a frame",
                           &ShareOfFrame<2>, /*rounds=*/600);
const Compare s_topList("the slowest frame of opening the top list", &OpenTopList, "", nullptr, /*rounds=*/2);

}  // namespace

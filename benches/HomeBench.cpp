// Frames of the home screen, without drawing. An idle one may take 0.3 ms, and one that opens a page 4 ms.
#include "AtHome.h"
#include "Compare.h"
#include "meta/rankings/LeaderboardBlocks.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"

using namespace game;

namespace {

void IdleHomeFrame(benchmark::State& s) {
    AtHome([&] {
        for (auto _ : s) Frame::Run(STEP);
    });
}

// The figure is the slowest frame from the tap on the tab until the rows are there. Only the main thread counts.
void OpenTopList(benchmark::State& s) {
    constexpr int FRAMES = 40;
    auto threadNanoseconds = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e9 + static_cast<double>(time.tv_nsec);
    };
    double sum = 0;
    for (auto _ : s) {
        AtHome([&] {
            double slowest = 0, start = threadNanoseconds();
            Scenes::Find<shell::ScrollNavigationHandler>()->ScrollToLeaderboardScreen();
            for (int i = 0; i < FRAMES; ++i) {
                Frame::Run(STEP);
                double end = threadNanoseconds();
                slowest = std::max(slowest, end - std::exchange(start, end));
            }
            if (Scenes::FindAll<rankings::LeaderboardPlayerBlock>().size() < 2) s.SkipWithError("The list is empty.");
            sum += slowest;
        });
    }
    s.counters[Compare::FIGURE] = sum / static_cast<double>(s.iterations());
}

const Compare s_idle("an idle home frame without drawing", &IdleHomeFrame, "", nullptr, /*rounds=*/600);
const Compare s_topList("the slowest frame of opening the top list", &OpenTopList, "", nullptr, /*rounds=*/2);

}  // namespace

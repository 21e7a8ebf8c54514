// Runs a measure in the whole game, once the home screen has settled.
#pragma once
#include "app/root/Application.h"
#include "engine/app/App.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/IInventory.h"

namespace game {

constexpr float STEP = 1 / 60.0f;

template <class F> void AtHome(F measure) {
    StaticReset::RunAll();
    ScratchFolder folder;
    App app;
    {
        root::Application application;
        Scenes::Services()->Resolve<contracts::ICoreProgress>()->SetCurrentLevelNumber(9);
        application.Play();
        while (Scenes::Active()->Name() != "DezeroRava") Frame::Run(STEP);
        app.Run(5);
        measure();
    }
    StaticReset::RunAll();
}

// Returns the nanoseconds of the slowest of the next frames. Only the main thread counts.
inline double SlowestFrame(int frames) {
    auto threadNanoseconds = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e9 + static_cast<double>(time.tv_nsec);
    };
    double slowest = 0, start = threadNanoseconds();
    for (int i = 0; i < frames; ++i) {
        Frame::Run(STEP);
        double end = threadNanoseconds();
        slowest = std::max(slowest, end - std::exchange(start, end));
    }
    return slowest;
}

}  // namespace game

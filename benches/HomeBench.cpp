// A frame of the home screen on which nothing happens, without drawing. It may take 0.3 ms.
#include "Compare.h"
#include "app/root/Application.h"
#include "engine/app/App.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/IInventory.h"

using namespace game;

namespace {

constexpr float STEP = 1 / 60.0f;

void IdleHomeFrame(benchmark::State& s) {
    StaticReset::RunAll();
    ScratchFolder folder;
    App app;
    {
        root::Application application;
        Scenes::Services()->Resolve<contracts::ICoreProgress>()->SetCurrentLevelNumber(9);
        application.Play();
        while (Scenes::Active()->Name() != "DezeroRava") Frame::Run(STEP);
        app.Run(5);
        for (auto _ : s) Frame::Run(STEP);
    }
    StaticReset::RunAll();
}

const Compare s_idle("an idle home frame without drawing", &IdleHomeFrame, "", nullptr, /*rounds=*/600);

}  // namespace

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

}  // namespace game

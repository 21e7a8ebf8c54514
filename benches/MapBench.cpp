// A frame of the journey map while it turns its pages, without drawing. All worlds may cost 1.2 times as much as a few.
#include "Compare.h"
#include "app/root/Application.h"
#include "engine/app/App.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/journey/map/JourneyMapPopup.h"
#include "shared/contracts/IInventory.h"

using namespace game;

namespace {

// Visits the first pages, so that their maps exist, and then turns from page to page among them. The first and the last
// are left out of the measurement, so that the page in view always has two neighbours.
void TurnPages(benchmark::State& s, int pageCount) {
    constexpr float STEP = 1 / 60.0f;
    constexpr int FRAMES_PER_PAGE = 36, LEVEL_IN_SECOND_WORLD = 105;
    StaticReset::RunAll();
    ScratchFolder folder;
    App app;
    {
        root::Application application;
        auto progress = Scenes::Services()->Resolve<contracts::ICoreProgress>();
        progress->SetCurrentLevelNumber(9);
        application.Play();
        while (Scenes::Active()->Name() != "DezeroRava") Frame::Run(STEP);
        app.Run(5);
        progress->SetCurrentLevelNumber(LEVEL_IN_SECOND_WORLD);
        auto map = ui::PopupHost::Show<journey::JourneyMapPopup>();
        map->Setup(nullptr, {});
        auto pager = map->Owner()->FindInChildren<journey::JourneyMapNavigation>();
        for (int page = pageCount - 1; page >= 1; --page) {
            pager->Scroll(page);
            app.Run(1);
        }
        int frame = 0, page = 1, direction = -1;
        for (auto _ : s) {
            if (frame++ % FRAMES_PER_PAGE == 0) {
                if (page == 1 || page == pageCount - 2) direction = -direction;
                pager->Scroll(page += direction);
            }
            Frame::Run(STEP);
        }
    }
    StaticReset::RunAll();
}

const Compare s_map(
    "a scrolling frame of the map of all seven worlds", [](benchmark::State& s) { TurnPages(s, 7); },
    "a map of four worlds", [](benchmark::State& s) { TurnPages(s, 4); }, /*rounds=*/720);

}  // namespace

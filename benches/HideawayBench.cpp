// The hidden treasure: a wall of 8 by 10 stones may take 4 ms of processor to open.
#include "AtHome.h"
#include "Compare.h"
#include "engine/scene/Content.h"
#include "events/MadeUpEvents.h"
#include "events/hub/EventManager.h"
#include "events/kinds/hideaway/HiddenObjectsGridView.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IEventScreens.h"

using namespace game;
using namespace game::events;
using namespace game::events::hideaway;

namespace {

void OpenWall(benchmark::State& s) {
    AtHome([&] {
        EditPlayerStates([](Json& state) {
            auto treasure = Content::ReadJson("events/hideaway/HatchlingHideaway.schedule").value()["record"];
            treasure.Set("id", "treasure");
            treasure.Set("requiredSagaLevel", 1);
            treasure.Set("start", 1);
            treasure.Set("end", int64_t((Time::Utc() + 1800) * 1000));
            treasure.Set("rounds", Json::Parse(R"([{"rows":10,"columns":8,"twoHpBlocksPercentage":15}])"));
            treasure.Set("state", Json::Parse(R"({"HatchlingHideaway":"{\"CurrentRound\":4,\"CurrentScore\":9}"})"));
            Json events = Json().MakeArray();
            events.Add(treasure);
            state.Set("hideawayEvents", events);
        });
        auto hub = Scenes::Services()->Resolve<EventManager>();
        hub->RefreshData({});
        for (int frame = 0; frame < 120; ++frame) Frame::Run(STEP);
        ui::PopupHost::CloseAll(/*closeImmediately=*/true);
        auto ev = hub->GetFirstEventOfType<HiddenObjectsEvent>();
        hub->SetInfoSeen(*ev);
        hub->IncreaseViewCount(ev);
        auto open = [&] { Scenes::Services()->Resolve<contracts::IEventPopupService>()->ShowEventPopup(ev, {}, {}); };
        auto close = [] {
            ui::PopupHost::CloseAll(/*closeImmediately=*/true);
            for (int frame = 0; frame < 5; ++frame) Frame::Run(STEP);
        };
        open();  // The first time also loads the pictures.
        if (!Scenes::Find<HiddenObjectsGridView>()) s.SkipWithError("There is no wall.");
        close();
        for (auto _ : s) {
            open();
            s.PauseTiming();
            close();
            s.ResumeTiming();
        }
    });
}

const Compare s_wall("opening a wall of 80 stones", &OpenWall, "", nullptr, /*rounds=*/20);

}  // namespace

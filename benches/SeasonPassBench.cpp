// An idle frame of the home screen during a season pass, with its banner and the whole band awake, may take one and a
// half times as long as one without.
#include "AtHome.h"
#include "Compare.h"
#include "engine/sound/AudioOutput.h"
#include "events/MadeUpEvents.h"
#include "events/hub/EventManager.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shell/badges/MetaBadgeGroup.h"
#include "meta/shell/screen/PlayScreen.h"
#include "server/state/PlayerStateResponse.h"

using namespace game;
using namespace game::events;

namespace {

Json MakePasses() {
    Json pass = Json::Parse(R"({"id":"pass","eventType":"Level","configuration":"SeasonPass","start":1,"score":10,
        "backgroundUnlockTiers":[0,1,2,3,4,5],"seasonPassRewards":[],
        "rewards":[{"price":0},{"price":1},{"price":2},{"price":3},{"price":4},{"price":5},{"price":600}]})");
    pass.Set("end", int64_t((Time::Utc() + 1800) * 1000));
    Json passes = Json().MakeArray();
    passes.Add(pass);
    return passes;
}

template <bool HAS_PASS> void IdleFrame(benchmark::State& s) {
    AtHome([&] {
        if (HAS_PASS) {
            EditPlayerStates([](Json& state) { state.Set("seasonPassEvents", MakePasses()); });
            Scenes::Services()->Resolve<EventManager>()->RefreshData({});
        }
        for (int i = 0; i < 40; ++i) {  // The track opens, and then the band wakes up.
            ui::PopupHost::CloseAll(/*closeImmediately=*/true);
            for (int frame = 0; frame < 60; ++frame) Frame::Run(STEP);
        }
        Signals::Send<RefreshEventBadgesEvent>();
        Scenes::Find<shell::PlayScreen>()->SetLevelScreen(/*isInNimbraPeak=*/false, /*isFromCreation=*/false);
        for (int frame = 0; frame < 120; ++frame) Frame::Run(STEP);
        bool isShown = false;
        for (auto& banner : Scenes::FindAll<shell::IMetaBanner>()) isShown |= banner->IsBannerVisible();
        if (isShown != HAS_PASS) s.SkipWithError("The banner is not as it should be.");
        if (ui::PopupHost::AnyPopupVisible()) s.SkipWithError("A popup is open.");
        AudioOutput::Silence();  // On a phone, another thread mixes the voices of the band.
        for (auto _ : s) Frame::Run(STEP);
    });
}

const Compare s_banner("an idle home frame with the season pass", &IdleFrame<true>, "one without", &IdleFrame<false>,
                       /*rounds=*/300);

}  // namespace

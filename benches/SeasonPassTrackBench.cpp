// A scrolling frame of a season's track may take 1.2 times as long with sixty tiers as with ten.
#include "AtHome.h"
#include "Compare.h"
#include "engine/ui/ScrollView.h"
#include "events/MadeUpEvents.h"
#include "events/hub/EventManager.h"
#include "events/kinds/seasonpass/SeasonPassInfo.h"
#include "events/kinds/seasonpass/SeasonPassPopup.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IPopupService.h"

using namespace game;
using namespace game::events;

namespace {

constexpr const char* ID = "track";

// Makes a list of one pass whose two reward tracks both have the given number of tiers.
Json MakePasses(int tiers) {
    Json gifts = Json().MakeArray(), golden = Json().MakeArray();
    for (int i = 0; i < tiers; ++i)
        for (auto* track : {&gifts, &golden}) {
            Json tier = Json::Parse(R"({"items":[{"type":"Currency","id":"HardCoin","amount":10}]})");
            // Prices run from 10 to 600 for sixty tiers. The score is 0, so each price lies above
            // it.
            tier.Set("price", 10 * (i + 1));
            track->Add(tier);
        }
    Json pass = Json::Parse(R"({"eventType":"Level","configuration":"SeasonPass","start":1,"score":0})");
    pass.Set("id", ID);
    // Reckoned from the present, so the pass is still running whenever the benchmark starts.
    pass.Set("end", int64_t((Time::Utc() + 1800) * 1000));
    pass.Set("rewards", gifts);
    pass.Set("seasonPassRewards", golden);
    Json passes = Json().MakeArray();
    passes.Add(pass);
    return passes;
}

// The track moves up and down over its whole length.
template <int TIERS> void ScrollTrack(benchmark::State& s) {
    AtHome([&] {
        auto services = Scenes::Services();
        EditPlayerStates([](Json& state) { state.Set("seasonPassEvents", MakePasses(TIERS)); });
        seasonpass::SeasonPassInfo::SetInfoTutorial(*services->Resolve<bases::UserDataBase>(), ID, /*isShown=*/true);
        // Has to follow the edit of the player's state, since GetEventById below looks for the
        // pass under ID.
        services->Resolve<EventManager>()->RefreshData({});
        // A popup that opens by itself in these 600 frames is closed when the next round begins,
        // before the track is shown.
        for (int i = 0; i < 20; ++i) {
            ui::PopupHost::CloseAll(/*closeImmediately=*/true);
            for (int frame = 0; frame < 30; ++frame) Frame::Run(STEP);
        }
        auto popup = services->Resolve<contracts::IPopupService>()->ShowFromBundle<seasonpass::SeasonPassPopup>(
            Assets::Get<Entity>("events/seasonpass/Track"));
        popup->Setup(services->Resolve<EventManager>()->GetEventById(ID), {});
        // The popup gets time to open and lay itself out before its sizes are read.
        for (int frame = 0; frame < 180; ++frame) Frame::Run(STEP);
        auto scroll = popup->Owner()->FindInChildren<ScrollView>();
        // The way the content can move is its height less that of the viewport. The sign of by is
        // the direction.
        float length = scroll->Content()->Rect().Size().y - scroll->Viewport()->Rect().Size().y, at = 0, by = 30;
        for (auto _ : s) {
            // Turns round before a step would leave the range from 0 to length. With a length of
            // 100 the track goes to 30, 60, 90, 60, 30, 0 and 30 again.
            if (at + by > length || at + by < 0) by = -by;
            scroll->Content()->Rect().SetAnchoredPosition({0, at += by});
            Frame::Run(STEP);
        }
    });
}

const Compare s_track("a scrolling frame of a season's track with 60 tiers", &ScrollTrack<60>, "one with 10 tiers",
                      &ScrollTrack<10>, /*rounds=*/300);

}  // namespace

// The sticker album: 10,000 envelopes may take 50 ms to draw. No frame may take more than 4 ms while the book opens or
// a page is turned.
#include "AtHome.h"
#include "Compare.h"
#include "engine/scene/Content.h"
#include "events/MadeUpEvents.h"
#include "events/hub/EventManager.h"
#include "events/kinds/album/AlbumTab.h"
#include "events/kinds/album/SetPopup.h"
#include "events/kinds/album/SnapDraw.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"
#include "server/state/PlayerStateResponse.h"

using namespace game;
using namespace game::events;
using namespace game::events::album;

namespace {

void DrawEnvelopes(benchmark::State& s) {
    progression::NimbraAlbumRulesData rules;
    ReadJson(Content::ReadJson("config/NimbraAlbumRulesConfig").value()["m_data"], rules);
    progression::ChapterRarities chapters;
    ReadJson(Content::ReadJson("events/album/Album.schedule").value()["record"]["chapterSnapRarities"], chapters);
    int snaps = progression::CountSnaps(chapters);
    progression::OwnedSnaps owned;
    for (int snap = 0; snap < snaps / 2; ++snap) owned[progression::NimbraAlbumSnapKey::Format(snap)] = 1;
    std::vector<std::string> ids(static_cast<std::size_t>(snaps), "snap");
    int64_t seed = 0;
    for (auto _ : s)
        for (int i = 0; i < 10'000; ++i) {
            NimbraAlbumSnapDrawer drawer(rules, ids, chapters, NimbraAlbumSnapDrawer::ALL_CHAPTERS,
                                         /*albumTierIndex=*/0);
            benchmark::DoNotOptimize(drawer.DrawSnaps(++seed, rules.EnvelopeDefinitions.front(), owned, 0, {}));
        }
}

template <class F> void InAlbum(benchmark::State& s, F measure) {
    double sum = 0;
    for (auto _ : s) {
        AtHome([&] {
            EditPlayerStates([](Json& state) {
                auto album = Content::ReadJson("events/album/Album.schedule").value()["record"];
                album.Set("id", "album");
                album.Set("requiredSagaLevel", 1);
                album.Set("start", 1);
                album.Set("end", int64_t((Time::Utc() + 1800) * 1000));
                Json albums = Json().MakeArray();
                albums.Add(album);
                state.Set("nimbraAlbumEvents", albums);
            });
            Scenes::Services()->Resolve<EventManager>()->RefreshData({});
            for (int frame = 0; frame < 120; ++frame) Frame::Run(STEP);
            Scenes::Find<shell::ScrollNavigationHandler>()->ScrollToAlbumScreen();
            sum += measure();
            if (!Scenes::Find<NimbraAlbumNavigationTabMain>()) s.SkipWithError("There is no album.");
        });
    }
    s.counters[Compare::FIGURE] = sum / static_cast<double>(s.iterations());
}

void OpenBook(benchmark::State& s) {
    InAlbum(s, [] { return SlowestFrame(/*frames=*/40); });
}

void TurnPage(benchmark::State& s) {
    InAlbum(s, [] {
        SlowestFrame(/*frames=*/40);
        Scenes::Services()->Resolve<NimbraAlbumSetPopupController>()->ShowSetPopup(0);
        SlowestFrame(/*frames=*/90);
        Scenes::Find<NimbraAlbumSetPopup>()->ShowNext();
        return SlowestFrame(/*frames=*/30);
    });
}

const Compare s_book("the slowest frame of opening the album", &OpenBook, "", nullptr, /*rounds=*/2);
const Compare s_page("the slowest frame of turning a page of the album", &TurnPage, "", nullptr, /*rounds=*/2);
const Compare s_draws("10,000 envelopes of the album", &DrawEnvelopes);

}  // namespace

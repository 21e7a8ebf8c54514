// The sticker album: 10,000 envelopes may take 50 milliseconds to draw.
#include "Compare.h"
#include "engine/scene/Content.h"
#include "events/kinds/album/SnapDraw.h"

using namespace game;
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

const Compare s_draws("10,000 envelopes of the album", &DrawEnvelopes);

}  // namespace

// The flash race. Seven players race to a number of won levels, and the chest of each place waits at the top. Whoever
// has claimed it may race again.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

class FlashRace : public EventKind {
public:
    // No operation begins a round. The first win after a claim does.
    bool TakesScore(PlayerEvent& event) const override {
        if (event.rewardsClaimed && StaysAfterClaim(event)) event.StartRound();
        return !event.finalBoard && !event.rewardsClaimed;
    }

    void OnScore(PlayerEvent& event, int) const override {
        int target = CountIn(event.record, "targetScore");
        if (event.score < target) return;
        if (event.score > target) event.SetScore(target);
        // Whoever is at the top already is ahead, whatever the names are.
        auto board = event.Board();
        Json own, ranked = Json().MakeArray();
        for (auto& row : board.Items())
            if (row["tag"].AsText() == event.call.Me().tag) own = row;
        bool isPlaced = false;
        for (auto& row : board.Items()) {
            if (row["tag"].AsText() == event.call.Me().tag) continue;
            if (!isPlaced && row["score"].AsInt() < target) {
                ranked.Add(own);
                isPlaced = true;
            }
            ranked.Add(row);
        }
        if (!isPlaced) ranked.Add(own);
        event.finalBoard = std::move(ranked);
        EventKind::Conclude(event);
    }

    bool StaysAfterClaim(const PlayerEvent& event) const override {
        return event.round + 1 < CountIn(event.record, "maxRounds");
    }

    // A race that nobody finished for the player pays nothing, and only shows its end.
    void Conclude(PlayerEvent& event) const override {
        if (event.score < CountIn(event.record, "targetScore")) event.AddBundle(names.endSuffix, Json());
    }

    void Decorate(PlayerEvent& event, Json& record) const override { record.Set("roundsComplete", event.round); }
};

}  // namespace

BACKEND_EVENT(FlashRace, .name = "flashrace", .schedule = "events/flashrace/FlashRace.schedule",
              .list = "flashRaceEvents", .source = BundleSource::RaceEvent, .awardsMedals = false);

}  // namespace game::backend

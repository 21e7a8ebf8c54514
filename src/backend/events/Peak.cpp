// The peak: a contest each week for those who have won all levels. Its first place wears a crown until the next one
// ends.
#include "backend/core/Shipped.h"
#include "backend/events/Calendar.h"
#include "backend/profile/Profile.h"
#include "foundation/records/Players.h"

namespace game::backend {
namespace {

using records::NimbraPeakPlayerData;

constexpr const char* CROWNS = "nimbraPeakData";  // The game reads the profile's member of this name.
constexpr const char* LEVELS_WON = "nimbraPeakScore";
constexpr std::size_t MOST_CROWNS = 10;  // The older ones have long expired.

int LastLevel(Call& call) { return HighestSagaLevel(call) - 1; }

class Peak : public EventKind {
public:
    // The event must be known before the player has won the last level, which comes earlier in a game that lacks the
    // latest update. Whoever has climbed when an update brings more levels keeps this event to its end.
    bool IsOffered(Call& call) const override {
        constexpr int LEVELS_AHEAD = 100;
        bool isOffered = call.Me().SagaLevel() > LastLevel(call) - LEVELS_AHEAD;
        if (!isOffered) WithCurrentEvent(call, "peak", [&](PlayerEvent& event) { isOffered = WasPlayed(event); });
        return isOffered;
    }

    void Conclude(PlayerEvent& event) const override {
        EventKind::Conclude(event);
        if (event.Position() != 1) return;
        ChangeCrowns(event.call.Me(), [&](NimbraPeakPlayerData& crowns) {
            crowns.crownExpiryTimes.insert(crowns.crownExpiryTimes.begin(), CrownExpiry(event));
            crowns.crownExpiryTimes.resize(std::min(crowns.crownExpiryTimes.size(), MOST_CROWNS));
            ++crowns.crownTotalWins;
        });
    }

    void Reopen(PlayerEvent& event) const override {
        ChangeCrowns(event.call.Me(), [&](NimbraPeakPlayerData& crowns) {
            if (std::erase(crowns.crownExpiryTimes, CrownExpiry(event)) > 0) --crowns.crownTotalWins;
        });
    }

    void Decorate(PlayerEvent& event, Json& record) const override {
        record.Set("maxSagaLevel", LastLevel(event.call));
    }

    static void ChangeCrowns(Player& player, const std::function<void(NimbraPeakPlayerData&)>& change) {
        auto crowns = player.Read<NimbraPeakPlayerData>(CROWNS);
        change(crowns);
        player.Write(CROWNS, crowns);
        Distinguish(player, CROWNS, WriteJson(crowns));
    }

private:
    static int64_t CrownExpiry(const PlayerEvent& event) { return event.end + (event.end - event.start); }
};

void RestoreCrowns(Call& call, const std::string&, const Json& copy) {
    NimbraPeakPlayerData kept;
    ReadJson(copy, kept);
    kept.crownExpiryTimes.resize(std::min(kept.crownExpiryTimes.size(), MOST_CROWNS));
    Peak::ChangeCrowns(call.Me(), [&](NimbraPeakPlayerData& crowns) { crowns = kept; });
}

void RestoreLevelsWon(Call& call, const std::string&, const Json& copy) {
    call.Me().features[LEVELS_WON].Set("count", CountIn(copy, "count"));
    Distinguish(call.Me(), LEVELS_WON, CountIn(copy, "count"));
}

void WinLevel(Call& call, const Json& operation) {
    auto season = TextIn(operation, "seasonId");
    if (!season.empty() && !WithEventOrPast(call, season, [](PlayerEvent&) {})) return;
    RewardLevel(call, operation, /*level=*/0);
    int won = CountIn(call.Me().features[LEVELS_WON], "count") + 1;
    call.Me().features[LEVELS_WON].Set("count", won);
    Distinguish(call.Me(), LEVELS_WON, won);
}

BACKEND_OPERATION("NimbraPeakLevel", WinLevel);
BACKEND_REGISTER(Kept, CROWNS, &CopyFeature, &RestoreCrowns);
BACKEND_REGISTER(Kept, LEVELS_WON, &CopyFeature, &RestoreLevelsWon);

}  // namespace

BACKEND_EVENT(Peak, .name = "peak", .schedule = "events/peak/Peak.schedule", .list = "nimbraPeakEvents",
              .source = BundleSource::NimbraPeak, .isAlwaysOn = true);

}  // namespace game::backend

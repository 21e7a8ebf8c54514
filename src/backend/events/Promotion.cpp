// A promotion. The levels must be passed before the lease of its code ends; the code can be redeemed until the event's
// end.
#include "backend/events/TierEvents.h"

namespace game::backend {
namespace {

constexpr const char* REDEEM_END = "redeemEnd";  // In the event's notes.

// Until the levels are passed, the event ends with the lease. So the time of a win decides whether it counts.
class Promotion : public TierEventKind {
public:
    bool TakesScore(PlayerEvent& event) const override { return !IsPassed(event); }

    void OnScore(PlayerEvent& event, int points) const override {
        TierEventKind::OnScore(event, points);
        if (IsPassed(event)) event.end = RedeemEnd(event);
    }

    void OnRequest(PlayerEvent& event) const override {
        if (!event.notes[REDEEM_END]) event.notes.Set(REDEEM_END, event.end);
        if (!IsPassed(event)) event.end = std::min(event.end, LeaseEnd(event));
    }

    void Decorate(PlayerEvent& event, Json& record) const override {
        TierEventKind::Decorate(event, record);
        record.Set("codeLeaseExpiration", LeaseEnd(event));
        record.Set("redeemExpiration", IsPassed(event) ? event.end : RedeemEnd(event));
    }

    // Levels that were won in time may be reported after a request that has already ended the event.
    static void Reopen(PlayerEvent& event, int64_t timeOfWin) {
        if (!event.concluded || IsPassed(event) || timeOfWin < event.start || timeOfWin >= event.end) return;
        event.concluded = event.rewardsClaimed = false;
        std::erase_if(event.call.Me().stock.bundles,
                      [id = event.id + event.kind.names.endSuffix](auto& bundle) { return bundle.Id == id; });
    }

private:
    static bool IsPassed(const PlayerEvent& event) { return event.score >= CountIn(event.record, "levelsToPass"); }

    static int64_t RedeemEnd(const PlayerEvent& event) { return event.notes[REDEEM_END].AsInt(event.end); }

    static int64_t LeaseEnd(const PlayerEvent& event) {
        return std::min(RedeemEnd(event), event.start + CountIn(event.record, "leaseHours") * HOUR);
    }
};

// It runs before the points are added.
void ReopenPromotions(Call& call, const Json& operation, int) {
    for (auto& earned : operation["eventScores"].Items())
        WithEventOrPast<Promotion>(
            call, earned, [&](PlayerEvent& event) { Promotion::Reopen(event, operation["timestamp"].AsInt()); });
}

BACKEND_LEVEL_WON(399, ReopenPromotions);
BACKEND_EVENT(Promotion, .name = "promotion", .schedule = "events/promotion/Promotion.schedule", .list = "promotions",
              .source = BundleSource::PromotionEvent);

}  // namespace
}  // namespace game::backend

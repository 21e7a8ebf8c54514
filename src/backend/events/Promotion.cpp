// A promotion. The levels must be passed before the lease of its code ends; the code can be redeemed until the event's
// end.
#include "backend/events/TierEvents.h"

namespace game::backend {
namespace {

class Promotion : public TierEventKind {
public:
    bool TakesScore(PlayerEvent& event) const override { return !IsPassed(event) && event.call.now < LeaseEnd(event); }

    void OnRequest(PlayerEvent& event) const override {
        if (!IsPassed(event) && event.call.now >= LeaseEnd(event)) event.end = std::min(event.end, LeaseEnd(event));
    }

    void Decorate(PlayerEvent& event, Json& record) const override {
        TierEventKind::Decorate(event, record);
        record.Set("codeLeaseExpiration", LeaseEnd(event));
        record.Set("redeemExpiration", event.end);
    }

private:
    static bool IsPassed(const PlayerEvent& event) { return event.score >= CountIn(event.record, "levelsToPass"); }

    static int64_t LeaseEnd(const PlayerEvent& event) {
        return std::min(event.end, event.start + CountIn(event.record, "leaseHours") * HOUR);
    }
};

BACKEND_EVENT(Promotion, .name = "promotion", .schedule = "events/promotion/Promotion.schedule", .list = "promotions",
              .source = BundleSource::PromotionEvent);

}  // namespace
}  // namespace game::backend

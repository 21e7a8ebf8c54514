// The piggy bank. Won levels drop coins into it, and a purchase pays them all. What is in it is the event's score.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

constexpr const char* PURCHASES = "purchases";

class PiggyBank : public EventKind {
public:
    bool TakesScore(PlayerEvent& event) const override { return !IsSoldOut(event); }

    void OnScore(PlayerEvent& event, int) const override {
        event.SetScore(std::min(event.score, CountIn(event.record, "piggyCapacity")));
    }

    bool OnPurchase(PlayerEvent& event, StorePurchase& purchase) const override {
        if (purchase.productId != TextIn(event.record, "shopConfigProduct") || !IsForSale(event)) return false;
        purchase.bundle.Items = {{"Currency", "HardCoin", event.score}};
        event.SetScore(0);
        event.notes.Set(PURCHASES, CountIn(event.notes, PURCHASES) + 1);
        if (IsSoldOut(event)) event.AddBundle(names.endSuffix, Bundle());
        return true;
    }

    // After the end, a pig that is heavy enough can be bought a last time.
    bool WasPlayed(PlayerEvent& event) const override { return IsForSale(event); }

    void Decorate(PlayerEvent& event, Json& record) const override {
        // The game compares this with the capacity, and then shows no coins for a level. A full pig still shows them.
        record.Set("score", 0);
        auto& progress = record.Set("progress", {});
        progress.Set("balance", event.score);
        progress.Set("purchaseCount", CountIn(event.notes, PURCHASES));
    }

private:
    static bool IsSoldOut(const PlayerEvent& event) {
        int limit = CountIn(event.record, "purchaseLimit");
        return limit > 0 && CountIn(event.notes, PURCHASES) >= limit;
    }

    static bool IsForSale(const PlayerEvent& event) {
        return event.score > 0 && event.score >= CountIn(event.record, "allowPurchaseThreshold") && !IsSoldOut(event);
    }
};

}  // namespace

BACKEND_EVENT(PiggyBank, .name = "piggybank", .schedule = "events/piggybank/PiggyBank.schedule",
              .list = "piggyBankEvents", .source = BundleSource::PiggyBankEvent);

}  // namespace game::backend

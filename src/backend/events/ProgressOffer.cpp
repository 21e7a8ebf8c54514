// The ladder of coins. Won levels fill its steps, and a purchase opens all of them, also those that are reached later.
#include "backend/events/TierEvents.h"

namespace game::backend {
namespace {

constexpr const char* PURCHASED = "purchased";

bool IsPurchased(const PlayerEvent& event) { return event.notes[PURCHASED].AsBool(); }

class ProgressOffer : public TierEventKind {
public:
    bool OnPurchase(PlayerEvent& event, StorePurchase& purchase) const override {
        auto isProduct = [&](const char* member) { return purchase.productId == TextIn(event.record, member); };
        if (IsPurchased(event) || !(isProduct("iapProduct") || isProduct("discountIapProduct"))) return false;
        // No further step can be reached after the end, so a late purchase may find too few. The product pays then.
        bool isOver = event.rewardsClaimed || event.concluded || event.call.now >= event.end;
        if (isOver && (event.rewardsClaimed || !WasPlayed(event))) return false;
        event.notes.Set(PURCHASED, true);
        purchase.bundle.Items.clear();  // The steps pay.
        for (int tier = 0, reached = ReachedTiers(event, event.score); tier < reached; ++tier) OnTier(event, tier);
        return true;
    }

    // After the end, a ladder that was climbed high enough can be bought a last time.
    bool WasPlayed(PlayerEvent& event) const override {
        int least = CountIn(event.record, "minRewardsForLastChancePopup");
        return IsPurchased(event) || (least > 0 && ReachedTiers(event, event.score) >= least);
    }

    void Decorate(PlayerEvent& event, Json& record) const override {
        TierEventKind::Decorate(event, record);
        record.Set(PURCHASED, IsPurchased(event));
    }

protected:
    Track TrackOf(const PlayerEvent&) const override {
        return {.source = BundleSource::ProgressOffer, .isClaimedByHand = true};
    }

    void OnTier(PlayerEvent& event, int tier) const override {
        if (!IsPurchased(event)) return;
        TierEventKind::OnTier(event, tier);
        // The claim of the empty end bundle lets a finished ladder go before its time.
        if (std::cmp_equal(tier + 1, event.record["rewards"].Size())) event.AddBundle(names.endSuffix, Json());
    }
};

}  // namespace

BACKEND_EVENT(ProgressOffer, .name = "progress", .schedule = "events/progress/Progress.schedule",
              .list = "progressOffers", .source = BundleSource::ProgressOffer);

}  // namespace game::backend

// Chains of offers, of which each opens the next one: the rolling offer and the quest offer.
#include "backend/events/Calendar.h"
#include "backend/store/Store.h"

namespace game::backend {
namespace {

std::string ClaimsKey(int index) { return "claims_" + std::to_string(index); }

int ClaimCount(const PlayerEvent& event, int index) { return CountIn(event.notes, ClaimsKey(index).c_str()); }

bool IsOpen(const PlayerEvent& event, int index) {
    auto& offers = event.record["offers"];
    return index >= 0 && std::cmp_less(index, offers.Size()) && (index == 0 || ClaimCount(event, index - 1) > 0) &&
           ClaimCount(event, index) < std::max(1, CountIn(offers[index], "maxClaimAmount"));
}

bool HasPaidGift(const PlayerEvent& event) {
    bool isPaid = false;
    auto& offers = event.record["offers"];
    for (int index = 0; std::cmp_less(index, offers.Size()); ++index) {
        if (!offers[index]["isFree"].AsBool())
            isPaid = isPaid || ClaimCount(event, index) > 0;
        else if (isPaid && IsOpen(event, index))
            return true;
    }
    return false;
}

void CountClaim(PlayerEvent& event, int index) { event.notes.Set(ClaimsKey(index), ClaimCount(event, index) + 1); }

class OfferChain : public UnscoredKind {
public:
    // The product's own items are what was bought, so only the claim is counted.
    bool OnPurchase(PlayerEvent& event, StorePurchase& purchase) const override {
        int index = static_cast<int>(purchase.properties["offer_index"].AsInt(-1));
        auto& offer = event.record["offers"][index];
        if (!IsOpen(event, index) || offer["isFree"].AsBool() || purchase.productId != TextIn(offer, "productId"))
            return false;
        CountClaim(event, index);
        return true;
    }

    // Free gifts that a purchase has unlocked were paid for. The chain stays in the list until they are taken.
    bool WasPlayed(PlayerEvent& event) const override { return HasPaidGift(event); }

    void Decorate(PlayerEvent& event, Json& record) const override {
        auto& purchases = record.Set("purchases", {}).MakeArray();
        for (int index = 0; std::cmp_less(index, event.record["offers"].Size()); ++index) {
            if (ClaimCount(event, index) == 0) continue;
            auto& entry = purchases.Add({});
            entry.Set("offerIndex", index);
            entry.Set("claimAmount", ClaimCount(event, index));
        }
    }
};

void ClaimFreeOffer(Call& call, const Json& operation) {
    WithEventOrPast<OfferChain>(call, operation, [&](PlayerEvent& event) {
        int index = static_cast<int>(operation["offerIndex"].AsInt(-1));
        auto& offer = event.record["offers"][index];
        if (!IsOpen(event, index) || !offer["isFree"].AsBool()) return;
        auto items =
            ShownItems(call, TextIn(offer, "productId"), /*isFree=*/true, TextIn(operation, "configSignature"));
        if (items.empty()) return;
        CountClaim(event, index);
        event.PayAtOnce("_free_" + std::to_string(index), std::move(items), operation["timestamp"].AsInt());
    });
}

}  // namespace

BACKEND_OPERATION("ClaimFreeOffer", ClaimFreeOffer);
BACKEND_EVENT(OfferChain, .name = "rolling", .schedule = "events/rolling/Rolling.schedule",
              .list = "rollingOfferEvents", .source = BundleSource::RollingOfferEvent);
BACKEND_EVENT(OfferChain, .name = "quest", .schedule = "events/rolling/Quest.schedule", .list = "questOfferEvents",
              .source = BundleSource::QuestOfferEvent);

}  // namespace game::backend

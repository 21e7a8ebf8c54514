// Sets of offers, of which the player takes one or all. Each purchase and each free gift brings the next set.
#include "backend/events/Calendar.h"
#include "backend/store/Store.h"

namespace game::backend {
namespace {

constexpr const char *HISTORY = "history", *STATE = "ChooseBundle", *FREE = "Free_0", *DUMMY = "All_Dummy";

// Each entry of the history has taken one set. Without repeats, there is none after the last.
const Json& CurrentSet(const PlayerEvent& event) {
    auto& sets = event.record["bundleSet"];
    std::size_t taken = event.notes[HISTORY].Size();
    if (event.record["repeatable"].AsBool() && sets.Size() > 0) taken %= sets.Size();
    return sets[static_cast<int>(taken)];
}

// Returns whether the set has such an offer.
bool TakeOffer(PlayerEvent& event, const std::string& productId, bool isFree) {
    for (auto& bundle : CurrentSet(event)["bundles"].Items()) {
        auto type = TextIn(bundle, "offerType");
        if (TextIn(bundle, "productId") != productId || (type == FREE) != isFree || type == DUMMY) continue;
        Json taken = bundle, history = event.notes[HISTORY];
        taken.Set("purchasedTime", event.call.now);
        if (!history) history.MakeArray();
        history.Add(std::move(taken));
        event.notes.Set(HISTORY, std::move(history));
        return true;
    }
    return false;
}

class ChooseOffer : public UnscoredKind {
public:
    // The product's own items are what was bought, so only the history grows.
    bool OnPurchase(PlayerEvent& event, StorePurchase& purchase) const override {
        return event.IsRunningAt(event.call.now) && TakeOffer(event, purchase.productId, /*isFree=*/false);
    }

    // The game keeps its own counts beside the history.
    void Decorate(PlayerEvent& event, Json& record) const override {
        if (!event.notes[HISTORY]) return;
        Json state = event.StateAt(STATE), states = event.state;
        state.Set("PurchasedOffersHistory", event.notes[HISTORY].Write());
        states.Set(STATE, state.Write());
        record.Set("state", std::move(states));
    }
};

void ClaimFree(Call& call, const Json& operation) {
    WithEventOrPast<ChooseOffer>(call, operation, [&](PlayerEvent& event) {
        auto productId = TextIn(operation, "productId");
        auto items = ShownItems(call, productId, /*isFree=*/true, TextIn(operation, "configSignature"));
        if (items.empty() || !TakeOffer(event, productId, /*isFree=*/true)) return;
        event.PayAtOnce("_free_" + std::to_string(event.notes[HISTORY].Size()), std::move(items),
                        operation["timestamp"].AsInt());
    });
}

}  // namespace

BACKEND_OPERATION("ChooseBundleFree", ClaimFree);
BACKEND_EVENT(ChooseOffer, .name = "choose", .schedule = "events/choose/Choose.schedule", .list = "chooseBundleEvents",
              .source = BundleSource::ChooseBundle);

}  // namespace game::backend

// The photoshoot. Levels hold tokens, which are the event's score, and the tokens buy props. The tiers are priced in
// bought props. With all props, three endless tracks sell prizes.
#include "backend/events/TierEvents.h"
#include "shared/progression/PhotoshootProps.h"

namespace game::backend {
namespace {

using progression::PropCatalogue;
using progression::PropGrid;

struct Purchases {  // They are kept beside the times at which the tiers were paid.
    PropGrid props;
    std::vector<int> prizes{0, 0, 0};  // Those that were bought on each endless track.

    void Describe(Fields& f) { f("props", props)("prizes", prizes); }
};

struct Props : PropCatalogue {
    void Describe(Fields& f) { DescribeProps(f); }
};

class Photoshoot : public TierEventKind {
public:
    static constexpr const char* PURCHASES = "purchases";

    static Purchases PurchasesOf(const PlayerEvent& event) {
        Purchases purchases;
        if (event.notes[PURCHASES]) ReadJson(event.notes[PURCHASES], purchases);
        return purchases;
    }

    // Tokens may arrive when another device has left the studio for good. Then it opens once more to spend them.
    void OnScore(PlayerEvent& event, int) const override {
        if (event.rewardsClaimed) event.concluded = event.rewardsClaimed = false;
    }

    bool WasPlayed(PlayerEvent& event) const override {
        return event.score > 0 || PurchasesOf(event).props.Count() > 0;
    }

    // Each device only knows the props that it has bought itself. A set shows what was last chosen there.
    void AddReached(Json& state, const Json& other) const override {
        auto grid = [](const Json& from, const char* member) {
            PropGrid read;
            ReadJson(from[member], read);
            return read;
        };
        auto bought = grid(state, "BoughtItems"), more = grid(other, "BoughtItems");
        auto shown = grid(state, "ActivatedItems"), shownThere = grid(other, "ActivatedItems");
        for (int set = 0; set < PropGrid::SETS; ++set) {
            for (int prop = 0; prop < PropGrid::PROPS_IN_SET; ++prop)
                if (more.Has(set, prop)) bought.Items[set][prop] = 1;
            if (shown.CountIn(set) == 0) shown.Items[set] = shownThere.Items[set];
        }
        state.Set("BoughtItems", WriteJson(bought));
        state.Set("ActivatedItems", WriteJson(shown));
        AddMissing(state, other, "PurchaseOrder");
        KeepHigher(state, other, {"indexEndlessTrack1", "indexEndlessTrack2", "indexEndlessTrack3"});
    }

    void BuyProp(PlayerEvent& event, int number) const {
        auto purchases = PurchasesOf(event);
        Props props;
        ReadJson(event.record, props);
        if (!props.IsForSale(number, purchases.props) || !Pay(event, props.itemPrices[number])) return;
        int before = ReachedTiers(event, purchases.props.Count());
        purchases.props.Items[number / PropGrid::PROPS_IN_SET][number % PropGrid::PROPS_IN_SET] = 1;
        event.notes.Set(PURCHASES, WriteJson<Purchases>(purchases));
        // The game's next operation may already claim the chest.
        for (int tier = before; tier < ReachedTiers(event, purchases.props.Count()); ++tier) OnTier(event, tier);
    }

    void BuyPrize(PlayerEvent& event, int track, int index, int64_t time) const {
        auto purchases = PurchasesOf(event);
        auto& tracks = event.record["endlessRewards"];
        if (purchases.props.Count() < PropCatalogue::PROPS || track < 0 ||
            std::cmp_greater_equal(track, tracks.Size()) || std::cmp_greater_equal(track, purchases.prizes.size()))
            return;
        auto& prizes = tracks[track];
        if (prizes.Size() == 0 || index != purchases.prizes[track] % static_cast<int>(prizes.Size())) return;
        if (!Pay(event, CountIn(prizes[index], "price"))) return;
        ++purchases.prizes[track];
        event.notes.Set(PURCHASES, WriteJson<Purchases>(purchases));
        for (auto& item : ItemsIn(prizes[index]["items"])) event.call.Me().Give(item, time);
    }

private:
    static bool Pay(PlayerEvent& event, int price) {
        if (event.score < price) return false;
        event.score -= price;
        return true;
    }
};

void Buy(Call& call, const Json& operation) {
    WithEventOrPast<Photoshoot>(call, operation, [&](PlayerEvent& event) {
        if (event.rewardsClaimed) return;
        auto& kind = dynamic_cast<const Photoshoot&>(event.kind);
        int index = static_cast<int>(operation["itemIndex"].AsInt(-1));
        if (operation["endless"].AsBool())
            kind.BuyPrize(event, static_cast<int>(operation["endlessSlot"].AsInt(-1)), index,
                          operation["timestamp"].AsInt());
        else
            kind.BuyProp(event, index);
    });
}

}  // namespace

BACKEND_OPERATION("PhotoshootClaim", Buy);
BACKEND_EVENT(Photoshoot, .name = "photoshoot", .schedule = "events/photoshoot/Photoshoot.schedule",
              .list = "photoshoots", .source = BundleSource::Photoshoot);

}  // namespace game::backend

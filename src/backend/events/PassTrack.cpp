#include "backend/events/PassTrack.h"

#include "foundation/records/EventRewardSourceData.h"
#include "foundation/records/TimedItems.h"

namespace game::backend {
namespace {

constexpr const char *BOUGHT = "bought", *BEGUN = "begun";  // Places in the notes.
constexpr const char* DOUBLER = "SeasonPassMultiplier2x";   // Both passes use it.

std::string PaidSuffix(std::size_t tier) { return "_" + std::to_string(tier) + "_premium"; }

// After the pass, a doubler that was not claimed has nothing to double. Unlimited lives of the same time replace it.
void ExchangeDoublers(PlayerEvent& event) {
    for (auto& bundle : event.call.Me().stock.bundles)
        for (auto& item : bundle.Items)
            if (records::NamesEvent(bundle.Id, event.id) && item.Is("Timed", DOUBLER))
                item = Item("Progress", records::InventoryStrings::UnlimitedLives, item.count);
}

}  // namespace

void PassKind::OnRequest(PlayerEvent& event) const {
    if (event.IsRunningAt(event.call.now)) Begin(event);
    if (event.call.now >= event.end) ExchangeDoublers(event);
}

void PassKind::BeforeClaim(PlayerEvent& event, int64_t time) const {
    // A device whose clock was set back may have claimed the gift at a time before the start.
    if (std::max(time, event.call.now) >= event.start && !event.IsLocked()) Begin(event);
}

void PassKind::OnScore(PlayerEvent& event, int points) const {
    Begin(event);
    TierEventKind::OnScore(event, points);
}

void PassKind::Begin(PlayerEvent& event) const {
    if (event.notes[BEGUN].AsBool()) return;
    event.notes.Set(BEGUN, true);
    for (int tier = 0, free = ReachedTiers(event, 0); tier < free; ++tier) OnTier(event, tier);
}

bool PassKind::IsBought(const PlayerEvent& event) { return event.notes[BOUGHT].AsBool(); }

int PassKind::LastPrice(const PlayerEvent& event) {
    int last = 0;
    for (auto& tier : event.record["rewards"].Items()) last = std::max(last, CountIn(tier, "price"));
    return last;
}

int PassKind::TokensIn(const PlayerEvent& event, const Item& item, int64_t time) {
    bool isDoubled = records::EndOfTimedItem(event.call.Me().stock.Count("Timed", DOUBLER)) > time / 1000;
    return isDoubled ? std::min(item.count, INT32_MAX / 2) * 2 : item.count;
}

void PassKind::OnItem(PlayerEvent& event, const Item& item, int64_t time) const {
    event.AddPoints(TokensIn(event, item, time));
}

void PassKind::OnTier(PlayerEvent& event, int tier) const {
    TierEventKind::OnTier(event, tier);
    if (IsBought(event)) PayTier(event, tier);
}

void PassKind::PayTier(PlayerEvent& event, int tier) const {
    auto& paid = event.record[MembersOf().paidTiers][tier];
    if (paid)
        event.AddBundle(PaidSuffix(tier), Bundle{.Source = TrackOf(event).source, .Items = ItemsIn(paid["items"])});
}

bool PassKind::Unlock(PlayerEvent& event) const {
    int reached = ReachedTiers(event, event.score);
    bool isOver = event.concluded || event.call.now >= event.end;
    if (IsBought(event) || event.call.now < event.start || event.IsLocked() || (isOver && reached == 0)) return false;
    event.notes.Set(BOUGHT, true);
    for (int tier = 0; tier < reached; ++tier) PayTier(event, tier);
    OnUnlocked(event);
    return true;
}

bool PassKind::OnPurchase(PlayerEvent& event, StorePurchase& purchase) const {
    auto prefix = MembersOf().prefix;
    auto& discount = event.record[prefix + "Discount"];
    bool isOwn = purchase.productId == TextIn(event.record, (prefix + "Product").c_str()) ||
                 purchase.productId == TextIn(discount, (prefix + "DiscountProduct").c_str());
    return isOwn && Unlock(event);
}

int PassKind::MaxLives(const PlayerEvent& event) const {
    return IsBought(event) ? CountIn(event.record, (MembersOf().prefix + "MaxLives").c_str()) : 0;
}

void PassKind::Decorate(PlayerEvent& event, Json& record) const {
    TierEventKind::Decorate(event, record);
    auto members = MembersOf();
    auto& tiers = record.Set(members.paidTiers, Json().MakeArray());
    for (auto& tier : event.record[members.paidTiers].Items()) {
        auto claimTime = event.notes[PaidSuffix(tiers.Size())].AsInt();
        tiers.Add(tier).Set("claimTime", claimTime);
    }
    record.Set(members.prefix + "Purchased", IsBought(event));
}

}  // namespace game::backend

#include "events/kinds/rolling/OfferChain.h"

#include "events/framework/EventClass.h"
#include "events/framework/PayAtOnce.h"
#include "events/hub/EventOperations.h"
#include "events/hub/LevelFreeRules.h"
#include "events/kinds/rolling/ClaimFreeOfferOperation.h"
#include "foundation/records/ShopConfig.h"
#include "framework/data/StoredFields.h"
#include "platform/payments/OsprinPayments.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventQuery.h"

namespace game::events {

using records::EventType;

RollingOfferEvent::RollingOfferEvent() {
    eventType = EventType::RollingOffer;
    configuration = "RollingOffer";
}

void RollingOfferEvent::Describe(Fields& f) {
    OfferChainEvent::Describe(f);
    STORED(globalDiscount);
}

QuestOfferEvent::QuestOfferEvent() {
    eventType = EventType::QuestOffer;
    configuration = "QuestOffer";
}

}  // namespace game::events

namespace game::events::rolling {

using Source = records::InventoryItemBundleSourceType;

// --- The chain

void Offer::Describe(Fields& f) { STORED(productId, isFree, tier, discountPercentage, maxClaimAmount); }

void OfferChainEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(offers, purchases, parameters);
}

std::string OfferChainEvent::GetParameter(const std::string& key) const {
    auto found = std::ranges::find(parameters, key, &KeyValuePair::key);
    return found == parameters.end() ? "" : found->value;
}

std::vector<Offer> OfferChainEvent::GetAvailableOffers() const {
    std::vector<Offer> available;
    for (int index = 0; index < Count(); ++index)
        if (std::ranges::count(purchases, index, &OfferPurchase::offerIndex) == 0) available.push_back(offers[index]);
    return available;
}

const Offer* OfferChainEvent::OfferAt(int index) const {
    return index >= 0 && index < Count() ? &offers[index] : nullptr;
}

int OfferChainEvent::ClaimCount(int index) const {
    auto found = std::ranges::find(purchases, index, &OfferPurchase::offerIndex);
    return found == purchases.end() ? 0 : found->claimAmount;
}

int OfferChainEvent::LastUnlocked() const {
    int last = 0;
    for (int index = 1; index < Count(); ++index)
        if (IsUnlocked(index)) last = index;
    return last;
}

int OfferChainEvent::NextForSale() const {
    int index = 0;
    while (index < Count() && (offers[index].isFree || IsClaimed(index))) ++index;
    return index;
}

bool OfferChainEvent::HasPaidGift() const {
    bool isPaid = false;
    for (int index = 0; index < Count(); ++index) {
        if (!offers[index].isFree)
            isPaid = isPaid || IsClaimed(index);
        else if (isPaid && IsUnlocked(index) && !IsSoldOut(index))
            return true;
    }
    return false;
}

int OfferChainEvent::LastClaimed() const {
    int last = Count() - 1;
    while (last >= 0 && !IsClaimed(last)) --last;
    return last;
}

void OfferChainEvent::CountClaim(int index) {
    auto found = std::ranges::find(purchases, index, &OfferPurchase::offerIndex);
    if (found == purchases.end())
        purchases.push_back({index, 1});
    else
        ++found->claimAmount;
}

bool ApplyFreeClaim(OfferChainEvent& chain, const Json& payload) {
    if (!payload["offerIndex"]) return false;
    int index = static_cast<int>(payload["offerIndex"].AsInt(-1));
    auto offer = chain.OfferAt(index);
    if (!offer || !offer->isFree || !chain.IsUnlocked(index) || chain.IsSoldOut(index)) return false;
    chain.CountClaim(index);
    return true;
}

bool IsComplete(const OfferChainEvent& chain) {
    auto isForSale = [](auto& offer) { return !offer.productId.empty() && offer.maxClaimAmount > 0; };
    bool isComplete = !chain.offers.empty() && std::ranges::all_of(chain.offers, isForSale);
    if (!isComplete)
        LogWarning("The chain of offers " + chain.Id() + " has no offers, or a broken one. It is skipped.");
    return isComplete;
}

std::vector<std::string> RollingOfferEventManager::GetRollingOfferProductIds() {
    std::vector<std::string> ids;
    for (auto& chain : Events())
        if (IsEventOnTime(*chain))
            for (auto& offer : Typed(*chain).GetAvailableOffers()) ids.push_back(offer.productId);
    return ids;
}

// --- A free gift

ClaimFreeOfferOperation::ClaimFreeOfferOperation(std::string eventId, int offerIndex)
    : EventOperation(CLAIM_FREE_OFFER, std::move(eventId)), offerIndex(offerIndex) {}

server::OperationBase::Result ClaimFreeOfferOperation::Apply(server::IPlayerDataProvider& data) {
    auto chain = data.EventManager()->GetEventById<Event>(eventId).As<OfferChainEvent>();
    auto offer = chain ? chain->OfferAt(offerIndex) : nullptr;
    auto product = offer ? data.Service<records::ShopConfig>()->GetProduct(offer->productId, /*isFree=*/true) : nullptr;
    if (!product || product->bundleItems.empty() || EventOperation::Apply(data) != Result::Succeed) return Result::Fail;

    auto source =
        chain->eventType == records::EventType::QuestOffer ? Source::QuestOfferEvent : Source::RollingOfferEvent;
    PayAtOnce(data, *this, source, "rolling_offer_free_" + std::to_string(offerIndex), product->Items());
    return Result::Succeed;
}

// --- What the hub asks

namespace {

class OfferChainRules : public LevelFreeRules {
public:
    using LevelFreeRules::LevelFreeRules;

    // Without the store, most of the chain is closed.
    std::optional<bool> IsOffline(const Event&) override {
        return m_payments->CurrentPaymentStatus() != contracts::PaymentStatus::Initialized;
    }

private:
    Inject<payments::OsprinPayments> m_payments;
};

class RollingOfferRules : public OfferChainRules {
public:
    RollingOfferRules() : OfferChainRules(records::EventType::RollingOffer) {}
};

class QuestOfferRules : public OfferChainRules {
public:
    QuestOfferRules() : OfferChainRules(records::EventType::QuestOffer) {}
};

void InstallQuestOffer(Container& c) {
    c.Single<QuestOfferEventManager, EventKindManager>();
    c.Single<QuestOfferRules, EventRules>();
}

void InstallRollingOffer(Container& c) {
    c.Single<RollingOfferEventManager, EventKindManager, contracts::IRollingOfferAnalytics>();
    c.Single<RollingOfferRules, EventRules>();
}

EVENT_CLASS(RollingOfferEvent);
EVENT_CLASS(QuestOfferEvent);
EVENT_LIST(12, "rollingOfferEvents", RollingOfferEvent);
EVENT_LIST(13, "questOfferEvents", QuestOfferEvent);
OPERATION(ClaimFreeOfferOperation, "m_claimFreeOfferOperations");
EVENT_OPERATION(CLAIM_FREE_OFFER, ClaimFreeOfferOperation, payload.Int("offerIndex"));
INSTALLER("App", InstallQuestOffer, 1019);
INSTALLER("App", InstallRollingOffer, 1020);

}  // namespace
}  // namespace game::events::rolling

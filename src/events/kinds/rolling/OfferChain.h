// Offers that open one after another: each one that is taken opens the next. The rolling offer shows them as a list,
// and the quest offer as islands on a voyage.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "shared/contracts/IAnalyticsSources.h"

namespace game::events::rolling {

struct Offer {
    std::string productId;  // Of the store, or of the shop's free products.
    bool isFree = false;
    std::string tier;  // Names a look.
    int discountPercentage = 0;
    int maxClaimAmount = 1;

    void Describe(Fields& f);
};

struct OfferPurchase {
    int offerIndex = 0, claimAmount = 0;

    void Describe(Fields& f) { f("offerIndex", offerIndex)("claimAmount", claimAmount); }
};

struct KeyValuePair {
    std::string key, value;

    void Describe(Fields& f) { f("key", key)("value", value); }
};

struct GlobalDiscount {
    int discountNumber = 0;
    std::string localizationKey;

    void Describe(Fields& f) { f("discountNumber", discountNumber)("localizationKey", localizationKey); }

    bool IsActive() const { return discountNumber > 0; }
};

class OfferChainEvent : public Event {
public:
    std::vector<Offer> offers;
    std::vector<OfferPurchase> purchases;  // In no particular order.
    std::vector<KeyValuePair> parameters;

    void Describe(Fields& f) override;

    bool IsOfferEvent() const override { return true; }

    // After its end, the chain stays until the player has taken what was paid for.
    bool DontClearOnEnd() const override { return HasPaidGift(); }

    bool HasLastChance() const override { return HasPaidGift(); }

    int NotificationCount() const override { return HasPaidGift() ? 1 : 0; }

    std::string GetParameter(const std::string& key) const;  // It is empty if there is none of this name.
    std::vector<Offer> GetAvailableOffers() const;           // Those that were never taken, open or not.

    int Count() const { return static_cast<int>(offers.size()); }

    const Offer* OfferAt(int index) const;  // Returns null if there is none.
    int ClaimCount(int index) const;

    bool IsClaimed(int index) const { return ClaimCount(index) > 0; }

    bool IsUnlocked(int index) const { return index == 0 || IsClaimed(index - 1); }

    bool IsSoldOut(int index) const { return OfferAt(index) && ClaimCount(index) >= OfferAt(index)->maxClaimAmount; }

    int LastUnlocked() const;  // It is 0 if nothing was taken yet.
    int NextForSale() const;   // The first offer that costs money and was not bought yet, or the number of offers.
    bool HasPaidGift() const;  // Whether a free gift is open that a purchase has unlocked.
    int LastClaimed() const;   // It is -1 then.

    void CountClaim(int index);
};

}  // namespace game::events::rolling

namespace game::events {

class RollingOfferEvent : public rolling::OfferChainEvent {
public:
    rolling::GlobalDiscount globalDiscount;

    RollingOfferEvent();
    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "RollingOfferEvent"; }
};

class QuestOfferEvent : public rolling::OfferChainEvent {
public:
    QuestOfferEvent();
};

}  // namespace game::events

namespace game::events::rolling {

constexpr const char* CLAIM_FREE_OFFER = "ClaimFreeOffer";

// Changes the record as the operation of that name does. Returns false if the offer is not free, closed or sold out.
bool ApplyFreeClaim(OfferChainEvent& chain, const Json& payload);
bool IsComplete(const OfferChainEvent& chain);  // Whether the record can be shown. If not, it says so in the log.

template <class TEvent> class OfferChainManager : public EventManagerBase<TEvent, NullState> {
public:
    using Base = EventManagerBase<TEvent, NullState>;
    using Base::Base;

protected:
    bool Accepts(const Event& evt) const override { return Base::Accepts(evt) && IsComplete(Base::Typed(evt)); }

    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override {
        if (operationId != CLAIM_FREE_OFFER) return Base::ApplyOperation(evt, operationId, payload);
        return ApplyFreeClaim(dynamic_cast<OfferChainEvent&>(evt), payload);
    }
};

class RollingOfferEventManager : public OfferChainManager<RollingOfferEvent>, public contracts::IRollingOfferAnalytics {
public:
    RollingOfferEventManager() : OfferChainManager("RollingOfferEventManager", records::EventType::RollingOffer) {}

    std::vector<std::string> GetRollingOfferProductIds() override;

protected:
    std::string IsEventRequirePlayerInteraction(const Event&) override { return ""; }
};

class QuestOfferEventManager : public OfferChainManager<QuestOfferEvent> {
public:
    QuestOfferEventManager() : OfferChainManager("QuestOfferEventManager", records::EventType::QuestOffer) {}

protected:
    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

}  // namespace game::events::rolling

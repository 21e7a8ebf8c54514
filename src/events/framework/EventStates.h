// The bases of what a kind of event keeps for the player, and small records that several kinds share.
#pragma once
#include "foundation/records/Items.h"
#include "shared/events/IEventManager.h"

namespace game::events {

struct NullState : EventStateBase {
    void Describe(Fields&) override {}
};

struct CoreEventState : EventStateBase {  // A running level can read this much of any state.
    int TotalScore = 0, CurrentScore = 0;
    bool EventBadgeSeen = false;

    void Describe(Fields& f) override {
        f("TotalScore", TotalScore)("CurrentScore", CurrentScore)("EventBadgeSeen", EventBadgeSeen);
    }
};

struct EventCollectionState : EventStateBase {  // For events that reveal a collection piece by piece.
    std::vector<int> CollectionIndexes;         // The order of the pieces.
    int NextRewardIndex = 0;                    // A place in that order. It wraps round.
    bool NextRewardRevealed = false;

    void Describe(Fields& f) override {
        f("CollectionIndexes", CollectionIndexes)("NextRewardIndex", NextRewardIndex);
        f("NextRewardRevealed", NextRewardRevealed);
    }
};

struct IntBoolean {  // A flag that the server keeps as 0 or 1.

    IntBoolean(bool value = false) : value(value) {}

    operator bool() const { return value; }

    bool value;
};

struct Offer {
    std::string productId, tier;
    bool isFree = false;
    int discountPercentage = 0, maxClaimAmount = 0;

    void Describe(Fields& f) {
        f("productId", productId)("isFree", isFree)("tier", tier)("discountPercentage", discountPercentage);
        f("maxClaimAmount", maxClaimAmount);
    }
};

struct OfferPurchase {
    int offerIndex = 0, claimAmount = 0;

    void Describe(Fields& f) { f("offerIndex", offerIndex)("claimAmount", claimAmount); }
};

struct KeyValuePair {
    std::string key, value;

    void Describe(Fields& f) { f("key", key)("value", value); }
};

template <class T> struct PayloadContainer {
    T payload{};

    void Describe(Fields& f) { f("payload", payload); }
};

struct RewardPayload {
    std::vector<records::RewardBundle> rewardBundles;

    void Describe(Fields& f) { f("rewardBundles", rewardBundles); }
};

struct FloatRange {
    float min = 0, max = 0;

    void Describe(Fields& f) { f("min", min)("max", max); }
};

}  // namespace game::events

template <> struct game::FieldTypeOf<game::events::IntBoolean> {
    using Flag = events::IntBoolean;
    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) {
            if (j.GetKind() != Json::Int) f.Fail("Cannot read bool value, value was not integer");
            *static_cast<Flag*>(p) = j.AsInt() > 0;
        },
        [](Fields&, Json& j, const void* p) { j = *static_cast<const Flag*>(p) ? 1 : 0; }, &detail::Assign<Flag>};
};

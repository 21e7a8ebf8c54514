// Three cards with offers, of which the player takes one, or all for less. Then the next three come.
#pragma once
#include "events/framework/EventKindManager.h"
#include "server/operations/EventOperation.h"

namespace game::events::choose {

constexpr const char *FREE = "Free_0", *ALL = "All_5", *ALL_SEPARATELY = "All_Dummy";  // Values of offerType.

struct BundleData {
    int id = 0;
    std::string productId;
    int64_t purchasedTime = 0;  // Milliseconds since 1970.
    std::string offerType;

    void Describe(Fields& f);

    bool IsCard() const { return offerType != ALL && offerType != ALL_SEPARATELY; }

    bool IsFree() const { return offerType == FREE; }

    friend bool operator==(const BundleData& a, const BundleData& b) {
        return a.id == b.id && a.offerType == b.offerType;
    }
};

struct BundlesSet {
    int discountPercentage = 0;
    std::vector<BundleData> bundles;
    bool showNonDiscountedPrice = false, showDiscountPercentage = false;

    void Describe(Fields& f);

    const BundleData* OfType(std::string_view offerType) const;  // Returns null if there is none.
};

class ChooseYourOfferEvent : public Event {
public:
    std::vector<BundlesSet> bundleSet;
    bool repeatable = false;  // After the last set, the first one comes again.
    bool showJoinPopup = false;
    std::vector<std::string> validCurrencyCodes;  // Those in which the price without the discount is shown too.

    ChooseYourOfferEvent();

    void Describe(Fields& f) override;

    bool IsOfferEvent() const override { return true; }

    bool IsPlayerEligible() const override {  // Once all sets were taken, the badge goes.
        return Event::IsPlayerEligible() && StatusMatches(records::EventStatus::EventEligible);
    }
};

// The counts and the history are texts, and the history is JSON. The server adds to the history.
struct ChooseYourOfferEventState : EventStateBase {
    std::string PurchasedOffersHistory, PopupOpenedBeforePurchase, PopupOpenedTotal;

    void Describe(Fields& f) override;
};

class ClaimFreeOfferChooseYourBundle : public server::EventOperation {
public:
    explicit ClaimFreeOfferChooseYourBundle(std::string eventId = "", std::string productId = "")
        : EventOperation("ChooseBundleFree", std::move(eventId)), m_productId(std::move(productId)) {}

    Result Apply(server::IPlayerDataProvider& data) override;  // Fails if the gift is not in the present set.

protected:
    void DescribePayload(Fields& f) override { f("productId", m_productId); }

private:
    std::string m_productId;
};

class ChooseYourOfferEventManager : public EventManagerBase<ChooseYourOfferEvent, ChooseYourOfferEventState> {
public:
    ChooseYourOfferEventManager() : EventManagerBase("ChooseYourOfferEventManager", records::EventType::ChooseBundle) {}

    std::vector<BundleData> GetPurchasedOffersHistory(const Event& evt);  // The oldest first.
    const BundlesSet* GetCurrentOffer(const Event& evt);                  // Returns null if all sets were taken.
    int GetPopupOpenedTotal(const Event& evt);
    void IncrementPopupOpenedCount(const Event& evt);

protected:
    bool Accepts(const Event& evt) const override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    bool IsEventEligible(const Event& evt) override { return GetCurrentOffer(evt) != nullptr; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }
};

}  // namespace game::events::choose

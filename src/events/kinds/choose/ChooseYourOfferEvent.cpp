#include "events/kinds/choose/ChooseYourOfferEvent.h"

#include "events/framework/EventClass.h"
#include "events/framework/PayAtOnce.h"
#include "events/hub/EventManager.h"
#include "events/hub/LevelFreeRules.h"
#include "foundation/records/ShopConfig.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "platform/payments/OsprinPayments.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events::choose {

using records::EventType;

// --- The records

void BundleData::Describe(Fields& f) { STORED(id, productId, purchasedTime, offerType); }

void BundlesSet::Describe(Fields& f) {
    STORED(discountPercentage, bundles, showNonDiscountedPrice, showDiscountPercentage);
}

const BundleData* BundlesSet::OfType(std::string_view offerType) const {
    auto found = std::ranges::find(bundles, offerType, &BundleData::offerType);
    return found == bundles.end() ? nullptr : &*found;
}

ChooseYourOfferEvent::ChooseYourOfferEvent() {
    eventType = EventType::ChooseBundle;
    configuration = "ChooseYourOffer";
}

void ChooseYourOfferEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(bundleSet, repeatable, showJoinPopup, validCurrencyCodes);
}

void ChooseYourOfferEventState::Describe(Fields& f) {
    STORED(PurchasedOffersHistory, PopupOpenedBeforePurchase, PopupOpenedTotal);
}

// --- The manager

bool ChooseYourOfferEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& sets = Typed(evt).bundleSet;
    bool isSound = !sets.empty() && std::ranges::all_of(sets, [](auto& set) {
        return std::ranges::any_of(set.bundles, &BundleData::IsCard);
    });
    if (!isSound) LogWarning("The offers " + evt.Id() + " lack a set or its cards, and are skipped.");
    return isSound;
}

std::vector<BundleData> ChooseYourOfferEventManager::GetPurchasedOffersHistory(const Event& evt) {
    std::vector<BundleData> history;
    auto text = GetEventState(evt)->PurchasedOffersHistory;
    try {
        if (!text.empty()) ReadJson(Json::Parse(text), history);
    } catch (const JsonError&) { history.clear(); }
    std::ranges::stable_sort(history, {}, &BundleData::purchasedTime);
    return history;
}

const BundlesSet* ChooseYourOfferEventManager::GetCurrentOffer(const Event& evt) {
    auto& offers = Typed(evt);
    auto history = GetPurchasedOffersHistory(evt);
    if (history.empty()) return &offers.bundleSet.front();
    auto set = std::ranges::find_if(offers.bundleSet,
                                    [&](auto& each) { return std::ranges::count(each.bundles, history.back()) > 0; });
    if (set == offers.bundleSet.end()) {
        LogError(
            "[EventFramework] [ChooseYourOffer] Data mismatch, can't find last purchased offer based on purchase "
            "history");
        return nullptr;
    }
    if (++set != offers.bundleSet.end()) return &*set;
    return offers.repeatable ? &offers.bundleSet.front() : nullptr;
}

int ChooseYourOfferEventManager::GetPopupOpenedTotal(const Event& evt) {
    return data::StringUtils::ParseInt(GetEventState(evt)->PopupOpenedTotal).value_or(0);
}

void ChooseYourOfferEventManager::IncrementPopupOpenedCount(const Event& evt) {
    int total = GetPopupOpenedTotal(evt);
    ChangeState(evt.Id(), [total](ChooseYourOfferEventState& state) {
        state.PopupOpenedTotal = std::to_string(total + 1);
    }).Forget();
}

// The server does the same, so that the gift does not come again after a kill.
bool ChooseYourOfferEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    if (operationId != ClaimFreeOfferChooseYourBundle().action)
        return EventManagerBase::ApplyOperation(evt, operationId, payload);
    auto* set = GetCurrentOffer(evt);
    auto* gift = set ? set->OfType(FREE) : nullptr;
    if (!gift || gift->productId != payload["productId"].AsText()) return false;
    auto history = GetPurchasedOffersHistory(evt);
    history.push_back(*gift);
    history.back().purchasedTime = payload["timestamp"].AsInt();
    auto state = GetEventState(evt);
    state->PurchasedOffersHistory = ToJson(history);
    OnSetEventState(evt, CreateNewStatePayload(evt, *state, /*merge=*/true));
    return true;
}

server::OperationBase::Result ClaimFreeOfferChooseYourBundle::Apply(server::IPlayerDataProvider& data) {
    auto product = data.Service<records::ShopConfig>()->GetProduct(m_productId, /*isFree=*/true);
    if (!product || product->bundleItems.empty() || EventOperation::Apply(data) != Result::Succeed) return Result::Fail;
    PayAtOnce(data, *this, records::InventoryItemBundleSourceType::ChooseBundle, "choose_free_" + m_productId,
              product->Items());
    return Result::Succeed;
}

// --- What the hub asks

namespace {

class ChooseYourOfferRules : public LevelFreeRules {
public:
    ChooseYourOfferRules() : LevelFreeRules(EventType::ChooseBundle) {}

    bool IsOngoing(const Ref<Event>& ev) override { return m_hub->HasEventInfoBeenShown(ev); }

    std::optional<bool> IsOffline(const Event&) override {
        return m_payments->CurrentPaymentStatus() != contracts::PaymentStatus::Initialized;
    }

private:
    Inject<EventManager> m_hub;
    Inject<payments::OsprinPayments> m_payments;
};

void InstallChooseYourOffer(Container& c) {
    c.Single<ChooseYourOfferEventManager, EventKindManager>();
    c.Single<ChooseYourOfferRules, EventRules>();
}

EVENT_CLASS(ChooseYourOfferEvent);
EVENT_LIST(23, "chooseBundleEvents", ChooseYourOfferEvent);
OPERATION(ClaimFreeOfferChooseYourBundle, "m_claimFreeOfferChooseYourBundleOperations");
INSTALLER("App", InstallChooseYourOffer, 1016);

}  // namespace
}  // namespace game::events::choose

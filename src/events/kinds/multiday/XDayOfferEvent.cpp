#include "events/kinds/multiday/XDayOfferEvent.h"

#include "events/framework/EventClass.h"
#include "events/hub/LevelFreeRules.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events::multiday {

using records::EventType;

// --- The record

void XDayPurchaseOption::Describe(Fields& f) {
    STORED(dailyRewards, initialRewards, productId, optionId, specialDailyFeature);
}

XDayOfferEvent::XDayOfferEvent() {
    eventType = EventType::XDayOffer;
    configuration = "XDayOffer";
}

void XDayOfferEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(payoutDays, rewardsRetainedTimeMinutes, perishableCoins, showTimer, lingerAfterConclusionSeconds);
    STORED(purchaseOptions, optionPurchasedData, notificationReminderTime, notificationWarningTime);
}

// --- The manager

static void Require(const Ref<XDayOfferEvent>& evt) {
    if (!evt) throw ArgumentError("evt");
}

bool XDayOfferEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& offer = Typed(evt);
    bool isSound =
        offer.payoutDays > 0 && !offer.purchaseOptions.empty() &&
        std::ranges::all_of(offer.purchaseOptions, [](auto& option) {
            return !option.productId.empty() && !option.initialRewards.empty() && !option.dailyRewards.empty();
        });
    if (!isSound) LogWarning("The multi-day offer " + evt.Id() + " has nothing to sell, and is skipped.");
    return isSound;
}

// The claim counts at once, so that a second tap finds nothing to claim.
bool XDayOfferEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    if (operationId != XDayOfferClaimDailyRewardOperation().action)
        return EventManagerBase::ApplyOperation(evt, operationId, payload);
    auto& offer = dynamic_cast<XDayOfferEvent&>(evt);
    return offer.optionPurchasedData &&
           offer.Rules().Claim(*offer.optionPurchasedData, payload["timestamp"].AsInt()) > 0;
}

std::optional<OptionPurchasedData> XDayOfferEventManager::GetPurchase(const Offer& evt) {
    Require(evt);
    auto bought = evt->optionPurchasedData;
    if (bought) evt->Rules().MoveOn(*bought, m_timeProvider->GetTimeMs());
    return bought;
}

bool XDayOfferEventManager::HasEventClaimed(const Offer& evt) {
    auto bought = GetPurchase(evt);
    return bought && bought->DayCount() >= evt->payoutDays;
}

bool XDayOfferEventManager::HasAlreadyClaimedInCurrentPeriodOfTime(const Offer& evt) {
    auto bought = GetPurchase(evt);
    return bought && bought->timesSkippedFromLastClaim < 1 && bought->claimingPeriodStart <= bought->lastClaimTime &&
           bought->lastClaimTime < bought->claimingPeriodEnd;
}

double XDayOfferEventManager::GetOptionTimeLeft(const Offer& evt) {
    auto bought = GetPurchase(evt);
    if (!bought || bought->lastClaimTime > bought->claimingPeriodEnd) return 0;
    int64_t target =
        HasAlreadyClaimedInCurrentPeriodOfTime(evt) ? bought->claimingPeriodStart : bought->claimingPeriodEnd;
    return static_cast<double>(std::max<int64_t>(target - m_timeProvider->GetTimeMs(), 0)) / 1000;
}

int XDayOfferEventManager::GetOptionDaysLeft(const Offer& evt) {
    auto bought = GetPurchase(evt);
    return bought ? evt->payoutDays - bought->DayCount() : -1;
}

double XDayOfferEventManager::GetEventDurationLeft(const Offer& evt) {
    Require(evt);
    return static_cast<double>(evt->end - m_timeProvider->GetTimeMs()) / 1000;
}

XDayOfferEventManager::Option XDayOfferEventManager::GetShopPurchaseOption(const Offer& evt) {
    Require(evt);
    if (evt->optionPurchasedData) return GetCurrentPurchasedOption(evt);
    return evt->purchaseOptions.empty() ? nullptr : New<XDayPurchaseOption>(evt->purchaseOptions.front());
}

XDayOfferEventManager::Option XDayOfferEventManager::GetCurrentPurchasedOption(const Offer& evt) {
    Require(evt);
    if (!evt->optionPurchasedData) return nullptr;
    auto option =
        std::ranges::find(evt->purchaseOptions, evt->optionPurchasedData->productId, &XDayPurchaseOption::productId);
    return option == evt->purchaseOptions.end() ? nullptr : New<XDayPurchaseOption>(*option);
}

// --- What the hub asks

namespace {

// The plant stands in the shop instead of having a badge, and a service of its own ends it.
class XDayOfferRules : public LevelFreeRules {
public:
    XDayOfferRules() : LevelFreeRules(EventType::XDayOffer) {}

    std::optional<bool> Participates(const Event& ev) override {
        if (!dynamic_cast<const XDayOfferEvent&>(ev).optionPurchasedData) return {};
        return !ev.RewardsClaimed();
    }

    bool RunsInOwnMode() override { return true; }  // What was paid for is there in every game mode.

    bool IsOngoing(const Ref<Event>&) override { return true; }

    std::optional<Ref<Entity>> JoinTemplate(const Ref<Event>&) override { return Ref<Entity>(); }

    std::string FinalSuffix() override { return ""; }

    bool EndsItself(const Event&) override { return true; }

    bool ReportsEndWithoutBundle() override { return true; }
};

void InstallMultiDay(Container& c) {
    c.Single<XDayOfferEventManager, EventKindManager>();
    c.Single<XDayOfferRules, EventRules>();
}

EVENT_CLASS(XDayOfferEvent);
EVENT_LIST(18, "subscriptionOffers", XDayOfferEvent);
OPERATION(XDayOfferClaimDailyRewardOperation, "m_xDayOfferClaimDailyRewardOperations");
INSTALLER("App", InstallMultiDay, 1024);

}  // namespace
}  // namespace game::events::multiday

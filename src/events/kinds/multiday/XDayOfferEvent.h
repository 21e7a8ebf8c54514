// The offer of a plant. The player buys one of several, and then comes back each day to water it and take its coins.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "server/operations/EventOperation.h"
#include "shared/progression/MultiDayRules.h"

namespace game::events::multiday {

using Items = std::vector<records::InventoryItemStacked>;
using progression::OptionPurchasedData;

ENUM(XDayEventOfferId, None, cute, noble, majestic)

struct XDayPurchaseOption {
    Items dailyRewards, initialRewards;
    std::string productId;
    std::string optionId;                          // A name of XDayEventOfferId, in any case.
    std::vector<std::string> specialDailyFeature;  // The items of the power-ups that a claim makes free for a day.

    void Describe(Fields& f);
};

class XDayOfferEvent : public Event {
public:
    int payoutDays = 0;
    int rewardsRetainedTimeMinutes = 0;  // How long the last rewards wait when all days are over.
    bool perishableCoins = false;
    bool showTimer = false;
    int lingerAfterConclusionSeconds = 0;  // How long the tile stays in the shop once the player has seen the end.
    std::vector<XDayPurchaseOption> purchaseOptions;
    std::optional<OptionPurchasedData> optionPurchasedData;         // As it was at the last claim.
    std::string notificationReminderTime, notificationWarningTime;  // "hours:minutes:seconds", after "days." if any.

    XDayOfferEvent();

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "XDayOffer"; }

    bool IsOfferEvent() const override { return true; }

    bool DontClearOnEnd() const override { return optionPurchasedData.has_value(); }

    bool RequiresToShowPopup(bool& handled) const override {
        handled = true;
        return false;
    }

    progression::MultiDayRules Rules() const { return {payoutDays, perishableCoins}; }
};

class XDayOfferClaimDailyRewardOperation : public server::EventOperation {
public:
    explicit XDayOfferClaimDailyRewardOperation(std::string eventId = "", std::string productId = "")
        : EventOperation("SubscriptionOfferClaim", std::move(eventId)), m_productId(std::move(productId)) {}

protected:
    void DescribePayload(Fields& f) override { f("productId", m_productId); }

private:
    std::string m_productId;
};

// Each question fails without an event.
class XDayOfferEventManager : public EventManagerBase<XDayOfferEvent, NullState> {
public:
    using Offer = Ref<XDayOfferEvent>;
    using Option = Ref<XDayPurchaseOption>;

    XDayOfferEventManager() : EventManagerBase("XDayOfferEventManager", records::EventType::XDayOffer) {}

    bool HasEventClaimed(const Offer& evt);  // Whether all days are over.
    bool HasAlreadyClaimedInCurrentPeriodOfTime(const Offer& evt);
    double GetOptionTimeLeft(const Offer& evt);  // Times are in seconds.
    int GetOptionDaysLeft(const Offer& evt);     // Returns -1 before a purchase.
    double GetEventDurationLeft(const Offer& evt);
    Option GetShopPurchaseOption(const Offer& evt);  // The bought one, or the first for sale.
    Option GetCurrentPurchasedOption(const Offer& evt);
    // The purchase as it stands now, with the days counted that have passed since the server's last answer.
    std::optional<OptionPurchasedData> GetPurchase(const Offer& evt);

protected:
    bool Accepts(const Event& evt) const override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }
};

}  // namespace game::events::multiday

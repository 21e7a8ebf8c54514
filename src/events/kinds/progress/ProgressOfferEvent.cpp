#include "events/kinds/progress/ProgressOfferEvent.h"

#include "events/framework/EventClass.h"
#include "events/hub/EventRules.h"
#include "framework/data/StoredFields.h"
#include "platform/payments/OsprinPayments.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events {

using records::EventStatus;

ProgressOfferEvent::ProgressOfferEvent() {
    eventType = records::EventType::ProgressOffer;
    configuration = "ProgressOffer";
}

void ProgressOfferEvent::Describe(Fields& f) {
    SinglePlayerEvent::Describe(f);
    STORED(iapProduct, discountIapProduct, discountPercentage, showNonDiscountedPrice, showDiscountPercentage);
    STORED(minRewardsForLastChancePopup, purchased);
}

static int CoinsOf(const SinglePlayerEventReward& step) { return step.items.empty() ? 0 : step.items.front().count; }

int ProgressOfferEvent::TotalRewards() const {
    int coins = 0;
    for (auto& step : Rewards()) coins += CoinsOf(step);
    return coins;
}

int ProgressOfferEvent::UnclaimedRewards() const {
    int coins = 0;
    for (auto& step : Rewards())
        if (score >= step.price && !step.Claimed()) coins += CoinsOf(step);
    return coins;
}

float ProgressOfferEvent::GetProgressToTier(int progress, int tier) const {
    int price = HasTier(tier) ? Rewards()[tier].price : 0;
    return price > 0 ? std::min(static_cast<float>(progress) / static_cast<float>(price), 1.0f) : 1;
}

int ProgressOfferEvent::GetMaxScore() const { return Rewards().empty() ? 0 : Rewards().back().price; }

bool ProgressOfferEvent::IsRewardClaimable(int rewardIndex) const {
    return purchased && SinglePlayerEvent::IsRewardClaimable(rewardIndex);
}

NotificationType ProgressOfferEvent::Notification() const {
    return UnclaimedTiersCount() > 0 ? NotificationType::Number : SinglePlayerEvent::Notification();
}

BadgeCTA ProgressOfferEvent::CallToAction() const {
    if (AllEventRewardsClaimed() || StatusMatches(EventStatus::Ended)) return BadgeCTA::Finished;
    int shown = Manager().As<progress::ProgressOfferEventManager>()->GetRewardsOnLastVisitToMainPopup();
    return UnclaimedTiersCount() > shown ? BadgeCTA::Open : BadgeCTA::Timer;
}

// It comes up for the first win, the first step, the middle one and the last one.
bool ProgressOfferEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (StatusMatches(EventStatus::Ended)) return DontClearOnEnd();
    if (!StatusMatches(EventStatus::InfoSeen)) return true;
    int last = Manager()->GetLastScore(*this);
    auto hasJustReached = [&](int price) { return last < price && score >= price; };
    return hasJustReached(1) || hasJustReached(Rewards().front().price) ||
           hasJustReached(Rewards()[Rewards().size() / 2].price) || hasJustReached(GetMaxScore());
}

contracts::Parameters ProgressOfferEvent::GetProgressAnalyticsParameters(int) const {
    return {{"event_id", Id()},
            {"event_name", game::ToString(eventType)},
            {"event_start_time", std::to_string(start)},
            {"event_player_start_time", std::to_string(start)},
            {"score_count", std::to_string(score)},
            {"maximum_score_required", std::to_string(GetMaxScore())},
            {"current_round", std::to_string(UnlockedTiersCount())},
            {"reward_level", std::to_string(UnlockedTiersCount() - UnclaimedTiersCount())},
            {"pass_purchased", purchased ? "1" : "0"}};
}

}  // namespace game::events

namespace game::events::progress {

bool ProgressOfferEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& ladder = Typed(evt);
    int price = 0;
    bool isComplete = !ladder.Rewards().empty() && !ladder.iapProduct.empty();
    for (auto& step : ladder.Rewards())
        isComplete &= !step.items.empty() && step.price > std::exchange(price, step.price);
    if (!isComplete) LogWarning("The ladder " + evt.Id() + " has no product, or broken steps, and is skipped.");
    return isComplete;
}

namespace {

class ProgressOfferRules : public EventRules {
public:
    ProgressOfferRules() : EventRules(records::EventType::ProgressOffer) {}

    int Points(const Ref<Event>& ev, const Stats&) override {
        return ev.As<ProgressOfferEvent>()->AllTiersUnlocked() ? 0 : 1;
    }

    bool CountsAsLoss(const Event&) override { return false; }

    bool ShowsLostTokens(const Event&) override { return false; }

    std::optional<bool> ShowsTokens(const Event& ev, TokenList) override {
        if (dynamic_cast<const ProgressOfferEvent&>(ev).AllTiersUnlocked()) return false;
        return {};
    }

    std::optional<bool> IsOffline(const Event&) override {
        return m_payments->CurrentPaymentStatus() != contracts::PaymentStatus::Initialized;
    }

private:
    Inject<payments::OsprinPayments> m_payments;
};

void InstallProgressOffer(Container& c) {
    c.Single<ProgressOfferEventManager, EventKindManager>();
    c.Single<ProgressOfferRules, EventRules>();
}

EVENT_CLASS(ProgressOfferEvent);
EVENT_LIST(32, "progressOffers", ProgressOfferEvent);
INSTALLER("App", InstallProgressOffer, 1040);

}  // namespace
}  // namespace game::events::progress

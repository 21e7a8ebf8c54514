// The event shop: tokens that lie in levels buy gifts from Pimsy. With the last one, a chest opens.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/SinglePlayerEvent.h"
#include "server/operations/EventOperation.h"

namespace game::events {

class SinglePlayerShopEvent : public SinglePlayerEvent {
public:
    SinglePlayerShopEvent();

    std::string PlayerPrefsName() const override { return "SinglePlayerShopEvent"; }

    int GetEventCurrency() const;  // The tokens that are left.
    bool CanPurchaseReward(int rewardIndex) const;
    bool CanAffordAnyReward() const override;
    int BoughtCount() const;

    int GetMaxScore() const override;  // All prices together.

    bool IsRewardClaimable(int) const override { return false; }  // A gift is bought, never just claimed.

    bool HasReachedNewTier() const override { return false; }

    bool HasLastChance() const override { return CanAffordAnyReward(); }

    bool DontClearOnEnd() const override { return CanAffordAnyReward(); }

    int NotificationCount() const override { return CanAffordAnyReward() ? 1 : 0; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;
};

}  // namespace game::events

namespace game::events::eventshop {

constexpr const char* BUY_GIFT = "EventRewardPurchase";

class ShopEventManager : public EventManagerBase<SinglePlayerShopEvent, NullState> {
public:
    ShopEventManager() : EventManagerBase("ShopEventManager", records::EventType::Shop) {}

protected:
    bool Accepts(const Event& evt) const override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }
};

class SinglePlayerEventRewardOperation : public server::EventOperation {  // Buys a gift, which the player gets at once.
public:
    int index;

    explicit SinglePlayerEventRewardOperation(std::string eventId = "", int index = -1)
        : EventOperation(BUY_GIFT, std::move(eventId)), index(index) {}

    Result Apply(server::IPlayerDataProvider& data) override;  // Fails if there are too few tokens.

protected:
    void DescribePayload(Fields& f) override { f("index", index); }
};

}  // namespace game::events::eventshop

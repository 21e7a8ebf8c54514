/*
 * Works out how many tokens the player has left, sells gifts for them and answers the hub's
 * questions about the event shop. The balance is not stored: it is the score less the prices of
 * the claimed gifts, so marking a gift as claimed is what spends the tokens. ShopEventManager
 * checks and marks the gift, while SinglePlayerEventRewardOperation hands over its items, and only
 * after its base step has succeeded.
 */
#include "events/kinds/eventshop/EventShop.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "events/framework/EventClass.h"
#include "events/framework/PayAtOnce.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRules.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/operations/LevelCompleteOperations.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/ui/popups/TutorialButtonHighlightPopup.h"

namespace game::events {

using records::EventStatus;

SinglePlayerShopEvent::SinglePlayerShopEvent() {
    eventType = records::EventType::Shop;
    configuration = "PimsyShop";
}

// With a score of 30 and claimed gifts for 5 and 10 tokens, 15 are left. The score itself never
// goes down by buying.
int SinglePlayerShopEvent::GetEventCurrency() const {
    int tokens = score;
    for (auto& gift : Rewards())
        if (gift.Claimed()) tokens -= gift.price;
    return tokens;
}

bool SinglePlayerShopEvent::CanPurchaseReward(int rewardIndex) const {
    // HasTier stands first because it guards the two lookups by index after it. A price equal to
    // the balance can be paid.
    return HasTier(rewardIndex) && !Rewards()[rewardIndex].Claimed() &&
           GetEventCurrency() >= Rewards()[rewardIndex].price;
}

bool SinglePlayerShopEvent::CanAffordAnyReward() const {
    for (int index = 0; HasTier(index); ++index)
        if (CanPurchaseReward(index)) return true;
    return false;
}

int SinglePlayerShopEvent::BoughtCount() const {
    return static_cast<int>(std::ranges::count_if(Rewards(), &SinglePlayerEventReward::Claimed));
}

int SinglePlayerShopEvent::GetMaxScore() const {
    int sum = 0;
    for (auto& gift : Rewards()) sum += gift.price;
    return sum;
}

NotificationType SinglePlayerShopEvent::Notification() const {
    return CanAffordAnyReward() ? NotificationType::Exclamation : Event::Notification();
}

// A gift within reach opens the badge, except in a running event whose balance equals the last
// score that the manager holds, where the timer stays. With no gift in reach, Completed needs some
// score and all gifts claimed, and goes before Finished.
BadgeCTA SinglePlayerShopEvent::CallToAction() const {
    bool hasEnded = StatusMatches(EventStatus::Ended);
    if (CanAffordAnyReward())
        return Manager()->GetLastScore(*this) == GetEventCurrency() && !hasEnded ? BadgeCTA::Timer : BadgeCTA::Open;
    if (score > 0 && AllEventRewardsClaimed()) return BadgeCTA::Completed;
    return hasEnded ? BadgeCTA::Finished : BadgeCTA::Timer;
}

contracts::Parameters SinglePlayerShopEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>& helper) const {
    auto report = SinglePlayerEvent::GetEndAnalyticsParameters(helper);
    std::vector<const SinglePlayerEventReward*> bought;
    for (auto& gift : Rewards())
        if (gift.Claimed()) bought.push_back(&gift);
    // Numbers the gifts in the order of buying: claim times of 20 and 10 for the first two gifts
    // make the second one event_purchase_1. Gifts with equal times keep their order in the list.
    std::ranges::stable_sort(bought, {}, [](auto* gift) { return gift->claimTime; });
    for (std::size_t index = 0; index < bought.size(); ++index)
        report.Set(fmt::format("event_purchase_{}", index + 1), bought[index]->items.front().itemID);
    return report;
}

}  // namespace game::events

namespace game::events::eventshop {

// --- Buying

bool ShopEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& gifts = Typed(evt).Rewards();
    // One broken gift rules out the whole shop. Other code here takes the first item of a gift
    // without looking, and a price of zero would let a gift be bought without tokens.
    bool isComplete =
        !gifts.empty() && std::ranges::all_of(gifts, [](auto& gift) { return !gift.items.empty() && gift.price > 0; });
    if (!isComplete) LogWarning("The event shop " + evt.Id() + " has no gifts, or a broken one, and is skipped.");
    return isComplete;
}

bool ShopEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    if (operationId != BUY_GIFT) return EventManagerBase::ApplyOperation(evt, operationId, payload);
    auto& shop = dynamic_cast<SinglePlayerShopEvent&>(evt);
    // A payload without an index gives -1, which stands for no gift.
    int index = static_cast<int>(payload["index"].AsInt(-1));
    // The purchase is checked against the event's present state, so a gift that is already claimed
    // cannot be bought twice.
    if (!shop.CanPurchaseReward(index)) return false;
    (*shop.rewards)[index].claimTime = payload["timestamp"].AsInt(1);
    return true;
}

server::OperationBase::Result SinglePlayerEventRewardOperation::Apply(server::IPlayerDataProvider& data) {
    // The gift must be marked as bought before its items are paid out. If that fails, the player
    // gets nothing.
    if (EventOperation::Apply(data) != Result::Succeed) return Result::Fail;
    auto shop = data.EventManager()->GetEventById<Event>(eventId).As<SinglePlayerShopEvent>();
    auto bundleId = EventManager::GetEventRewardBundleId(*shop, index, /*premium=*/false);
    PayAtOnce(data, *this, records::InventoryItemBundleSourceType::ShopEvent, bundleId, shop->Rewards()[index].items);
    return Result::Succeed;
}

// --- What the hub asks

namespace {

class EventShopRules : public EventRules {
public:
    EventShopRules() : EventRules(records::EventType::Shop) {}

    int Points(const Ref<Event>&, const Stats& stats) override {
        return stats.stats.Get(server::LevelCompleteOperationBase::SpecialKey);
    }

    Parameters ProgressParameters(const Event& ev, int boughtGift) override {
        auto& shop = dynamic_cast<const SinglePlayerShopEvent&>(ev);
        // Progress can be reported without a purchase, with an index that fits no gift. It then
        // adds no parameters.
        if (!shop.HasTier(boughtGift)) return {};
        auto& item = shop.Rewards()[boughtGift].items.front();
        return {{"event_purchase", inventory::InventoryHelper::GetItemAnalyticName(item)}};
    }

    // The first time that the player can buy something, a finger points at the badge.
    bool WantsTutorial(const Ref<Event>& ev) override {
        // The flag belongs to the player and not to one event, so a later event shop does not show
        // the finger again.
        return m_userData->GetInt(TUTORIAL_SHOWN) == 0 && ev.As<SinglePlayerShopEvent>()->CanAffordAnyReward();
    }

    void ShowTutorial(const Ref<Event>&, const Ref<Entity>& badge, BadgePosition) override {
        // Set before the popup comes up, so the tutorial counts as shown even if the player leaves
        // it early.
        m_userData->Set(TUTORIAL_SHOWN, 1);
        ui::PopupHost::Show<ui::TutorialButtonHighlightPopup>()->Highlight(badge, ARROW_OFFSET, ARROW_ANGLE);
    }

private:
    static constexpr const char* TUTORIAL_SHOWN = "EventShopTutorialShown";
    static constexpr Vec2 ARROW_OFFSET{-150, 0};
    static constexpr float ARROW_ANGLE = -90;

    Inject<bases::UserDataBase> m_userData;
};

void InstallEventShop(Container& c) {
    c.Single<ShopEventManager, EventKindManager>();
    c.Single<EventShopRules, EventRules>();
}

EVENT_CLASS(SinglePlayerShopEvent);
EVENT_LIST(3, "shopEvents", SinglePlayerShopEvent);
OPERATION(SinglePlayerEventRewardOperation, "m_singlePlayerEventRewardOperations");
EVENT_OPERATION(BUY_GIFT, SinglePlayerEventRewardOperation, payload.Int("index"));
INSTALLER("App", InstallEventShop, 1008);

}  // namespace
}  // namespace game::events::eventshop

#include "events/hub/EndedEventsPopup.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/hub/EventRules.h"
#include "foundation/records/EventRewardSourceData.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/skins/EventSkin.h"

namespace game::events {

COMPONENT(EndedEventsPopup);

void EndedEventsPopup::Describe(Fields& f) {
    UnclaimedRewardsPopup::Describe(f);
    STORED(m_eventPicture);
}

EndedEventsPopup::Events EndedEventsPopup::FindEvents(EventManager& hub, EventRewardService& rewards, int fewestGifts) {
    auto events = hub.GetAllEvents();
    std::erase_if(events, [&](auto& ev) {
        auto& rules = hub.RulesOf(*ev);
        return !hub.HasEventEnded(ev) || !hub.IsEventReady(ev) || !ev->IsPlayerEligible() || ev->RewardsClaimed() ||
               (ev->HasLastChance() && !rules.IsWon(*ev)) || rules.EndsItself(*ev);
    });
    auto gifts = std::ranges::count_if(events, [&](auto& ev) {
        rewards.GrantRewardsIfAvailable(ev.template As<SinglePlayerEvent>());
        return rewards.HasRewardForEvent(ev, /*includeEmpty=*/false);
    });
    return gifts >= fewestGifts ? events : Events();
}

void EndedEventsPopup::Setup(const Events& events, Bundles others, Action<bool> onClosed) {
    auto bundles = std::move(others);
    for (auto& ev : events) {
        m_eventIds.push_back(ev->Id());
        auto own = m_eventRewards->GetAllRewardsForEvent(ev, /*includeEmpty=*/false);
        std::erase_if(own, [&](auto& bundle) { return std::ranges::count(bundles, bundle) > 0; });
        bundles.insert(bundles.end(), own.begin(), own.end());
        auto skin = own.empty() ? nullptr : m_hub->GetEventSkin(ev);
        if (skin && skin->TokenIconSprite())
            Instantiate(m_eventPicture, m_eventPicture->Owner()->Parent())->SetSprite(skin->TokenIconSprite());
    }
    m_eventPicture->Owner()->SetActive(false);
    OnCloseActions().push_back({this, &EndedEventsPopup::EndEvents});
    UnclaimedRewardsPopup::Setup(std::move(bundles), std::move(onClosed));
}

void EndedEventsPopup::Claim(const Ref<records::InventoryItemBundle>& bundle) {
    for (auto& id : m_eventIds) {
        if (!records::BelongsToEvent(*bundle, id)) continue;
        auto ev = m_hub->GetEventById(id);
        // The first bundle of an event claims all of them.
        if (ev && !ev->RewardsClaimed())
            m_hub->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/false, /*sendAnalytics=*/true);
        return;
    }
    UnclaimedRewardsPopup::Claim(bundle);
}

void EndedEventsPopup::EndEvents() {
    for (auto& id : m_eventIds)
        if (auto ev = m_hub->GetEventById(id); ev && !ev->RewardsClaimed())
            m_hub->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/false, /*sendAnalytics=*/true);
    m_hub->RefreshData({});
    Signals::Send(RefreshEventBadgesEvent{});
}

}  // namespace game::events

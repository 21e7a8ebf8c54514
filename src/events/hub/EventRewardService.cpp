#include "events/hub/EventRewardService.h"

#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "foundation/records/EventRewardSourceData.h"
#include "foundation/records/Items.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/inventory/ItemRow.h"

namespace game::events {
namespace {

using records::EventType;
using Bundle = EventRewardService::Bundle;
using Claim = EventRewardService::Claim;

// The store itself offers what was bought until the player takes it. A league hands out its gift in its own popup, and
// the gift names no event.
bool ComesFromEvent(const records::InventoryItemBundle& bundle) {
    using enum records::InventoryItemBundleSourceType;
    constexpr records::InventoryItemBundleSourceType OTHERS[] = {
        None, LevelUp, SagaProgress, Gift, Donation, VideoAdReward, OneTimeReward, DailyReward, RankedLeague};
    if (bundle.Source == IAP) return false;
    if (std::ranges::count(OTHERS, bundle.Source) == 0) return true;
    return !records::EventOfBundle(bundle).empty();
}

Ref<EventConfiguration> ConfigurationOrError(EventManager& hub, const Ref<Event>& ev) {
    auto config = hub.GetConfiguration(ev);
    if (!config) LogError("EventRewardService: Missing configuration for event " + ev->Id());
    return config;
}

// Returns null unless the player has bought the pass and has not claimed this tier of it.
const SinglePlayerEventReward* OpenPaidTier(const Ref<Event>& ev, int rewardIndex) {
    auto tiers = ev.As<SinglePlayerTierEvent>();
    if (!tiers || !tiers->PassPurchased() || !tiers->GetPaidRewardsForTier(rewardIndex)) return nullptr;
    auto& tier = tiers->PaidRewards()[rewardIndex];
    return tier.Claimed() ? nullptr : &tier;
}

// Without the mark, the bundle would be made again with its free twin.
void MarkPaidTierClaimed(const Ref<Event>& ev, const std::string& bundleId) {
    auto tiers = ev.As<SinglePlayerTierEvent>();
    for (int tier = 0; tiers && tiers->GetPaidRewardsForTier(tier); ++tier)
        if (bundleId == EventManager::GetEventRewardBundleId(*ev, tier, /*premium=*/true))
            tiers->SetPaidRewardClaimed(tier);
}

void InstallEventRewards(Container& c) { c.Single<EventRewardService>(); }

INSTALLER("App", InstallEventRewards);

}  // namespace

std::vector<Bundle> EventRewardService::GetAllRewardsForEvent(const Ref<Event>& ev, bool includeEmpty) {
    if (!ev) return {};
    auto bundles = m_inventory->InventoryItems()->Bundles();
    std::erase_if(bundles, [&](auto& bundle) {
        return (bundle->Items.empty() && !includeEmpty) || !records::BelongsToEvent(*bundle, ev->Id());
    });
    return bundles;
}

std::vector<Bundle> EventRewardService::GetEventBundles() {
    auto bundles = m_inventory->InventoryItems()->Bundles();
    std::erase_if(bundles, [](auto& bundle) { return !ComesFromEvent(*bundle); });
    return bundles;
}

bool EventRewardService::HasRewardForEvent(const Ref<Event>& ev, bool includeEmpty) {
    return !GetAllRewardsForEvent(ev, includeEmpty).empty();
}

Bundle EventRewardService::GetFinalRewardBundleForEvent(const Ref<Event>& ev) {
    if (auto config = ConfigurationOrError(*m_eventManager, ev))
        for (auto& bundle : m_rewardManager->GetExistingRewardBundles(config->BundleSourceType()))
            if (records::BelongsToEvent(*bundle, ev->Id())) return bundle;
    return nullptr;
}

std::vector<Bundle> EventRewardService::GetProgressRewards(const Ref<Event>& ev, bool includeEmpty, bool includeFinal) {
    auto config = m_eventManager->GetConfiguration(ev);
    if (!config || !config->UseSecondaryBundle()) return {};
    auto bundles = m_inventory->GetBundles(config->SecondaryBundleType());
    std::erase_if(bundles, [&](auto& bundle) {
        return !records::NamesEvent(bundle->Id, ev->Id()) || (bundle->Items.empty() && !includeEmpty) ||
               (records::IsFinalBundle(bundle->Id) && !includeFinal);
    });
    return bundles;
}

bool EventRewardService::HasProgressRewards(const Ref<Event>& ev, bool includeEmpty) {
    return !GetProgressRewards(ev, includeEmpty, /*includeFinal=*/true).empty();
}

int EventRewardService::GetClaimedTier(const Ref<Event>& ev) {
    if (!ev) return 0;
    auto waiting = std::ranges::count_if(GetAllRewardsForEvent(ev, /*includeEmpty=*/true), [](auto& bundle) {
        return bundle->Source == records::InventoryItemBundleSourceType::SinglePlayerEventProgress;
    });
    return std::max(ev->GetCurrentTier() - static_cast<int>(waiting), 0);
}

// The record of a claimed tier loses its mark when the game restarts, or when an older answer arrives.
bool EventRewardService::IsClaimOnItsWay(const std::string& bundleId) {
    return std::ranges::any_of(m_operations->Operations(), [&](auto& operation) {
        auto claim = operation.template As<server::ClaimItemBundleOperation>();
        return claim && claim->bundleId == bundleId;
    });
}

void EventRewardService::CreateRewardBundle(const Ref<SinglePlayerEvent>& ev, int rewardIndex, bool premium) {
    const SinglePlayerEventReward* tier = ev->HasTier(rewardIndex) ? &ev->Rewards()[rewardIndex] : nullptr;
    if (premium) tier = OpenPaidTier(ev, rewardIndex);
    auto config = tier ? ConfigurationOrError(*m_eventManager, ev) : nullptr;
    auto bundleId = EventManager::GetEventRewardBundleId(*ev, rewardIndex, premium);
    if (!config || IsClaimOnItsWay(bundleId)) return;
    m_rewardManager->CreateItemBundle(config->SecondaryBundleType(), bundleId, EventManager::CreateEventSourceData(*ev),
                                      "", tier->items);
}

void EventRewardService::CreateTierBundles(const Ref<SinglePlayerEvent>& ev, int rewardIndex) {
    if (!ev->HasTier(rewardIndex)) return;
    for (bool premium : {false, true}) CreateRewardBundle(ev, rewardIndex, premium);
}

void EventRewardService::GrantRewardsIfAvailable(const Ref<SinglePlayerEvent>& ev) {
    for (int tier = 0; ev && ev->HasTier(tier); ++tier)
        if (ev->IsRewardClaimable(tier)) CreateTierBundles(ev, tier);
}

void EventRewardService::PurchaseReward(const std::string& eventId, int rewardIndex) {
    auto ev = m_eventManager->GetEventById<SinglePlayerEvent>(eventId);
    if (!ev || ev->eventType != EventType::Shop)
        return LogError("[GrantReward] event with id " + eventId + " not found!");
    CreateTierBundles(ev, rewardIndex);
    RewardClaimed(ev, rewardIndex, /*rewardAnalyticsIndex=*/-1);
}

std::optional<Claim> EventRewardService::ClaimReward(const Ref<Event>& ev, int rewardIndex, Action<bool> callback,
                                                     bool premium) {
    if (!ev) return ClaimReward(ev, Bundle(), std::move(callback));
    auto bundleId = EventManager::GetEventRewardBundleId(*ev, rewardIndex, premium);
    auto ladder = ev.As<SinglePlayerEvent>();
    // A second tap must not make the bundle of a claimed tier again.
    bool isOpen = ladder && ladder->HasTier(rewardIndex) && (premium || !ladder->Rewards()[rewardIndex].Claimed());
    if (isOpen && !m_rewardManager->GetExistingRewardBundle(bundleId)) CreateRewardBundle(ladder, rewardIndex, premium);
    auto bundle = m_rewardManager->GetExistingRewardBundle(bundleId);
    return ClaimReward(ev, bundle, std::move(callback), rewardIndex);
}

std::optional<Claim> EventRewardService::ClaimReward(const Ref<Event>& ev, const Bundle& bundle, Action<bool> callback,
                                                     int rewardAnalyticsIndex) {
    std::optional<Claim> claim;
    if (bundle) {
        claim = m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/false);
        for (auto& item : bundle->Items)
            inventory::InventoryBase::SendItemChangedEvent(records::GetItemType(item), item.itemID);
        MarkPaidTierClaimed(ev, bundle->Id);
        if (auto ladder = ev.As<SinglePlayerEvent>()) RewardClaimed(ladder, bundle->Index(), rewardAnalyticsIndex);
    }
    if (callback) callback(bool(bundle));
    return claim;
}

void EventRewardService::RewardClaimed(const Ref<SinglePlayerEvent>& ev, int rewardIndex, int rewardAnalyticsIndex) {
    bool wasComplete = ev->AllEventRewardsClaimed();
    if (ev->HasTier(rewardIndex)) (*ev->rewards)[rewardIndex].SetClaimed();
    auto config = m_eventManager->GetConfiguration(ev);
    if (config && config->IsSeasonPass() && (rewardIndex > 0 || rewardAnalyticsIndex > 0)) {
        int reported = rewardAnalyticsIndex == -1 ? rewardIndex + 1 : rewardAnalyticsIndex;
        m_eventManager->SendEventProgressAnalytics(ev, {.claimedRewardIndex = reported, .manualClaim = true});
    }
    // Only the last tier makes it. Otherwise, claiming the final bundle would make that bundle again.
    if (!wasComplete && ev->AllEventRewardsClaimed()) CreateCompletionReward(ev);
}

void EventRewardService::CreateCompletionReward(const Ref<SinglePlayerEvent>& ev) {
    auto config = ev->completionReward.empty() ? nullptr : ConfigurationOrError(*m_eventManager, ev);
    auto finalId = m_eventManager->GetEventExtraBundleId(*ev);
    if (!config || IsClaimOnItsWay(finalId)) return;
    auto sourceData = EventManager::CreateEventSourceData(*ev);
    m_rewardManager->CreateItemBundle(config->BundleSourceType(), finalId, sourceData, "", ev->completionReward);
    m_rewardManager->CreateItemBundle(config->BundleSourceType(), ev->Id(), sourceData, "", {});
}

std::vector<Claim> EventRewardService::ClaimEventRewards(const Ref<Event>& ev) {
    if (!ev) {
        LogError("Event is null, cannot claim rewards");
        return {};
    }
    auto ladder = ev.As<SinglePlayerEvent>();
    GrantRewardsIfAvailable(ladder);
    std::vector<Claim> claims;
    auto finalId = m_eventManager->GetEventExtraBundleId(*ev);
    for (auto& bundle : GetAllRewardsForEvent(ev, /*includeEmpty=*/true)) {
        if (auto claim = m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/bundle->Id == finalId))
            claims.push_back(*claim);
        // Without the mark, a second call before the server's answer would grant the tier again.
        if (ladder && ladder->HasTier(bundle->Index())) (*ladder->rewards)[bundle->Index()].SetClaimed();
        MarkPaidTierClaimed(ev, bundle->Id);
    }
    return claims;
}

EventRewardService::Items EventRewardService::GetFilteredRewardItems(Items rewardList) {
    auto events = m_eventManager->GetAllParticipatingEvents(/*onlyEligible=*/true);
    std::erase_if(rewardList, [&](auto& item) {
        auto* row = inventory::ItemRow::Find(item.ItemType(), item.itemID);
        auto isFor = [&](auto& ev) { return ToString(ev->eventType) == row->event; };
        return row && !row->event.empty() && std::ranges::none_of(events, isFor);
    });
    return rewardList;
}

}  // namespace game::events

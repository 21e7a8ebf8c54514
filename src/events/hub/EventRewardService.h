// Finds, makes and claims the bundles in which an event's rewards reach the player. For the event E they are named
// "E_2" for a tier, "E_2_premium" for its twin on the paid track, "E_final" for the end, and "E" for an empty mark of
// completion.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class EventManager;
class SinglePlayerEvent;
struct SinglePlayerEventReward;

class EventRewardService : public Object {
public:
    using Bundle = Ref<records::InventoryItemBundle>;
    using Claim = contracts::InventoryRewardClaimEvent;
    using Items = std::vector<records::InventoryItemStacked>;

    std::vector<Bundle> GetEventBundles();  // Those of all events, also of events that have gone.
    std::vector<Bundle> GetAllRewardsForEvent(const Ref<Event>& ev, bool includeEmpty);
    bool HasRewardForEvent(const Ref<Event>& ev, bool includeEmpty);
    Bundle GetFinalRewardBundleForEvent(const Ref<Event>& ev);
    std::vector<Bundle> GetProgressRewards(const Ref<Event>& ev, bool includeEmpty, bool includeFinal);
    bool HasProgressRewards(const Ref<Event>& ev, bool includeEmpty);
    int GetClaimedTier(const Ref<Event>& ev);

    void GrantRewardsIfAvailable(
        const Ref<SinglePlayerEvent>& ev);  // Makes a bundle for each tier that can be claimed.
    void PurchaseReward(const std::string& eventId, int rewardIndex);

    // The callback learns whether there was a bundle.
    std::optional<Claim> ClaimReward(const Ref<Event>& ev, int rewardIndex, Action<bool> callback, bool premium);
    std::optional<Claim> ClaimReward(const Ref<Event>& ev, const Bundle& bundle, Action<bool> callback,
                                     int rewardAnalyticsIndex = -1);
    std::vector<Claim> ClaimEventRewards(const Ref<Event>& ev);

    Items GetFilteredRewardItems(Items rewardList);  // Drops the items of events in which the player takes no part.

private:
    bool IsClaimOnItsWay(const std::string& bundleId);
    void CreateTierBundles(const Ref<SinglePlayerEvent>& ev, int rewardIndex);
    void CreateRewardBundle(const Ref<SinglePlayerEvent>& ev, int rewardIndex, bool premium);
    void RewardClaimed(const Ref<SinglePlayerEvent>& ev, int rewardIndex, int rewardAnalyticsIndex);
    void CreateCompletionReward(const Ref<SinglePlayerEvent>& ev);

    Inject<EventManager> m_eventManager;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<server::ClientOperationManager> m_operations;
};

}  // namespace game::events
